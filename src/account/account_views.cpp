// Account views: the popup for signing in, and those for leaving the account.

#include "account/cloud/cloud_save_service.h"
#include "account/operations.h"
#include "account/profile_sheet.h"
#include "app/date_time_provider.h"
#include "app/links.h"
#include "app/strings.h"
#include "app/time_text.h"
#include "app/translate.h"
#include "host/device.h"
#include "host/outside/outside.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "platform/account_popup.h"
#include "ui/button.h"
#include "ui/notifications.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

std::string SyncedText(const CloudSaveService& cloud)
{
    // A date that was never set means that no sync is known, so it reads the same as a cloud save
    // that is off.
    if (!cloud.IsCloudSaveEnabled() || cloud.LastSyncTimeUtc() == host::DateTime())
        return Translate("Settings/CloudSaveDisabled");
    // A clock that was set back would give a negative time, which counts as zero. The second added
    // below makes the shortest age one second instead of zero.
    const host::TimeSpan since = std::max(DateTimeProvider::UtcNow() - cloud.LastSyncTimeUtc(), host::TimeSpan());
    return Translate("Settings", "SyncedTimeAgo", Trim(Format(since + host::TimeSpan::Seconds(1), 2)));
}

/// An empty text hides the line.
void ShowError(host::Text& line, std::string_view text)
{
    line.SetText(text);
    line.object().SetActive(!text.empty());
}

/// Shows the account as it is when the popup opens.
class AccountPopupUiView final : public UiPrismView {
    void Setup() override
    {
        const bool isSignedIn = HasUser();
        reminderDescription_->SetActive(entity().isSignInReminder());
        requiredDescription_->SetActive(entity().isFeatureRequiresSignIn());
        defaultDescription_->SetActive(!isSignedIn);
        connected_->SetActive(isSignedIn);
        leaving_->SetActive(isSignedIn);
        syncedDate_->SetText(SyncedText(*contexts().service.cloudSaveService()));

        const std::optional<AuthProvider> last = lastAuthProvider();
        // A last provider can be known while nobody is signed in, and its picture is shown only
        // for an account without an address.
        const bool isProfile = last && isSignedIn && !host::outside().accounts.currentUser()->Email;
        connectedIcon_->object().SetActive(isProfile);
        if (isProfile) connectedIcon_->sprite = host::Sprite::Find(ProfilePicture(*last));
        SetUpProvider(*libraryButton_, AuthProvider::Library);
        SetUpProvider(*gamesButton_, AuthProvider::Games);
        SetUpProvider(*vendorButton_, AuthProvider::Vendor);

        // The provider buttons are hidden once the player is signed in, but this one stays, as the
        // way to another account.
        if (isSignedIn) emailButton_->object().GetChild<host::Text>("Label").SetKey("Settings/OtherAccount");
        emailButton_->AddClickListener([this] { GoOnTo("EmailLogInPopupUiView"); });
        logoutButton_->AddClickListener([this] { GoOnTo("LogoutAccountPopupUiView"); });
        deleteButton_->AddClickListener([this] { GoOnTo("DeleteAccountPopupUiView"); });
    }

    void SetUpProvider(PrismButton& button, AuthProvider provider)
    {
        // True for Vendor outside Android and for the others on Android. Library on Android gives
        // false != true, so it is offered; Vendor there gives true != true, so it isn't.
        const bool isOffered =
            (provider == AuthProvider::Vendor) != (host::device().platform == host::Platform::Android);
        button.object().SetActive(isOffered && !HasUser());
        button.object().GetChild<host::Text>("Label").SetText(DisplayName(provider));
        button.object().GetChild("Check").SetActive(lastAuthProvider() == provider);
        button.AddClickListener([this, provider] { SignIn(provider); });
    }

    // The popup stays open until the result is there, and here only success closes it. A refusal
    // names the provider; any other result gets the general text.
    host::Task<> SignIn(AuthProvider provider)
    {
        // A tap during a running authentication is ignored, and leaves an earlier message in
        // place.
        if (contexts().ui.isAuthenticationInProgress()) co_return;
        ShowError(*signInErrors_, {});
        auto signedIn = SignInWithProvider(contexts(), provider);
        const SignInResult result = co_await signedIn;
        if (result == SignInResult::SignedIn)
            entity().isOpen(false);
        else if (result == SignInResult::Refused)
            ShowError(*signInErrors_, Translate("Settings", "PlatformLogInFailure", DisplayName(provider)));
        else
            ShowError(*signInErrors_, Translate("Settings/EnableCloudSaveFailed"));
    }

    // The next popup is opened before this one is told to close, so the player isn't left without
    // either in between.
    void GoOnTo(std::string_view popup)
    {
        OpenUniqueView(contexts().ui, popup);
        entity().isOpen(false);
    }

    host::Child<host::Object> defaultDescription_{*this, "DefaultDescription"};
    host::Child<host::Object> reminderDescription_{*this, "ReminderDescription"};
    host::Child<host::Object> requiredDescription_{*this, "RequiredDescription"};
    host::Child<host::Object> connected_{*this, "Connected"};
    host::Child<host::Image> connectedIcon_{*this, "ConnectedIcon"};
    host::Child<host::Text> syncedDate_{*this, "SyncedDate"};
    host::Child<host::Object> leaving_{*this, "Leaving"};
    // The layout only numbers these buttons. Which provider each stands for is decided by the
    // calls of SetUpProvider, which also write the labels.
    host::Child<PrismButton> libraryButton_{*this, "Profile1Button"};
    host::Child<PrismButton> gamesButton_{*this, "Profile2Button"};
    host::Child<PrismButton> vendorButton_{*this, "Profile3Button"};
    host::Child<PrismButton> emailButton_{*this, "EmailButton"};
    host::Child<PrismButton> logoutButton_{*this, "LogoutButton"};
    host::Child<PrismButton> deleteButton_{*this, "DeleteButton"};
    host::Child<host::Text> signInErrors_{*this, "Errors"};
};

class LogoutAccountPopupUiView final : public UiPrismView {
    void Setup() override
    {
        const auto& user = host::outside().accounts.currentUser();
        const std::optional<AuthProvider> provider = lastAuthProvider();
        const bool hasAddress = user && user->Email;
        // Takes the first that is there: the address, the provider's name, or three dashes when
        // neither is known.
        userEmail_->SetPlainText(hasAddress ? *user->Email : provider ? DisplayName(*provider) : "---");
        // With an address, or without a known provider, the picture from the layout stays.
        if (provider && !hasAddress) userIcon_->sprite = host::Sprite::Find(ProfilePicture(*provider));
        const CloudSaveService& cloud = *contexts().service.cloudSaveService();
        syncedDate_->SetText(SyncedText(cloud));
        // With the cloud save on, the description keeps the text it has from the layout.
        if (!cloud.IsCloudSaveEnabled()) text_->SetKey("Settings/LogOutLocalText");
        cancelButton_->AddClickListener([this] { entity().isOpen(false); });
        logOutButton_->AddClickListener([this] { TryLogOut(); });
    }

    // Both buttons are locked while it waits, so the log-out can't be started twice or cancelled
    // halfway. Success closes the popup as it is; a failure unlocks the buttons and shows the
    // message, for another try.
    host::Task<> TryLogOut()
    {
        SetBusy(true);
        errors_->SetActive(false);
        auto loggedOut = LogOut(contexts());
        // The cast to void lets the coroutine close the popup and return in one statement, as its
        // task carries no value.
        if (co_await loggedOut) co_return void(entity().isOpen(false));
        SetBusy(false);
        errors_->SetActive(true);
    }
    void SetBusy(bool isBusy)
    {
        logOutButton_->SetInteractable(!isBusy);
        cancelButton_->SetInteractable(!isBusy);
        spinner_->SetActive(isBusy);
    }

    host::Child<host::Image> userIcon_{*this, "UserIcon"};
    host::Child<host::Text> userEmail_{*this, "UserEmail"};
    host::Child<host::Text> syncedDate_{*this, "SyncedDate"};
    host::Child<host::Text> text_{*this, "Description"};
    host::Child<PrismButton> logOutButton_{*this, "LogOutButton"};
    host::Child<PrismButton> cancelButton_{*this, "CancelButton"};
    host::Child<host::Object> spinner_{*this, "LogOutButton/Spinner"};
    // No text is set on it here, so it is only shown or hidden, unlike the error lines of the
    // other two popups.
    host::Child<host::Object> errors_{*this, "Errors"};
};

class DeleteAccountPopupUiView final : public UiPrismView {
    void Setup() override
    {
        deleteButton_->AddClickListener([this] { TryDelete(); });
    }

    host::Task<> TryDelete()
    {
        // Ignores the tap while an authentication runs, since both concern the same account.
        if (contexts().ui.isAuthenticationInProgress()) co_return;
        ShowError(*error_, {});
        auto deleted = DeleteAccount(contexts());
        const DeleteAccountResult result = co_await deleted;
        if (result == DeleteAccountResult::Success) co_return void(entity().isOpen(false));
        const bool needsLogin = result == DeleteAccountResult::RequiresRecentLogin;
        ShowError(*error_, Translate(needsLogin ? "Settings/RecentLogInRequired" : "Settings/CouldNotDeleteAccount"));
        // When a recent login is required, another tap would only get the same answer, so the
        // button goes. After other failures it stays for another try.
        deleteButton_->object().SetActive(!needsLogin);
    }

    host::Child<PrismButton> deleteButton_{*this, "DeleteButton"};
    host::Child<host::Text> error_{*this, "Errors"};
};

/// The account's button in the settings: with a tick while the progress is in the cloud, with a badge while it could
/// be.
class LogInSettingsView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] { OpenLoginPopup(contexts().ui); });
        // The entity has to exist when this view is set up, and the lambda below keeps a reference
        // to it.
        GameEntity& cloud = *contexts().game.cloudSaveFeatureEntity();
        // Listens to both the coming and the going of Active, so the tick also disappears when the
        // flag is lost while the settings are open.
        Watch<IActiveListener, IActiveRemovedListener>(cloud, [this, &cloud] { tick_->SetActive(cloud.isActive()); });
        badge_->Init(cloud);
    }

    host::Child<PrismButton> button_{*this, "Button"};
    host::Child<host::Object> tick_{*this, "Tick"};
    host::Child<NotificationView> badge_{*this, "Badge"};
};

/// A button on another popup that leads to the account's.
class OpenLogInButtonView final : public UiPrismView {
    void Setup() override
    {
        // Closes the popup that this button sits on first, so that the account's takes its place.
        button_->AddClickListener([this] {
            entity().isOpen(false);
            OpenLoginPopup(contexts().ui);
        });
    }
    host::Child<PrismButton> button_{*this, "OpenLogInButton"};
};

class TermsOfServiceView final : public UiPrismView {
    void Setup() override
    {
        // The link is looked up at each tap, not when the view is set up.
        button_->AddClickListener([] { host::device().OpenUrl(links().Terms); });
    }
    host::Child<PrismButton> button_{*this, "TermsButton"};
};

// GoOnTo opens popups by texts that equal the names of two of these classes, so whoever renames a
// class has to look at those texts too.
HOST_BEHAVIOUR(AccountPopupUiView);
HOST_BEHAVIOUR(LogoutAccountPopupUiView);
HOST_BEHAVIOUR(DeleteAccountPopupUiView);
HOST_BEHAVIOUR(LogInSettingsView);
HOST_BEHAVIOUR(OpenLogInButtonView);
HOST_BEHAVIOUR(TermsOfServiceView);

} // namespace
