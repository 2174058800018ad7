// Story home: the home screen inside a story.

#include "battle/flow/battle.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

// The tap asks for a battle in the mode of the story. The haptic feedback follows in either case,
// since it does not depend on whether a battle began.
class EventBattleStartButtonUiView final : public UiPrismView {
    void Setup() override
    {
        enterButton_->AddClickListener([this] {
            TryStartABattle(contexts(), GameMode::EventStory);
            contexts().audio.CreateEntity().AddHapticFeedback(HapticFeedback::LightImpact);
        });
    }
    host::Child<PrismButton> enterButton_{*this, "StartMatchButton"};
};

HOST_BEHAVIOUR(EventBattleStartButtonUiView);

} // namespace
