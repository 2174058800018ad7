#include "home/main_screen.h"

#include "home/navigation.h"

namespace {

class HomeScreenUiDestroySystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit HomeScreenUiDestroySystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::StartBattle()), ecs::Removed(GameMatcher::GameMode())),
          ui_(contexts.ui)
    {}

private:
    void Execute(std::span<GameEntity* const>) override
    {
        UiEntity* screen = ui_.mainScreenTypeEntity();
        if (!screen) return;
        screen->RemoveMainScreenType();
        screen->isUniqueView(false);
        screen->isDestroyed(true);
    }
    UiContext& ui_;
};

class HomeScreenOpenOnModeSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit HomeScreenOpenOnModeSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::GameMode())),
          ui_(contexts.ui)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.hasGameMode(); }
    void Execute(std::span<GameEntity* const>) override { OpenMainScreen(ui_, MainScreenType::Home); }
    UiContext& ui_;
};

class HomeScreenUiFeature final : public ecs::Feature {
public:
    explicit HomeScreenUiFeature(Contexts& contexts)
    {
        Add<HomeScreenUiDestroySystem>(contexts);
        Add<HomeScreenOpenOnModeSystem>(contexts);
    }
};

/// A bar that goes when one of these changes are seen.
class BarDestroySystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    template <class... T>
    BarDestroySystem(Contexts& contexts, std::string_view templateId, const T&... triggers)
        : ReactiveSystem(contexts.game, triggers...),
          ui_(contexts.ui),
          templateId_(templateId)
    {}

private:
    void Execute(std::span<GameEntity* const>) override { TryDestroyUniqueView(ui_, templateId_); }
    UiContext& ui_;
    const std::string_view templateId_;
};

/// The bars come with the first main screen.
class BarCreateSystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    BarCreateSystem(Contexts& contexts, std::string_view templateId)
        : ReactiveSystem(contexts.ui, ecs::Added(UiMatcher::MainScreenType())),
          contexts_(contexts),
          templateId_(templateId)
    {}

private:
    bool Filter(const UiEntity& entity) const override { return entity.hasMainScreenType(); }
    void Execute(std::span<UiEntity* const>) override
    {
        GetOrCreateUniqueView(contexts_.ui, templateId_, [&](UiEntity& bar) {
            const GameEntity* mode = contexts_.game.gameModeEntity();
            if (mode && mode->hasEventRef() && mode->eventRef()) bar.AddEventRef(mode->eventRef());
        });
    }
    Contexts& contexts_;
    const std::string_view templateId_;
};

class BottomUiFeature final : public ecs::Feature {
public:
    explicit BottomUiFeature(Contexts& contexts)
    {
        AddNamed<BarDestroySystem>("BottomUiDestroySystem", contexts, "BottomUiView",
                                   ecs::Added(GameMatcher::StartBattle()), ecs::Removed(GameMatcher::GameMode()));
        AddNamed<BarCreateSystem>("BottomUiCreateSystem", contexts, "BottomUiView");
    }
};

class TopUiTitleInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit TopUiTitleInitializeSystem(Contexts& contexts) : ui_(contexts.ui) {}

private:
    void Initialize() override
    {
        if (!ui_.hasTopUiTitle()) SetBattleTitle(ui_);
    }
    UiContext& ui_;
};

class TopUiFeature final : public ecs::Feature {
public:
    explicit TopUiFeature(Contexts& contexts)
    {
        Add<TopUiTitleInitializeSystem>(contexts);
        AddNamed<BarDestroySystem>("TopUiDestroySystem", contexts, "TopUiView", ecs::Removed(GameMatcher::GameMode()));
        AddNamed<BarCreateSystem>("TopUiCreateSystem", contexts, "TopUiView");
    }
};

/// Makes one interface at the start that stays for good.
class ViewCreateSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    ViewCreateSystem(Contexts& contexts, std::string_view templateId) : ui_(contexts.ui), templateId_(templateId) {}

private:
    void Initialize() override { GetOrCreateUniqueView(ui_, templateId_); }
    UiContext& ui_;
    const std::string_view templateId_;
};

/// Over everything else, outside the safe area.
class FadeToBlackCreateSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit FadeToBlackCreateSystem(Contexts& contexts) : ui_(contexts.ui) {}

private:
    void Initialize() override
    {
        host::Object* canvas = ui_.mainCanvasEntity()->gameObjectLink().get();
        AddPrefab(ui_.CreateEntity(), "FadeToBlackUiView", canvas).SetLastSibling();
    }
    UiContext& ui_;
};

} // namespace

MainScreenFeature::MainScreenFeature(Contexts& contexts)
{
    Add<HomeScreenUiFeature>(contexts);
    Add<BottomUiFeature>(contexts);
    Add<TopUiFeature>(contexts);
    AddNamed<ViewCreateSystem>("TopRightUiCreateSystem", contexts, "TopRightUiView");
    AddNamed<ViewCreateSystem>("TopLeftUiCreateSystem", contexts, "TopLeftUiView");
    Add<FadeToBlackCreateSystem>(contexts);
}
