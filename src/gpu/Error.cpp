/*
 * Gives the program's error codes a place in the standard error system and formats error messages.
 */
#include "gpu/Error.h"

#include <cstdarg>
#include <cstdio>

namespace orvitone {
namespace {

class ErrorCategory : public std::error_category {
public:
    const char* name() const noexcept override { return "Orvitone"; }
    std::string message(int value) const override {
        switch (static_cast<ErrorCode>(value)) {
        case ErrorCode::ok:
            return "OK";
        case ErrorCode::notSupported:
            return "Not supported format";
        // Codes without a text of their own, such as notFound, end here too.
        default:
            return "Unknown error";
        }
    }
    bool equivalent(const std::error_code& code, int condition) const noexcept override {
        return code.value() == condition;
    }
};

} // namespace

std::error_code make_error_code(ErrorCode code) {
    // One object for the whole program: an error_code keeps only a pointer to its category, and
    // categories are equal only by address.
    static const ErrorCategory category;
    return {static_cast<int>(code), category};
}

std::string make_error_message(const char* format, ...) {
    char text[1024];
    va_list values;
    va_start(values, format);
    std::vsnprintf(text, sizeof text, format, values);
    va_end(values);
    return std::string("Orvitone error: ") + text;
}

} // namespace orvitone
