#include "app/Log.h"
bool isLoggingEnabled() {
    return false;
}
