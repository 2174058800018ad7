// Language: the popup in which the player chooses it.

#include "ecs/contexts.h"
#include "host/data/record.h"
#include "host/language/texts.h"
#include "host/scene/template.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "host/world/puppet.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

/// One language, in its own words.
class LanguageButton final : public host::Behaviour {
public:
    void Show(const host::Locale& locale, std::string_view speaker, float shade)
    {
        text_->SetText(locale.NativeName);
        speaker_->SetUnit(speaker, host::Side::Player);
        background_->color = host::Color{0, 0, 0, shade};
    }
    void SetSelected(bool isSelected)
    {
        frame_->SetActive(isSelected);
        selectedIndicator_->SetActive(isSelected);
    }
    PrismButton& button() const { return *button_; }

private:
    host::Child<host::Text> text_{*this, "Text"};
    host::Child<host::Puppet> speaker_{*this, "Speaker"};
    host::Child<PrismButton> button_{*this, "."};
    host::Child<host::Object> frame_{*this, "Frame"};
    host::Child<host::Object> selectedIndicator_{*this, "SelectedIndicator"};
    host::Child<host::Image> background_{*this, "Background"};
};

// Setup builds one row for each locale that has a native name, and Cleanup removes them, so that
// opening the popup again doesn't double the list.
class LanguageSelectorPopup final : public UiPrismView {
    void Setup() override
    {
        const std::span<const host::Locale> locales = host::texts().locales();
        for (size_t i = 0; i < locales.size(); ++i) {
            const host::Locale& locale = locales[i];
            // Skipped locales still use up an index, so the shades and speakers below follow the
            // place in the full list.
            if (locale.NativeName.empty()) continue;
            host::Object& row = host::Instantiate(*host::FindTemplate("LanguageButton"), listRoot_.get());
            row.SetName(locale.Identifier);
            LanguageButton& button = *row.get<LanguageButton>();
            // Speakers repeat in turn: with 3 of them, the locale at index 3 gets the first again.
            // The list must hold at least one, since a remainder by zero is undefined. Even
            // indexes get the darker background.
            button.Show(locale, speakers_.at(i % speakers_.size()), i % 2 == 0 ? 0.2f : 0);
            // Compares addresses, which works as long as selected() refers to an element of the
            // same list.
            button.SetSelected(&locale == &host::texts().selected());
            // Holds references to the locale and the button, so both must outlive the row's
            // clicks.
            button.button().AddClickListener([this, &locale, &button] { OnLanguageSelected(locale, button); });
        }
    }
    void Cleanup() override { listRoot_->DestroyChildren(); }
    void Describe(host::Fields& f) override { f("Speakers", speakers_); }

    void OnLanguageSelected(const host::Locale& locale, const LanguageButton& chosen)
    {
        // Goes through all rows, because the row chosen before isn't remembered anywhere.
        for (LanguageButton* button : listRoot_->findAll<LanguageButton>()) button->SetSelected(button == &chosen);
        host::texts().Select(locale);
        contexts().app.ReplaceLocale(locale.Identifier);
        entity().isOpen(false);
    }

    host::Child<host::Object> listRoot_{*this, "List"};
    std::vector<std::string> speakers_; // units that say the name, in turn
};

HOST_BEHAVIOUR(LanguageButton);
HOST_BEHAVIOUR(LanguageSelectorPopup);

} // namespace
