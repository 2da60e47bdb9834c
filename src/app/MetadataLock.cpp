/*
 * Hands out one process-wide mutex, made at the first call.
 */
#include "app/MetadataLock.h"

std::unique_lock<std::mutex> lockMetadataLibrary() {
    static std::mutex library;
    return std::unique_lock(library);
}
