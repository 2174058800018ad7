#include "ui/colors.h"

#include "app/game_mode.h"
#include "host/errors.h"
#include "host/widgets/graphic.h"
#include "ui/default_colors.h"
#include "ui/view.h"

namespace {

/// Paints graphics with the colours that hold when they are set up.
class ColorsView : public UiPrismView {
    void Setup() override { Paint(GetCurrentColorConfig(contexts().game)); }
    void Describe(host::Fields& fields) override
    {
        fields("ButtonColor", buttons_)("BackgroundColor", backgrounds_)("BackgroundHighlightColor", highlights_);
    }

protected:
    void Paint(const UiColorConfig& colors)
    {
        Paint(buttons_, colors.ButtonActive);
        Paint(backgrounds_, colors.UiBackground);
        Paint(highlights_, colors.UiBackgroundHighlight);
    }

private:
    void Paint(const std::vector<std::string>& names, host::Color color)
    {
        for (const std::string& name : names) {
            host::Object* part = name.empty() ? &object() : object().findChild(name);
            if (!part) throw host::DataError(object().name() + " has no \"" + name + "\" to paint");
            for (host::Graphic* graphic : part->getAll<host::Graphic>()) graphic->color = color;
        }
    }

    std::vector<std::string> buttons_; // names of children; "" is the object itself
    std::vector<std::string> backgrounds_;
    std::vector<std::string> highlights_;
};

/// Wears the colours of the event that its entity shows, or those it was drawn in.
class EventColorsUiView final : public ColorsView {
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
