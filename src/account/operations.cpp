#include "account/operations.h"

#include "account/cloud/cloud_save_service.h"
#include "app/logging.h"
#include "backend/local/local_backend.h"
#include "host/data/preferences.h"
#include "host/log.h"
#include "host/outside/outside.h"
#include "savegame/records/savegame.h"
#include "savegame/saving.h"
#include "ui/unique_views.h"

namespace {

/// Nothing else can be touched until the task is over.
template <class T>
host::Task<T> Blocking(UiContext& ui, host::Task<T> task)
{
    ui.isAuthenticationInProgress(true);
    task.Then([&ui](const host::Task<T>&) { ui.isAuthenticationInProgress(false); });
    return task;
}

host::Task<bool> TryEnableCloudSave(Contexts& contexts)
{
    CloudSaveService& cloud = *contexts.service.cloudSaveService();
    if (cloud.IsCloudSaveEnabled()) co_return true;
    auto enabled = cloud.EnableCloudSaveAsync();
    try {
        co_await enabled;
    } catch (const std::exception& error) {
        host::log().Warning(std::string("EnableCloudSaveAsync failed: ") + error.what());
        co_return false;
    }
    co_return true;
}

/// `formerUser` was signed in before. The former user's cloud save must not continue for the new one: it would replace
/// that account's progress without asking.
host::Task<SignInResult> FinishSignIn(Contexts& contexts, std::string formerUser, host::Task<bool> signedIn,
                                      bool isNewAccount)
{
    const bool isSignedIn = co_await signedIn;
    CloudSaveService& cloud = *contexts.service.cloudSaveService();
    if (UserId() != formerUser && cloud.IsCloudSaveEnabled()) cloud.DisableCloudSave();
    if (!isSignedIn) co_return SignInResult::Refused;
    Logger::Log(isNewAccount ? "Signup TryToggleCloudSave" : "TryEnableCloudSave");
    auto enabled = TryEnableCloudSave(contexts);
    if (co_await enabled) co_return SignInResult::SignedIn;
    if (!isNewAccount) LogOutCurrentUser(contexts);
    co_return SignInResult::NoCloudSave;
}

/// Before the player leaves an account: a slow upload lacks what came meanwhile, a purchase among it. If another device
/// has gone on, too, the player chooses which progress stays.
host::Task<> UploadUntilComplete(CloudSaveService& cloud, host::Task<> uploaded)
{
    constexpr int kMostUploads = 3;
    co_await uploaded;
    for (int i = 1; i < kMostUploads && !cloud.IsUpToDate(); ++i) {
        uploaded = cloud.UploadSavegameAsync();
        co_await uploaded;
    }
}

/// The player may change from one account to another: the former one keeps all progress.
host::Task<SignInResult> TryEmail(Contexts& contexts, std::string email, std::string password, bool isNewAccount)
{
    // The return key works in a form that is covered, such as by the question which progress stays in this account.
    if (IsProgressAbandoned(contexts)) co_return SignInResult::Cancelled;
    const std::string formerUser = UserId();
    CloudSaveService& cloud = *contexts.service.cloudSaveService();
    // A failure may have turned this account's copy off.
    const bool isCopyOff = HasUser() && !cloud.IsCloudSaveEnabled();
    auto uploaded = UploadUntilComplete(cloud, isCopyOff ? cloud.EnableCloudSaveAsync() : cloud.UploadLast());
    try {
        co_await uploaded;
    } catch (...) { // then the other account can't be reached, either
        co_return SignInResult::Refused;
    }
    // The next start has this account's progress, or the player chose neither, which has logged him out.
    if (contexts.game.cloudSaveFeatureEntity()->isPending() || UserId() != formerUser)
        co_return SignInResult::Cancelled;
    const auto enter = isNewAccount ? SignUpAsync : LogInAsync;
    auto entered = enter(contexts, std::move(email), std::move(password));
    if (co_await entered && !isNewAccount) Logger::Log("LogIn success!");
    auto finished = FinishSignIn(contexts, formerUser, entered, isNewAccount);
    co_return co_await finished;
}

host::Task<SignInResult> TryProviderLogin(Contexts& contexts, AuthProvider provider)
{
    const std::string name(StoredName(provider)), formerUser = UserId();
    Logger::Log("Try " + (provider == AuthProvider::Games ? "GPGS" : name) + " Login");
    auto loggedIn = LogInWithProviderAsync(contexts, provider);
    if (co_await loggedIn) {
        host::preferences().Set(kAuthProviderKey, name);
        host::preferences().Flush();
    }
    auto finished = FinishSignIn(contexts, formerUser, loggedIn, false);
    const SignInResult result = co_await finished;
    if (auto& record = contexts.app.savegame()->Data.CloudSaveSavegame; record && record->CloudSaveEnabled)
        record->LoginProvider = name;
    co_return result;
}

/// ClearSavegame, and then this popup. When the new game can't be written, the next regular write makes up for it.
host::Task<> ResetSavegame(Contexts& contexts, const char* popup)
{
    auto cleared = ClearSavegame(contexts).Then([](const host::Task<>& written) {
        if (written.isFailed()) Logger::LogException(written.error());
    });
    co_await cleared;
    OpenUniqueViewInFront(contexts.ui, popup);
}

host::Task<DeleteAccountResult> TryDeleteAccount(Contexts& contexts)
{
    Logger::Log("TryDeleteAccount");
    CloudSaveService& cloud = *contexts.service.cloudSaveService();
    if (cloud.IsCloudSaveEnabled()) cloud.DisableCloudSave();
    auto known = EnsureSignedInAsync();
    try {
        co_await known;
    } catch (const std::exception& error) {
        host::log().Warning(std::string("Could not reload the user: ") + error.what());
        co_return DeleteAccountResult::Failure;
    }
    const std::string userId = UserId();
    auto deleted = DeleteCurrentUserAsync(contexts);
    const DeleteAccountResult result = co_await deleted;
    if (result != DeleteAccountResult::Success) co_return result;
    ForgetPlayer(userId, host::outside().cloudFolder());
    auto reset = ResetSavegame(contexts, "AccountDeletedPopupUiView");
    co_await reset;
    co_return DeleteAccountResult::Success;
}

} // namespace

std::optional<AuthProvider> lastAuthProvider()
{
    const std::string name = host::preferences().GetText(kAuthProviderKey);
    for (const AuthProvider provider : {AuthProvider::Library, AuthProvider::Games, AuthProvider::Vendor})
        if (name == StoredName(provider)) return provider;
    return {};
}

host::Task<SignInResult> SignInWithProvider(Contexts& contexts, AuthProvider provider)
{
    return Blocking(contexts.ui, TryProviderLogin(contexts, provider));
}

host::Task<SignInResult> SignInWithEmail(Contexts& contexts, std::string email, std::string password)
{
    return TryEmail(contexts, std::move(email), std::move(password), false);
}

host::Task<SignInResult> SignUpWithEmail(Contexts& contexts, std::string email, std::string password)
{
    return TryEmail(contexts, std::move(email), std::move(password), true);
}

host::Task<bool> LogOut(Contexts& contexts)
{
    const ModuleLogger logger = GetCloudSaveLogger(contexts.service);
    CloudSaveService& cloud = *contexts.service.cloudSaveService();
    logger.Debug("Try logout...");
    if (cloud.IsCloudSaveEnabled()) {
        auto uploaded = UploadUntilComplete(cloud, cloud.UploadSavegameAsync());
        try {
            co_await uploaded;
        } catch (...) {
            logger.Warning(std::current_exception(), "Logout error!");
            co_return false;
        }
    }
    // Asked again: the upload may have met another device's progress, and the player may have declined to choose.
    const bool isInCloud = cloud.IsCloudSaveEnabled();
    if (isInCloud) {
        logger.Debug("Disable service");
        cloud.DisableCloudSave();
    }
    if (!LogOutCurrentUser(contexts)) {
        logger.Debug("Logout error!");
        co_return false;
    }
    if (!isInCloud) co_return true;
    logger.Debug("Reset savegame");
    auto reset = ResetSavegame(contexts, "LoggedOutAccountPopupUiView");
    co_await reset;
    co_return true;
}

host::Task<DeleteAccountResult> DeleteAccount(Contexts& contexts)
{
    return Blocking(contexts.ui, TryDeleteAccount(contexts));
}
