/*
 * Keeps the screen with the card pages in step with those pages: whether it is unlocked, whether
 * it carries a notification or tutorial flag, and that an open page goes when the screen does.
 * Each rule is a reaction that works out the whole result anew from the current state, so it
 * doesn't matter which change set it off. CardTabFeature puts them together.
 */
#include "collections/card_tab.h"

#include "app/feature_names.h"
#include "app/game_mode.h"
#include "gacha/screens.h"
#include "home/navigation.h"
#include "unlocks/tabs.h"
#include "unlocks/unlocks.h"

namespace {

/// A page closes with the screen, also when a battle begins.
struct CardTabsCloseSystem final : UiReaction {
    explicit CardTabsCloseSystem(Contexts& all) : UiReaction(all, AddedOrRemoved(UiMatcher::MainScreenType())) {}
    // Changes of the main screen that leave this screen open are ignored.
    bool Accepts(const UiEntity&) const override { return !IsMainScreenTypeOpen(ui, MainScreenType::CardTab); }
    void Execute(UiEntities) override
    {
        UiEntity* page = ui.cardTabTypeEntity();
        if (!page) return;
        // Closed and marked as destroyed first. Removing the type comes last; after that
        // `cardTabTypeEntity` no longer finds this page, and a further run has nothing to do.
        page->isOpen(false);
        page->isDestroyed(true);
        page->RemoveCardTabType();
    }
};

struct CardTabUnlockSystem final : GameReaction {
    // Reacts to new features as well as to locks, so the state is also right for features that
    // never change their lock.
    explicit CardTabUnlockSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Locked()), Gained(GameMatcher::Feature()))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasFeature(); }
    void Execute(GameEntities) override
    {
        constexpr const char* kPages[]{Features::Cards, Features::Skills, Features::Runes, Features::Companions};
        // One unlocked page is enough to open the screen. CardTab itself isn't among the pages, so
        // its own lock has no part in the result.
        game.GetEntityWithFeature(Features::CardTab)->isLocked(std::ranges::none_of(kPages, [this](const char* page) {
            return IsFeatureUnlocked(game, page);
        }));
    }
};

/// The screen has a flag while one of its pages has it. In an event only the skills are open.
class CardTabFlagSystem final : public GameReaction {
public:
    using Read = bool (GameEntity::*)() const;
    using Write = void (GameEntity::*)(bool);
    // The change of the game mode counts too, because it alters the result without any flag being
    // touched.
    CardTabFlagSystem(Contexts& all, const ecs::Matcher& flag, Read read, Write write)
        : GameReaction(all, AddedOrRemoved(flag), Gained(GameMatcher::GameMode())),
          read_(read),
          write_(write)
    {}

private:
    bool Accepts(const GameEntity& entity) const override { return entity.hasFeature() || entity.hasGameMode(); }
    void Execute(GameEntities) override
    {
        constexpr const char* kOthers[]{Features::Cards, Features::Companions, Features::Runes, Features::Missions};
        const auto hasFlag = [this](const char* name) { return (game.GetEntityWithFeature(name)->*read_)(); };
        // With a flag on Runes alone, the screen has it in the normal mode, loses it in an event
        // and gets it back afterwards. Skills count in both.
        const bool others = IsGameMode(game, GameMode::Normal) && std::ranges::any_of(kOthers, hasFlag);
        (game.GetEntityWithFeature(Features::CardTab)->*write_)(others || hasFlag(Features::Skills));
    }
    Read read_;
    Write write_;
};

} // namespace

CardTabFeature::CardTabFeature(Contexts& contexts)
{
    using Read = CardTabFlagSystem::Read;
    using Write = CardTabFlagSystem::Write;
    AddNamed<TabInitializeSystem>("CardTabInitializeSystem", contexts, Features::CardTab);
    AddNamed<ScreenVisibleSystem>("CardTabVisibleSystem", contexts, "CardTabUiView", Features::CardTab);
    Add<CardTabsCloseSystem>(contexts);
    Add<CardTabUnlockSystem>(contexts);
    // Getter and setter share a name, so the casts to Read and Write pick the overload. The same
    // class serves for both flags, and the names tell the two systems apart.
    AddNamed<CardTabFlagSystem>("CardTabNotificationSystem", contexts, GameMatcher::Notification(),
                                Read(&GameEntity::isNotification), Write(&GameEntity::isNotification));
    AddNamed<CardTabFlagSystem>("CardTabTutorialSystem", contexts, GameMatcher::Tutorial(),
                                Read(&GameEntity::isTutorial), Write(&GameEntity::isTutorial));
}
