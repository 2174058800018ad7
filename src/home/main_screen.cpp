/*
 * Opens the home screen when a game mode is gained and takes it down when a battle starts or the
 * mode goes. The bars follow through components: a gained MainScreenType creates them, and changes
 * in the game context destroy them. Other views are made once, at initialisation, with the black
 * fade placed over them. The systems don't call each other, so their order in the features decides
 * what happens first within a frame.
 */
#include "home/main_screen.h"

#include "app/game_mode.h"
#include "home/navigation.h"

namespace {

struct HomeScreenUiDestroySystem final : GameReaction {
    explicit HomeScreenUiDestroySystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::StartBattle()), Removed(GameMatcher::GameMode()))
    {}
    void Execute(GameEntities) override
    {
        UiEntity* screen = ui.mainScreenTypeEntity();
        // No screen is a normal case: once a battle has started, the later loss of the mode finds
        // it already gone.
        if (!screen) return;
        // Destruction is only marked here, so the entity lives on for a while. Losing its type and
        // its unique view first stops it from being taken for the present screen, and leaves the
        // place free for a new one.
        screen->RemoveMainScreenType();
        screen->isUniqueView(false);
        screen->isDestroyed(true);
    }
};

struct HomeScreenOpenOnModeSystem final : GameReaction {
    explicit HomeScreenOpenOnModeSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::GameMode())) {}
    void Execute(GameEntities) override { OpenMainScreen(ui, MainScreenType::Home); }
};

class HomeScreenUiFeature final : public ecs::Feature {
public:
    explicit HomeScreenUiFeature(Contexts& contexts)
    {
        Add<HomeScreenUiDestroySystem>(contexts);
        Add<HomeScreenOpenOnModeSystem>(contexts);
    }
};

/// Destroys a bar after each of these changes.
struct BarDestroySystem final : GameReaction {
    // Takes any number of triggers, so each bar can have its own reasons to go.
    template <class... T>
    BarDestroySystem(Contexts& all, std::string_view templateId, const T&... triggers)
        : GameReaction(all, triggers...),
          templateId_(templateId)
    {}
    void Execute(GameEntities) override { TryDestroyUniqueView(ui, templateId_); }
    // Holds no copy of the text, so the id passed in must outlive the system; the string literals
    // used below do.
    const std::string_view templateId_;
};

/// The bars come with the first main screen.
struct BarCreateSystem final : UiReaction {
    BarCreateSystem(Contexts& all, std::string_view templateId)
        : UiReaction(all, Gained(UiMatcher::MainScreenType())),
          templateId_(templateId)
    {}
    void Execute(UiEntities) override
    {
        // A bar that already exists is found again, so changing from one main screen to another
        // doesn't make a second. The event reference is added only if the game mode has an event
        // entity.
        GetOrCreateUniqueView(ui, templateId_, [&](UiEntity& bar) {
            if (GameEntity* event = TryGetGameModeEventEntity(game)) bar.AddEventRef(event);
        });
    }
    const std::string_view templateId_;
};

class BottomUiFeature final : public ecs::Feature {
public:
    explicit BottomUiFeature(Contexts& contexts)
    {
        // Destroying stands above creating, so if both are due in one frame the old bar is given
        // up before a new one is asked for.
        AddNamed<BarDestroySystem>("BottomUiDestroySystem", contexts, "BottomUiView",
                                   ecs::Added(GameMatcher::StartBattle()), ecs::Removed(GameMatcher::GameMode()));
        AddNamed<BarCreateSystem>("BottomUiCreateSystem", contexts, "BottomUiView");
    }
};

struct TopUiTitleInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // A title that is already set is left alone.
        if (!ui.hasTopUiTitle()) SetBattleTitle(ui);
    }
};

class TopUiFeature final : public ecs::Feature {
public:
    explicit TopUiFeature(Contexts& contexts)
    {
        Add<TopUiTitleInitializeSystem>(contexts);
        // StartBattle isn't among the triggers, so unlike the bottom bar this one stays during a
        // battle.
        AddNamed<BarDestroySystem>("TopUiDestroySystem", contexts, "TopUiView", ecs::Removed(GameMatcher::GameMode()));
        AddNamed<BarCreateSystem>("TopUiCreateSystem", contexts, "TopUiView");
    }
};

/// Makes one interface at the start that stays for ever.
struct ViewCreateSystem final : SetupSystem {
    ViewCreateSystem(Contexts& all, std::string_view templateId) : SetupSystem(all), templateId_(templateId) {}
    void Initialize() override { GetOrCreateUniqueView(ui, templateId_); }
    const std::string_view templateId_;
};

/// Makes the view over everything else, outside the safe area.
struct FadeToBlackCreateSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // Neither the entity nor its link is tested, so the main canvas must exist by now.
        // SceneRoot converts it before it starts any systems.
        host::Object* canvas = ui.mainCanvasEntity()->gameObjectLink().get();
        AddPrefab(ui.CreateEntity(), "FadeToBlackUiView", canvas).SetLastSibling();
    }
};

} // namespace

MainScreenFeature::MainScreenFeature(Contexts& contexts)
{
    Add<HomeScreenUiFeature>(contexts);
    Add<BottomUiFeature>(contexts);
    Add<TopUiFeature>(contexts);
    AddNamed<ViewCreateSystem>("TopRightUiCreateSystem", contexts, "TopRightUiView");
    AddNamed<ViewCreateSystem>("TopLeftUiCreateSystem", contexts, "TopLeftUiView");
    // Added last on purpose: being the last sibling holds only against the views that are on the
    // canvas at that moment, so those made above must come first.
    Add<FadeToBlackCreateSystem>(contexts);
}
