/*
 * Builds a Landlock ruleset that covers writing, excepts the folder and /dev/null, and applies it
 * to the calling process. Any step that fails makes the result false.
 */
#include "random_use/WriteProtection.h"

#include <fcntl.h>
#include <linux/landlock.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <unistd.h>

bool keepFilesOutside(const std::string& folder) {
    constexpr __u64 reading =
        LANDLOCK_ACCESS_FS_EXECUTE | LANDLOCK_ACCESS_FS_READ_FILE | LANDLOCK_ACCESS_FS_READ_DIR;
    // All access bits up to and including REFER, less those for reading, which stays unrestricted.
    constexpr __u64 writing = (LANDLOCK_ACCESS_FS_REFER * 2 - 1) & ~reading;
    landlock_ruleset_attr rules{};
    rules.handled_access_fs = writing;
    const auto ruleset = static_cast<int>(syscall(SYS_landlock_create_ruleset, &rules, sizeof rules, 0));
    const auto allow = [ruleset](const char* path, __u64 access) {
        const landlock_path_beneath_attr rule{access, open(path, O_PATH | O_CLOEXEC)};
        return syscall(SYS_landlock_add_rule, ruleset, LANDLOCK_RULE_PATH_BENEATH, &rule, 0) == 0;
    };
    // The kernel demands no_new_privs before an unprivileged process may restrict itself.
    return ruleset >= 0 && allow(folder.c_str(), writing) &&
           allow("/dev/null", LANDLOCK_ACCESS_FS_WRITE_FILE) && prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 &&
           syscall(SYS_landlock_restrict_self, ruleset, 0) == 0;
}
