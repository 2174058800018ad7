#include "platform/consent_view.h"

#include "app/device.h"
#include "host/data/record.h"
#include "host/device.h"
#include "host/outside/outside.h"
#include "host/scene/template.h"
#include "host/scene/tween.h"
#include "host/widgets/text.h"
#include "ui/button.h"
#include "ui/toggle.h"
#include "ui/view.h"

using host::ConsentPlatform;

namespace {

constexpr float kSlideSeconds = 0.35f;

/// One service with its switch.
class ConsentServiceView final : public host::Behaviour {
public:
    void Show(const host::ServiceConsent& service)
    {
        label_->SetPlainText(service.DataProcessor);
        isGranted_ = service.Status;
        toggle_->SetState(isGranted_, false);
        button_->AddClickListener([this] {
            isGranted_ = !isGranted_;
            toggle_->SetState(isGranted_, true);
        });
    }
    bool isGranted() const { return isGranted_; }

private:
    host::Child<host::Text> label_{*this, "Label"};
    host::Child<ColoredToggle> toggle_{*this, "Toggle"};
    host::Child<PrismButton> button_{*this, "."};
    bool isGranted_ = false;
};

/// Asks for all services at once, or lets the player choose.
class ConsentLayerView final : public host::Behaviour {
public:
    void Show(ConsentPlatform::Layer layer)
    {
        layer_ = std::move(layer);
        acceptButton_->AddClickListener([this] { Answer(true); });
        refuseButton_->AddClickListener([this] { Answer(false); });
        chooseButton_->AddClickListener([this] { ShowServices(true); });
        saveButton_->AddClickListener([this] { Save(); });
        closeButton_->AddClickListener([this] { Close(); });
        privacyButton_->AddClickListener([this] { host::device().OpenUrl(privacyUrl_); });
        termsButton_->AddClickListener([this] { host::device().OpenUrl(termsUrl_); });
        closeButton_->object().SetActive(layer_.closeButton);

        for (const host::ServiceConsent& service : layer_.consents) {
            host::Object& row = host::Instantiate(*host::findTemplate("ConsentServiceView"), services_.get());
            rows_.push_back(row.get<ConsentServiceView>());
            rows_.back()->Show(service);
        }
        ShowServices(!layer_.isFirst);

        const host::Vec2 place = sheet_->anchoredPosition();
        sheet_->SetAnchoredPosition(place - host::Vec2{0, sheet_->size().y});
        host::SlideTo(*sheet_, place, kSlideSeconds).With(host::Ease::OutBack);
    }

private:
    void Describe(host::Fields& f) override { f("PrivacyUrl", privacyUrl_)("TermsUrl", termsUrl_); }

    void ShowServices(bool show)
    {
        question_->SetActive(!show);
        choice_->SetActive(show);
    }

    void Answer(bool granted)
    {
        for (host::ServiceConsent& service : layer_.consents) service.Status = granted;
        Close();
    }
    void Save()
    {
        for (size_t i = 0; i < rows_.size(); ++i) layer_.consents[i].Status = rows_[i]->isGranted();
        Close();
    }
    void Close()
    {
        object().Destroy();
        layer_.close(layer_.consents);
    }

    host::Child<host::Object> sheet_{*this, "Sheet"};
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
    std::string privacyUrl_;
    std::string termsUrl_;

    ConsentPlatform::Layer layer_;
    std::vector<ConsentServiceView*> rows_;
};

/// In the settings. Another choice counts from the next start on, so the game ends with it.
class GDPROpenView final : public UiPrismView {
    void Setup() override
    {
        openButton_->AddClickListener([] {
            ConsentPlatform& platform = host::outside().consent;
            if (platform.isInitialised()) platform.ShowLayer(false, true, [](const auto&) { CloseApplication(); });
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
    host::Instantiate(*host::findTemplate("ConsentLayerView"), nullptr).get<ConsentLayerView>()->Show(std::move(layer));
}
