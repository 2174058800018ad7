/*
 * Creates the skill slots and shows them on the Skills screen. A setup system makes one entity for
 * each slot, with its index and lock; when the screen opens, each entity is found again by that
 * index and gets an entry, whose view follows the `Locked` flag. The slots must therefore exist
 * before the screen is opened.
 */
#include "skills/active/slots.h"

#include "ecs/bases.h"
#include "gacha/screens.h"
#include "gacha/slots.h"
#include "host/widgets/text.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

struct SkillSlotInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // Zero stands for no condition: the first slot gets no `TimeLineUnlock`, the other two do.
        constexpr int32_t kTimeLines[kSkillSlots] = {0, TimeLineCountUnlocks::SecondSkillUnlock,
                                                     TimeLineCountUnlocks::ThirdSkillUnlock};
        for (int32_t index = 0; index < kSkillSlots; ++index) {
            GameEntity& slot = CreateGachaSlot(game, GachaType::Skills, index);
            slot.AddActiveSkillSlotIdx(index);
            if (kTimeLines[index] > 0) slot.AddTimeLineUnlock(kTimeLines[index]);
            // Must follow the lines above, so that the check sees the slot with its unlock
            // condition.
            slot.isLocked(!Unlocks::ShouldBeUnlocked(slot));
        }
    }
};

void CreateSkillSlotViews(UiEntity& screen)
{
    for (int32_t index = 0; index < kSkillSlots; ++index) {
        GameEntity& slot = *GameOf(screen).GetEntityWithActiveSkillSlotIdx(index);
        AddEntry(screen, "SkillSlotParent", "SkillSlotEntryCollectionUiView", slot).isSkillCollectionUi(true);
    }
}

class SkillSlotEntryCollectionUiView final : public UiPrismView {
    void Setup() override
    {
        GameEntity& slot = *entity().gameEntityRef().get();
        unlockText_->SetText(Unlocks::GetTimeLineUnlockText(slot));
        // One handler serves both the gain and the loss of the lock, and reads the present state.
        Watch<ILockedListener, ILockedRemovedListener>(slot, [&] {
            locked_->SetActive(slot.isLocked());
            unlocked_->SetActive(!slot.isLocked());
        });
    }
    host::Child<host::Object> locked_{*this, "LockedObjects"};
    host::Child<host::Object> unlocked_{*this, "UnlockedObjects"};
    host::Child<host::Text> unlockText_{*this, "UnlockText"};
};

HOST_BEHAVIOUR(SkillSlotEntryCollectionUiView);

} // namespace

SkillSlotFeature::SkillSlotFeature(Contexts& contexts)
{
    Add<SkillSlotInitializeSystem>(contexts);
    AddNamed<ScreenOpenSystem>("SkillSlotCollectionUiCreateSystem", contexts, Screens::Skills, CreateSkillSlotViews);
}
