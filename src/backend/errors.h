// Backend errors: what a call fails with when the server answers with anything but success.
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>

enum class BadRequestType : int32_t {
    Unspecified,
    NoUserTokenSupplied,
    NoClientVersionSupplied,
    InvalidClientVersionSupplied,
    SaveGameIdNotSupplied,
    DeviceIdNotSupplied,
    ClientOutdated,
    Other, ///< the action names the reason in `AppSpecificError`
};

/// Status 400.
struct BadRequestException : std::runtime_error {
    BadRequestException(BadRequestType type, const std::string& message) : runtime_error(message), Type(type) {}
    BadRequestType Type;
};
struct AppSpecificBadRequestException : BadRequestException {
    explicit AppSpecificBadRequestException(const std::string& error)
        : BadRequestException(BadRequestType::Other, error),
          AppSpecificError(error)
    {}
    std::string AppSpecificError;
};
/// Status 400 too, but every other request would fail as well.
struct ClientOutDatedException : std::runtime_error {
    ClientOutDatedException() : runtime_error("The server no longer serves this version") {}
};

/// Status 401, whatever its body says.
struct UserBannedException : std::runtime_error {
    UserBannedException() : runtime_error("The server refuses this user") {}
};

// Status 403, 404 and 409. The message is the answer's body.
struct ForbiddenException : std::runtime_error {
    using runtime_error::runtime_error;
};
struct NotFoundException : std::runtime_error {
    using runtime_error::runtime_error;
};
struct ConflictException : std::runtime_error {
    using runtime_error::runtime_error;
};
