// E-mail forms: log in, ask for a new password, sign up. They check only obvious mistakes; the accounts check the rest.

#include "account/account.h"
#include "account/operations.h"
#include "app/date_time_provider.h"
#include "app/logging.h"
#include "app/strings.h"
#include "app/translate.h"
#include "backend/backend_config.h"
#include "host/device.h"
#include "host/log.h"
#include "host/outside/outside.h"
#include "host/widgets/input_field.h"
#include "host/widgets/text.h"
#include "platform/account_popup.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

constexpr host::Color kBadNews{1, 0, 0, 1}, kGoodNews{0, 0, 0, 1};

// Both return the key of the error text, or nullptr.
const char* ValidateEmail(std::string_view email)
{
    // The checks run from the plainest fault to the finest, and only the first one found is
    // reported. Blanks alone count as an empty address.
    if (Trim(email).empty()) return "Settings/EmailIsRequired";
    if (email.find('@') == email.npos) return "Settings/EmailIsNotAValidAddress";
    // At least four characters: "a@b" has three and is too short, although it contains the sign.
    return Utf16Length(email) > 3 ? nullptr : "Settings/EmailIsTooShort";
}
const char* ValidatePassword(std::string_view password)
{
    // Trimmed only for this test. Five blanks are reported as a missing password, while blanks
    // within or around a real one count towards its length.
    if (Trim(password).empty()) return "Settings/PasswordIsRequired";
    // Six is the least that passes: "abcde" is refused, "abcdef" is not.
    return Utf16Length(password) > 5 ? nullptr : "Settings/PasswordIsTooShort";
}

/// A field with its error line, and a ring that is blue while the player types and red while something is wrong.
class FormField final : public host::Behaviour, public host::IFrame {
public:
    host::InputField& input() const { return *input_; }

    /// Shows the fault, if any. True when there is none.
    bool Judge(const char* fault)
    {
        // Whether this line is visible is the field's only record of a fault; OnFrame reads it
        // back to colour the ring.
        error_->object().SetActive(fault != nullptr);
        if (!fault) return true;
        error_->SetKey(fault);
        // Puts the cursor into the faulty field, so the player can correct it at once.
        input_->Activate();
        return false;
    }

private:
    void OnWake() override
    {
        // Any edit takes the error back. The new text isn't judged until the next attempt.
        input_->changed().Listen(object(), [this] { Judge(nullptr); });
    }
    void OnFrame(float) override
    {
        // A fault outranks the focus: the ring is red with an error even while the player types,
        // blue with focus alone, and hidden with neither.
        const bool isWrong = error_->object().isActive();
        ring_->object().SetActive(isWrong || input_->isActive());
        ring_->color = host::Color::Hex(isWrong ? 0xF9595F : 0x3F7BFF);
    }

    host::Child<host::InputField> input_{*this, "Input"};
    host::Child<host::Graphic> ring_{*this, "Ring"};
    host::Child<host::Text> error_{*this, "Error"};
};

// The part that the log-in and sign-up forms share. A derived form calls Begin from its Setup.
// Each request then goes through Check, SetBusy with the pressed button, the awaited operation and
// SetBusy(nullptr), before the result is told or the popup closes.
class EmailForm : public UiPrismView {
protected:
    /// The return key in the password does what `main` does.
    void Begin(PrismButton& main, const std::function<void()>& submit)
    {
        main.AddClickListener(submit);
        // References to the fields themselves, which outlast this call, as the listeners below
        // need. Within Begin these names hide the methods email() and password().
        host::InputField &email = email_->input(), &password = password_->input();
        email.submitted().Listen(object(), [&] { password.Activate(); });
        email.tabbed().Listen(object(), [&] { password.Activate(); });
        password.tabbed().Listen(object(), [&] { email.Activate(); });
        password.submitted().Listen(object(), submit);
    }
    void OnStart() override { email_->input().Activate(); }

    // Surrounding blanks are dropped from the address, but password() returns its text as typed,
    // since blanks may belong to a password.
    std::string email() const { return std::string(Trim(email_->input().text())); }
    const std::string& password() const { return password_->input().text(); }

    /// Whether a request may begin; otherwise the form shows why not.
    bool Check(bool needsPassword)
    {
        // A request is still running. The return key submits without the button, so the form needs
        // this guard of its own.
        if (pressed_) return false;
        // Before the checks, so that they judge the text just filled in. A password reset skips
        // this step.
        if (needsPassword) FillInEmptyForm();
        news_->object().SetActive(false);
        // Cleared even when the password isn't needed; otherwise the error of a failed log-in
        // would stay during a reset.
        password_->Judge(nullptr);
        // The password is judged only once the address passes, so one error shows at a time and
        // the cursor goes to the first faulty field.
        return email_->Judge(ValidateEmail(email())) &&
               (!needsPassword || password_->Judge(ValidatePassword(password())));
    }
    /// nullptr: the request is over. Until then the player can't leave the form and ask for another account.
    void SetBusy(PrismButton* pressed)
    {
        (pressed ? pressed : pressed_)->object().GetChild("Spinner").SetActive(pressed != nullptr);
        object().get<host::CanvasGroup>()->interactable = !pressed;
        // Set last, because the spinner's line needs the former button when `pressed` is nullptr.
        // For the same reason, SetBusy(nullptr) must follow a call with a button.
        pressed_ = pressed;
    }
    void Tell(std::string_view text, host::Color color = kBadNews)
    {
        news_->SetPlainText(text);
        news_->color = color;
        news_->object().SetActive(true);
    }

private:
    /// For testers, and only where the configuration names both.
    void FillInEmptyForm()
    {
        const BackendsConfig& config = *contexts().game.backendsConfig();
        if (config.FillInDomain.empty() || config.FillInPassword.empty()) return;
        // One filled field is enough to leave both alone, so nothing the player typed is replaced.
        if (!email_->input().text().empty() || !password().empty()) return;
        email_->input().SetText(host::device().name + "@" + config.FillInDomain);
        password_->input().SetText(config.FillInPassword);
        host::log().Warning("Auto generated user name: " + email());
    }

    host::Child<FormField> email_{*this, "Email"};
    host::Child<FormField> password_{*this, "Password"};
    host::Child<host::Text> news_{*this, "Errors"};
    // Both the sign that a request is running and the button whose spinner has to stop.
    PrismButton* pressed_ = nullptr;
};

class EmailLogInPopupUiView final : public EmailForm {
    static constexpr double kPasswordResetCooldownMinutes = 1;

    void Setup() override
    {
        Logger::Log("EmailLogInPopupUiView Setup");
        // The task isn't kept: TryLogIn reports its outcome through the form itself.
        Begin(*logInButton_, [this] { TryLogIn(); });
        resetPasswordButton_->AddClickListener([this] { TryResetPassword(); });
        signUpButton_->AddClickListener([this] {
            OpenSignUpPopup(contexts().ui);
            entity().isOpen(false);
        });
    }

    host::Task<> TryLogIn()
    {
        Logger::Log("TryLogIn");
        if (!Check(true)) co_return;
        SetBusy(logInButton_.get());
        // The operation takes both texts by value, so it doesn't depend on the fields while it
        // runs.
        auto signedIn = SignInWithEmail(contexts(), email(), password());
        const SignInResult result = co_await signedIn;
        SetBusy(nullptr);
        // Cancelled closes the form without a message, because a restart or the question about the
        // former progress comes first. The other two results keep it open for another try.
        if (result == SignInResult::SignedIn || result == SignInResult::Cancelled)
            co_return void(entity().isOpen(false));
        Tell(Translate(result == SignInResult::Refused ? "Settings/GenericLogInFailure"
                                                       : "Settings/EnableCloudSaveFailed"));
    }

    host::Task<> TryResetPassword()
    {
        if (!Check(false)) co_return;
        // Comes after Check, so a faulty address is reported before the wait. Thirty seconds after
        // a sent mail the difference is 0.5 and the request is refused; from a full minute on it
        // goes through.
        if ((DateTimeProvider::UtcNow() - lastReset_).totalMinutes() < kPasswordResetCooldownMinutes)
            co_return Tell("NT: please wait some time");
        SetBusy(resetPasswordButton_.get());
        auto sent = SendPasswordResetEmailAsync(email());
        const bool isSent = co_await sent;
        SetBusy(nullptr);
        if (!isSent) co_return Tell(Translate("Settings/GenericLogInFailure"));
        // Only a mail that was sent starts the wait; after a failure the player may try again at
        // once.
        lastReset_ = DateTimeProvider::UtcNow();
        // The text receives the outbox's folder, which tells the player where to find the mail.
        Tell(Translate("Settings", "PasswordResetEmailSent", host::outside().outbox.folder().string()), kGoodNews);
    }

    host::Child<PrismButton> logInButton_{*this, "LogInButton"};
    host::Child<PrismButton> resetPasswordButton_{*this, "ResetPasswordButton"};
    host::Child<PrismButton> signUpButton_{*this, "SignUpButton"};
    host::DateTime lastReset_;
};

/// Leads back to the account's popup, which also says when the new account has no copy in the cloud yet.
class SignUpPopupUiView final : public EmailForm {
    void Setup() override
    {
        Begin(*signUpButton_, [this] { TrySignUp(); });
    }

    host::Task<> TrySignUp()
    {
        if (!Check(true)) co_return;
        SetBusy(signUpButton_.get());
        auto signedUp = SignUpWithEmail(contexts(), email(), password());
        const SignInResult result = co_await signedUp;
        SetBusy(nullptr);
        if (result == SignInResult::Refused) co_return Tell(Translate("Settings/DuplicateEmail"));
        // Reached with SignedIn and NoCloudSave alike, since a new account stays signed in without
        // its copy. Cancelled only closes the form.
        if (result != SignInResult::Cancelled) OpenLoginPopup(contexts().ui);
        entity().isOpen(false);
    }

    host::Child<PrismButton> signUpButton_{*this, "SignUpButton"};
};

HOST_BEHAVIOUR(FormField);
HOST_BEHAVIOUR(EmailLogInPopupUiView);
HOST_BEHAVIOUR(SignUpPopupUiView);

} // namespace
