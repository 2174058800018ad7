/*
 * Shows the services of the consent platform and hands the player's choice back through the
 * layer's close callback. One view serves both layers: the first starts with the question whether
 * to accept all, later ones open straight on the list of switches. The layer's consents are the
 * working copy: the buttons write into it, and Close returns it. The settings button asks the
 * platform for its second layer and ends the game when that is answered.
 */
#include "platform/consent_view.h"

#include "app/device.h"
#include "app/links.h"
#include "host/device.h"
#include "host/outside/outside.h"
#include "host/scene/template.h"
#include "host/scene/tween.h"
#include "ui/button.h"
#include "ui/toggle.h"
#include "ui/view.h"

using host::ConsentPlatform;

namespace {

constexpr float kSlideSeconds = 0.35f;

/// What one service is for, with its switch.
class ConsentServiceView final : public host::Behaviour {
public:
    // Takes the service's present status as the starting point. The click changes only the row's
    // own state, which reaches the layer when the player saves.
    void Show(const host::ServiceConsent& service)
    {
        isGranted_ = service.Status;
        toggle_->SetState(isGranted_, false);
        button_->AddClickListener([this] {
            isGranted_ = !isGranted_;
            toggle_->SetState(isGranted_, true);
        });
    }
    bool isGranted() const { return isGranted_; }

private:
    host::Child<ColoredToggle> toggle_{*this, "Toggle"};
    host::Child<PrismButton> button_{*this, "."};
    bool isGranted_ = false;
};

/// Asks for all services at once, or lets the player choose.
class ConsentLayerView final : public host::Behaviour {
public:
    void Show(ConsentPlatform::Layer layer)
    {
        // Taken over first, since the button handlers and the rows below work on the member.
        layer_ = std::move(layer);
        acceptButton_->AddClickListener([this] { Answer(true); });
        refuseButton_->AddClickListener([this] { Answer(false); });
        chooseButton_->AddClickListener([this] { ShowServices(true); });
        saveButton_->AddClickListener([this] { Save(); });
        closeButton_->AddClickListener([this] { Close(); });
        privacyButton_->AddClickListener([] { host::device().OpenUrl(links().Privacy); });
        termsButton_->AddClickListener([] { host::device().OpenUrl(links().Terms); });
        welcome_->SetActive(layer_.isFirst); // before the game has started, so nothing can be closed or shines through
        closeButton_->object().SetActive(!layer_.isFirst);
        veil_->SetActive(!layer_.isFirst);

        rows_ = services_->findAll<ConsentServiceView>(); // in the order of the platform's services
        // Rows and services are paired by index, so the list is cut to the shorter of the two.
        // With 5 rows and 6 services, the sixth is not shown, and Save leaves its status as it
        // came.
        rows_.resize(std::min(rows_.size(), layer_.consents.size()));
        for (size_t i = 0; i < rows_.size(); ++i) rows_[i]->Show(layer_.consents[i]);

        // The resting height is read before the sheet is moved down by its own height. Read
        // afterwards, it would make the sheet slide to its hidden place.
        sheetY_ = sheet_->anchoredPosition().y;
        sheet_->SetAnchoredPosition(sheet_->anchoredPosition() - host::Vec2{0, sheet_->size().y});
        ShowServices(!layer_.isFirst);
    }

private:
    // Switches between the question and the list, in both directions. The target is reckoned from
    // the resting height and not from the present one, so repeated switching doesn't add up: at a
    // resting height of 40 the sheet goes to 236 for the list and back to 40.
    void ShowServices(bool show)
    {
        constexpr float kLongerPage = 196, kSmallerLogo = 0.85f;
        question_->SetActive(!show);
        choice_->SetActive(show);
        slide_ = host::Sequence(object())
                     .Append(host::SlideYTo(*sheet_, sheetY_ + (show ? kLongerPage : 0), kSlideSeconds)
                                 .With(host::Ease::OutBack))
                     .Join(host::ScaleTo(*logo_, show ? kSmallerLogo : 1, kSlideSeconds));
    }

    void Answer(bool granted)
    {
        // Goes through the layer's consents and not the rows, so services without a row are
        // answered too.
        for (host::ServiceConsent& service : layer_.consents) service.Status = granted;
        Close();
    }
    void Save()
    {
        for (size_t i = 0; i < rows_.size(); ++i) layer_.consents[i].Status = rows_[i]->isGranted();
        Close();
    }
    // Returns the consents as they stand. The close button comes here directly, so switches that
    // were changed but not saved have no effect.
    void Close()
    {
        object().Destroy();
        layer_.close(layer_.consents);
    }

    host::Child<host::Object> sheet_{*this, "Sheet"};
    host::Child<host::Object> veil_{*this, "Veil"};
    host::Child<host::Object> welcome_{*this, "Welcome"};
    host::Child<host::Object> logo_{*this, "Welcome/Logo"};
    host::Child<host::Object> question_{*this, "Question"};
    host::Child<host::Object> choice_{*this, "Choice"};
    host::Child<host::Object> services_{*this, "Services"};
    host::Child<PrismButton> acceptButton_{*this, "AcceptButton"};
    host::Child<PrismButton> refuseButton_{*this, "RefuseButton"};
    host::Child<PrismButton> chooseButton_{*this, "ChooseButton"};
    host::Child<PrismButton> saveButton_{*this, "SaveButton"};
    host::Child<PrismButton> closeButton_{*this, "CloseButton"};
    host::Child<PrismButton> privacyButton_{*this, "PrivacyButton"};
    host::Child<PrismButton> termsButton_{*this, "TermsButton"};

    ConsentPlatform::Layer layer_;
    std::vector<ConsentServiceView*> rows_;
    float sheetY_ = 0;
    Motion slide_;
};

/// In the settings. A new choice counts from the next start on, so the game ends with it.
class GDPROpenView final : public UiPrismView {
    void Setup() override
    {
        openButton_->AddClickListener([] {
            ConsentPlatform& platform = host::outside().consent;
            // The click does nothing while the platform isn't initialised. The new consents aren't
            // read here; their arrival only ends the game.
            if (platform.isInitialised()) platform.ShowSecondLayer([](const auto&) { CloseApplication(); });
        });
    }
    host::Child<PrismButton> openButton_{*this, "OpenButton"};
};

HOST_BEHAVIOUR(ConsentServiceView);
HOST_BEHAVIOUR(ConsentLayerView);
HOST_BEHAVIOUR(GDPROpenView);

} // namespace

void ShowConsentLayer(ConsentPlatform::Layer layer)
{
    host::Instantiate(*host::FindTemplate("ConsentLayerView"), nullptr).get<ConsentLayerView>()->Show(std::move(layer));
}
