/*
 * Checks a store that files texts under their SHA-256: storing returns the hash as the id, and
 * reading takes the id. Equal texts share one file, even when threads write them at once.
 */
#include "catalog/BlobStore.h"

#include "app/Hash.h"
#include "support/TestData.h"

#include <gmock/gmock.h>
#include <thread>

namespace fs = std::filesystem;

TEST(BlobStore, ThreadsMayStoreTheSameBlob) {
    const fs::path root = testDataDir() / "blobs";
    const BlobStore store(root);
    const std::string text(100'000, 'x');
    std::vector<std::jthread> threads(8);
    for (std::jthread& thread : threads)
        thread = std::jthread([&] { EXPECT_EQ(store.putJson(text), sha256Hex(text)); });
    // Destroying a jthread joins it, so all eight have finished before the folder is examined.
    threads.clear();
    EXPECT_EQ(store.getJson(sha256Hex(text)), text);
    // One folder and one blob in it; a third entry would be a leftover of the writing.
    EXPECT_EQ(std::distance(fs::recursive_directory_iterator(root), {}), 2);
}

TEST(BlobStore, ADamagedBlobIsReplacedByTheSameContent) {
    const fs::path root = testDataDir() / "damaged";
    const BlobStore store(root);
    const std::string id = store.putJson("edits");
    // Empties the blob's file, which lies in a folder named by the first two characters of the id.
    writeFile(root / id.substr(0, 2) / (id + ".json"), "");
    EXPECT_EQ(store.putJson("edits"), id);
    EXPECT_EQ(store.getJson(id), "edits");
}

TEST(BlobStore, AnEmptyTextIsABlobToo) {
    const BlobStore store(testDataDir() / "empty");
    // A text never stored gives nullopt, which differs from a stored empty one.
    EXPECT_EQ(store.getJson(sha256Hex("")), std::nullopt);
    EXPECT_EQ(store.getJson(store.putJson("")), "");
}
