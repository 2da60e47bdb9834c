// With clang:
//   cmake --preset fuzz && cmake --build build-fuzz --target fuzz_edits
//   mkdir -p corpus && build-fuzz/bin/fuzz_edits -max_total_time=600 corpus tests/presets
//
// Feeds the readers of stored edits with whatever comes, and checks that what they accept is written and read
// again unchanged.

#include "edit/EditJson.h"

#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size) {
    const auto read = [](const std::string& text) {
        EditSettings settings;
        readJson(text, "edit_settings", settings);
        return settings;
    };
    std::string text;
    try {
        text = writeJson("edit_settings", read({data, size}));
    } catch (const std::exception&) {
        return 0;
    }
    if (writeJson("edit_settings", read(text)) != text)
        std::abort();
    return 0;
}
