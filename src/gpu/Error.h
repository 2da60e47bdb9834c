#pragma once

#include <string>
#include <system_error>

namespace orvitone {

enum class ErrorCode {
    ok = 0,
    notSupported = 300,
    failed = 400,
    systemCallFailed = 500,
    notFound = 602,
    invalidArgument = 603,
    unreadableContent = 604, // or read-only storage
    noAccess = 605,
};
std::error_code make_error_code(ErrorCode code);

} // namespace orvitone

template <>
struct std::is_error_code_enum<orvitone::ErrorCode> : std::true_type {};

namespace orvitone {

/// The answer of an operation that may fail in an expected way; a new one means success.
class Error {
public:
    Error() = default;
    Error(std::error_code code, std::string message)
        : m_code(code)
        , m_message(std::move(message)) {}

    explicit operator bool() const { return bool(m_code); }
    std::error_code code() const { return m_code; }
    std::string message() const { return m_message.empty() ? m_code.message() : m_message; }

private:
    std::error_code m_code = ErrorCode::ok;
    std::string m_message;
};

/// "Orvitone error: " and the formatted text, cut to 1,023 characters.
[[gnu::format(printf, 1, 2)]] std::string make_error_message(const char* format, ...);

} // namespace orvitone
