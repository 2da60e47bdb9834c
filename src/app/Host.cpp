/*
 * Keeps the installed host in an atomic pointer without owning it; null means the do-nothing one.
 */
#include "app/Host.h"

#include <atomic>

namespace {
std::atomic<Host*> installed = nullptr;
}

Host& host() {
    static Host nothing;
    Host* const current = installed;
    return current ? *current : nothing;
}

void setHost(Host* host) {
    installed = host;
}
