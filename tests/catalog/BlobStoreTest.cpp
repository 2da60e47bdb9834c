#include "catalog/BlobStore.h"

#include "app/Hash.h"
#include "support/TestData.h"

#include <gmock/gmock.h>

namespace fs = std::filesystem;

TEST(BlobStore, OverwritesWhatACrashHasLeft) {
    const fs::path root = testDataDir() / "blobs";
    const std::string id = sha256Hex("text");
    const fs::path folder = root / id.substr(0, 2);
    writeFile(folder / (id + ".json.tmp"), "More than the blob itself");
    const BlobStore store(root);
    EXPECT_EQ(store.putJson("text"), id);
    EXPECT_EQ(store.getJson(id), "text");
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1);
}

TEST(BlobStore, AnEmptyTextIsABlobToo) {
    const BlobStore store(testDataDir() / "empty");
    EXPECT_EQ(store.getJson(sha256Hex("")), std::nullopt);
    EXPECT_EQ(store.getJson(store.putJson("")), "");
}
