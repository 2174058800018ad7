#include "ui/colors.h"

#include "app/game_mode.h"
#include "host/widgets/graphic.h"
#include "ui/default_colors.h"
#include "ui/view.h"

namespace {

/// The three colours of a set, then those of a tab's page and of an idle tab, which follow from them.
std::array<host::Color, 5> shadesOf(const UiColorConfig& set, bool isNormal)
{
    const host::Color page = host::lerp(set.UiBackground, set.UiBackgroundHighlight, 0.3f);
    const host::Color idle = host::lerp(set.UiBackground, host::Color{0, 0, 0}, 0.25f);
    return {set.ButtonActive, set.UiBackground, set.UiBackgroundHighlight, isNormal ? host::Color::Hex(0x3B4478) : page,
            isNormal ? host::Color::Hex(0x262D58) : idle};
}

/// Paints what is drawn in the colours of the normal game, on its object and below, in those of another set.
class RepaintingView : public UiPrismView {
protected:
    void Paint(const UiColorConfig& colors)
    {
        const UiColorConfig& normal = contexts().game.uiColorConfigs()->Default;
        const UiColorConfig& worn = worn_ ? *worn_ : normal;
        if (&colors == &worn) return;
        const auto from = shadesOf(worn, &worn == &normal), to = shadesOf(colors, &colors == &normal);
        for (host::Graphic* graphic : object().findAll<host::Graphic>())
            if (const auto shade = std::ranges::find(from, graphic->color); shade != from.end())
                graphic->color = to[size_t(shade - from.begin())];
        worn_ = &colors;
    }

private:
    const UiColorConfig* worn_ = nullptr;
};

/// Wears the colours of what is played.
class ColorsView final : public RepaintingView {
    void Setup() override
    {
        Watch<IAnyGameModeListener>([this] { Paint(GetCurrentColorConfig(contexts().game)); });
    }
};

/// Wears the colours of the event that its entity shows, or those it was drawn in.
class EventColorsUiView final : public RepaintingView {
    void Setup() override
    {
        const GameEntity* event = entity().hasEventRef() ? entity().eventRef().get() : nullptr;
        if (const UiColorConfig* colors = event ? TryGetEventColorConfig(contexts().game, *event) : nullptr)
            Paint(*colors);
    }
};

HOST_BEHAVIOUR(ColorsView);
HOST_BEHAVIOUR(EventColorsUiView);

} // namespace

const UiColorConfig* TryGetEventColorConfig(const GameContext& game, std::string_view eventName)
{
    const UiColorConfigs& all = *game.uiColorConfigs();
    if (eventName == "Race") return &all.Teal;
    if (eventName == "Candy") return &all.Candy;
    if (eventName == "DeepSpace") return &all.DeepSpace;
    if (eventName == "UnderWater") return &all.DeepSea;
    if (eventName == "Chess") return &all.Chess;
    return nullptr;
}

const UiColorConfig* TryGetEventColorConfig(const GameContext& game, const GameEntity& event)
{
    return event.hasEventName() ? TryGetEventColorConfig(game, event.eventName()) : nullptr;
}

const UiColorConfig* TryGetCurrentEventColorConfig(const GameContext& game)
{
    const GameEntity* event = TryGetGameModeEventEntity(game);
    return event ? TryGetEventColorConfig(game, *event) : nullptr;
}

const UiColorConfig& GetCurrentColorConfig(const GameContext& game)
{
    const UiColorConfigs& all = *game.uiColorConfigs();
    if (!game.hasGameMode() || game.gameMode() == GameMode::Normal) return all.Default;
    if (game.gameMode() == GameMode::EventRace) return all.Teal;
    const UiColorConfig* event = TryGetCurrentEventColorConfig(game);
    return event ? *event : all.Default;
}

host::Color GetColor(Rarity rarity)
{
    switch (rarity) {
    case Rarity::Common:
        return DefaultColors::LightGrey;
    case Rarity::Rare:
        return DefaultColors::Blue;
    case Rarity::Epic:
        return DefaultColors::Purple;
    case Rarity::Legendary:
        return DefaultColors::Gold;
    case Rarity::Ultimate:
        return DefaultColors::Red;
    }
    return host::kWhite;
}
