#include "platform/sign_in.h"

#include "analytics/tracking_service.h"
#include "app/logging.h"
#include "ecs/contexts.h"
#include "host/outside/outside.h"

bool HasUser()
{
    const auto& user = host::outside().accounts.currentUser();
    return user && (user->Email || !user->Id.empty());
}

std::string UserId()
{
    const auto& user = host::outside().accounts.currentUser();
    return user ? user->Id : "";
}

bool LogOutCurrentUser(Contexts& contexts)
{
    Logger::Log("User logout was requested!");
    try {
        contexts.service.trackingService()->TrackLogout();
        host::outside().accounts.SignOut();
        Logger::Log("User logged out successfully!");
        return true;
    } catch (...) {
        Logger::LogError("Could not log out user!");
        Logger::LogException(std::current_exception());
        return false;
    }
}
