// Cloud popups: the choice between two savegames, and messages about the one in the cloud.

#include "account/cloud/cloud_save_service.h"
#include "app/device.h"
#include "app/logging.h"
#include "app/numbers.h"
#include "app/translate.h"
#include "host/widgets/graphic.h"
#include "host/widgets/text.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

// The plus sign is put in front here, whatever the formatted percentage is, and the translated
// name of the boost follows it.
std::string BoostText(double multiplier, std::string_view rune)
{
    return "+" + FormatMultiplierPercentage(multiplier, 2) + " " + Translate("Boosts", rune);
}

/// The shortest pattern that shows a difference: two copies of one game may be equal in everything else.
std::string_view DatePattern(const host::DateTime& one, const host::DateTime& other)
{
    // Goes from coarse to fine and compares the texts, not the moments. Saves of 14:05 and 17:30
    // on one day look alike as dates, so the second pattern is chosen; saves from different days
    // need only the first.
    for (const std::string_view pattern : {"dd-MM-yy", "dd-MM-yy HH:mm"})
        if (one.GetText(pattern) != other.GetText(pattern)) return pattern;
    // Also the answer for two equal moments, so both cards may still show the same text.
    return "dd-MM-yy HH:mm:ss";
}

/// How far one of two savegames has come; a tap picks it.
class SavegameMetaDataUiView final : public host::Behaviour {
public:
    // `other` serves only to choose the date's pattern. The popup calls this twice with the pair
    // swapped, and since the comparison is symmetric, both cards get the same pattern.
    void SetCloudSaveMetadata(const CloudSaveMetadata& progress, const CloudSaveMetadata& other)
    {
        // Converted before the patterns are compared, because the player reads local time. 23:30
        // and 00:30 UTC fall on two days, but two hours further east they are 01:30 and 02:30 of
        // one day, and the card must then show the time as well.
        const host::DateTime date = progress.LastUploadTimeUtc.toLocal();
        // Indices count from zero, the player from one: index 0 reads as timeline 1. The age below
        // follows the same rule.
        timelineLabel_->SetText(Translate("Timelines", "TimelineX", progress.TimelineIdx + 1));
        ageLabel_->SetText(Translate("Timelines", "AgeX", progress.AgeIdx + 1));
        damageLabel_->SetText(BoostText(progress.AllUnitDamage, "RuneUnitDamageMultiplier"));
        healthLabel_->SetText(BoostText(progress.AllUnitHealth, "RuneUnitHealthMultiplier"));
        dateLabel_->SetText(date.GetText(DatePattern(date, other.LastUploadTimeUtc.toLocal())));
    }
    // Tick and warning exclude each other once this has been called. Until then OnWake's state
    // holds, with neither, as nothing has been picked.
    void SetSelected(bool selected)
    {
        background_->color = selected ? selectedColor_ : normalColor_;
        tick_->SetActive(selected);
        warning_->SetActive(!selected);
    }
    void OnClick(PrismButton::Callback callback) { button_->AddClickListener(std::move(callback)); }

private:
    void OnWake() override
    {
        Logger::Log("SavegameMetaDataUiView Setup");
        background_->color = normalColor_;
        tick_->SetActive(false);
        warning_->SetActive(false);
    }
    void Describe(host::Fields& fields) override
    {
        fields("NormalColor", normalColor_)("SelectedColor", selectedColor_);
    }

    host::Child<PrismButton> button_{*this, "Button"};
    // The same object as `button_`, reached through its graphic: the whole button is the card's
    // background.
    host::Child<host::Graphic> background_{*this, "Button"};
    host::Child<host::Text> timelineLabel_{*this, "Button/Progress/TimelineLabel"};
    host::Child<host::Text> ageLabel_{*this, "Button/Progress/AgeLabel"};
    host::Child<host::Text> damageLabel_{*this, "Button/Progress/DamageLabel"};
    host::Child<host::Text> healthLabel_{*this, "Button/Progress/HealthLabel"};
    host::Child<host::Text> dateLabel_{*this, "Button/Progress/DateLabel"};
    host::Child<host::Object> warning_{*this, "Button/Warning"};
    host::Child<host::Object> tick_{*this, "Button/Tick"};
    host::Color normalColor_;
    host::Color selectedColor_;
};

/// Which progress stays: that of this device, or that of the cloud. Closing it chooses neither.
class CloudSaveConflictPopupUiView final : public UiPrismView {
    void Setup() override
    {
        // Held by the popup as a shared owner, since the load button and Cleanup both complete it
        // later.
        choice_ = entity().taskCompletionSource();
        // A snapshot of this device's progress that lives only during Setup. The cards turn it
        // into text at once and keep no reference to it.
        const CloudSaveMetadata here = contexts().service.cloudSaveService()->CreateSavegameMetadata();
        const CloudSaveMetadata& cloud = *entity().cloudSaveMetadata();
        localSavegame_->SetCloudSaveMetadata(here, cloud);
        cloudSavegame_->SetCloudSaveMetadata(cloud, here);
        localSavegame_->OnClick([this] { Select(CloudOverrideRequestResult::UseLocalSave); });
        cloudSavegame_->OnClick([this] { Select(CloudOverrideRequestResult::UseCloudSave); });
        // Off until Select has run, so the button can't send the initial Abort as if it were a
        // choice.
        loadButton_->SetInteractable(false);
        loadButton_->AddClickListener([this] {
            // Must come before the close: Cleanup completes the same choice with Abort, and the
            // code counts on the first result being the one that stays.
            choice_->Complete(selected_);
            entity().isOpen(false);
        });
    }
    void Cleanup() override { choice_->Complete(CloudOverrideRequestResult::Abort); }
    void Describe(host::Fields& fields) override { fields("ActiveButtonColor", activeButtonColor_); }

    // A tap only marks a choice, and the player may change it until the load button is pressed.
    // Tapping the cloud's card and then the local one leaves UseLocalSave selected, the tick on
    // the local card and the warning on the cloud's.
    void Select(CloudOverrideRequestResult result)
    {
        selected_ = result;
        localSavegame_->SetSelected(result == CloudOverrideRequestResult::UseLocalSave);
        cloudSavegame_->SetSelected(result == CloudOverrideRequestResult::UseCloudSave);
        buttonImage_->color = activeButtonColor_;
        // Never switched off again, because a selection can be moved but not taken back.
        loadButton_->SetInteractable(true);
    }

    host::Child<SavegameMetaDataUiView> localSavegame_{*this, "Container/LocalSavegame"};
    host::Child<SavegameMetaDataUiView> cloudSavegame_{*this, "Container/CloudSavegame"};
    host::Child<PrismButton> loadButton_{*this, "Container/LoadButton"};
    host::Child<host::Graphic> buttonImage_{*this, "Container/LoadButton/Face"};
    host::Color activeButtonColor_;
    CloudOverrideRequestResult selected_ = CloudOverrideRequestResult::Abort;
    std::shared_ptr<CloudSaveChoice> choice_;
};

/// Warns that the progress in the cloud will be replaced by that of this device. Nothing opens it yet.
class OverrideProgressNoticePopup final : public UiPrismView {
    void Setup() override
    {
        // The same agreement as in the conflict popup: the button completes the choice before it
        // closes the popup, and Cleanup answers Abort for any other end.
        choice_ = entity().taskCompletionSource();
        useLocalButton_->AddClickListener([this] {
            choice_->Complete(CloudOverrideRequestResult::UseLocalSave);
            entity().isOpen(false);
        });
    }
    void Cleanup() override { choice_->Complete(CloudOverrideRequestResult::Abort); }

    host::Child<PrismButton> useLocalButton_{*this, "UseLocalButton"};
    std::shared_ptr<CloudSaveChoice> choice_;
};

/// Its only button ends the game.
class RestartPopup final : public UiPrismView {
    // The popup neither closes itself nor reports a result, as the application ends with the tap.
    void Setup() override { restartButton_->AddClickListener(CloseApplication); }
    host::Child<PrismButton> restartButton_{*this, "RestartButton"};
};

HOST_BEHAVIOUR(SavegameMetaDataUiView);
HOST_BEHAVIOUR(CloudSaveConflictPopupUiView);
HOST_BEHAVIOUR(OverrideProgressNoticePopup);
HOST_BEHAVIOUR(RestartPopup);

} // namespace
