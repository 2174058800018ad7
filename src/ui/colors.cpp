/*
 * Works out which set of interface colours belongs to the present game mode or event, and repaints
 * objects by swapping each shade of one set for the shade at the same place in another. ShadesOf
 * expands the three configured colours of a set to seven, and Repainted looks a colour up among
 * them by exact match. RepaintingView remembers the set it wears, so it can go from any set to any
 * other. The lookups by event give nullptr when nothing is mapped, and their callers choose what
 * follows: the default set, an exception, or no repainting.
 */
#include "ui/colors.h"

#include "app/event_names.h"
#include "app/game_mode.h"
#include "host/widgets/image.h"
#include "ui/default_colors.h"
#include "ui/view.h"

namespace {

// Places in Shades. The lists in ShadesOf must keep this order, since a shade is swapped for the
// one at the same place; kShades stands last because it is the count.
enum Shade { kAction, kPanel, kRaised, kPage, kIdleTab, kNight, kWell, kShades };
using Shades = std::array<host::Color, kShades>;

/// The three colours of a set, and those that follow from them.
Shades ShadesOf(const GameContext& game, const UiColorConfig& set)
{
    using host::Color;
    // The set is recognised by its address, so a copy of Default would get the computed shades
    // below instead of these fixed ones. Colours drawn for the normal game must equal one of these
    // exactly to be repainted.
    if (&set == &game.uiColorConfigs()->Default)
        return {set.ButtonActive,     set.UiBackground,     set.UiBackgroundHighlight, Color::Hex(0x3B4478),
                Color::Hex(0x262D58), Color::Hex(0x222850), Color::Hex(0x1F2549)};
    // The argument is the share of black: with 0.25, a channel of 0.8 becomes 0.6.
    const auto darker = [&](float by) { return host::Lerp(set.UiBackground, Color{0, 0, 0}, by); };
    const Color page = host::Lerp(set.UiBackground, set.UiBackgroundHighlight, 0.3f);
    return {set.ButtonActive, set.UiBackground, set.UiBackgroundHighlight, page, darker(0.25f),
            darker(0.4f),     darker(0.45f)};
}

host::Color Repainted(host::Color color, const Shades& from, const Shades& to)
{
    // The graphic's own alpha stays out of the search and is put back below, so a half transparent
    // panel stays half transparent. If two shades of the old set are equal, the earlier one in
    // Shade decides.
    const auto shade = std::ranges::find(from, host::Color{color.r, color.g, color.b});
    if (shade == from.end()) return color;
    const host::Color& other = to[size_t(shade - from.begin())];
    return {other.r, other.g, other.b, color.a};
}

/// The pictures of wells and counters contain the normal game's night colour; for other colours, each has a white
/// version.
void RepaintSunkenPart(host::Image& image, std::optional<host::Color> night)
{
    constexpr std::string_view kParts[]{"ui/parts/panel-well", "ui/parts/pill", "ui/parts/chip", "ui/parts/bar-back",
                                        "ui/parts/cell-empty"};
    constexpr std::string_view kTwin = "-white";
    if (!image.sprite) return;
    std::string_view part = image.sprite.name();
    // A white version was put there by an earlier repainting, so it is accepted whatever its tint.
    // A plain picture is accepted only while it is untinted; one with a tint keeps it.
    if (part.ends_with(kTwin))
        part.remove_suffix(kTwin.size());
    else if (image.color != host::kWhite)
        return;
    if (!std::ranges::count(kParts, part)) return;
    // With a night colour, "ui/parts/pill" becomes "ui/parts/pill-white" tinted in that colour;
    // without one, "ui/parts/pill-white" becomes "ui/parts/pill" again, in plain white.
    image.sprite = host::Sprite::Find(std::string(part).append(night ? kTwin : ""));
    image.color = night.value_or(host::kWhite);
}

/// Paints what is drawn in the colours of the normal game, on its object and below, in those of another set.
class RepaintingView : public UiPrismView {
protected:
    // Needs a set that stays where it is in memory: the view keeps its address, and compares
    // addresses to see whether there is anything to do.
    void Paint(const UiColorConfig& colors)
    {
        const GameContext& game = contexts().game;
        const UiColorConfig& normal = game.uiColorConfigs()->Default;
        const UiColorConfig& worn = worn_ ? *worn_ : normal;
        if (&colors == &worn) return;
        // The old shades come from the set worn now, not from the normal one: after a first
        // repainting, the normal colours are no longer there to be found.
        const Shades from = ShadesOf(game, worn), to = ShadesOf(game, colors);
        for (host::Graphic* graphic : object().findAll<host::Graphic>())
            graphic->color = Repainted(graphic->color, from, to);
        // This sets the colour of a sunken part outright, so it comes after the general swap and
        // has the last word.
        for (host::Image* image : object().findAll<host::Image>())
            RepaintSunkenPart(*image, &colors == &normal ? std::nullopt : std::optional(to[kNight]));
        worn_ = &colors;
    }

private:
    const UiColorConfig* worn_ = nullptr; // the set in which it is painted now; nullptr: that of the normal game
};

/// Has the colours of what is played.
class ColorsView final : public RepaintingView {
    void Setup() override
    {
        // Modes that share a set cost nothing here, as Paint returns at once when the set stays
        // the same.
        Watch<IAnyGameModeListener>([this] { Paint(GetCurrentColorConfig(contexts().game)); });
    }
};

/// Has the colours of the event that its entity shows, or those it was drawn in.
class EventColorsUiView final : public RepaintingView {
    void Setup() override
    {
        const GameEntity* event = entity().eventRefOr(nullptr).get();
        if (const UiColorConfig* colors = event ? TryGetEventColorConfig(contexts().game, *event) : nullptr)
            Paint(*colors);
    }
};

/// Gives one colour of what is played to the "Images" that its template names.
template <host::Color UiColorConfig::*kColor>
class SimpleColorView final : public UiPrismView {
    void Describe(host::Fields& fields) override { fields("Images", images_); }
    void Setup() override
    {
        // This replaces the whole colour, alpha included, unlike Repainted. It happens in Setup
        // only, so a later change of mode doesn't reach these images from here.
        for (const std::string& name : images_)
            object().template GetChild<host::Graphic>(name).color = GetCurrentColorConfig(contexts().game).*kColor;
    }
    std::vector<std::string> images_;
};
using SimpleBackgroundColorUiView = SimpleColorView<&UiColorConfig::UiBackground>;
using SimpleButtonColorUiView = SimpleColorView<&UiColorConfig::ButtonActive>;

HOST_BEHAVIOUR(SimpleBackgroundColorUiView);
HOST_BEHAVIOUR(SimpleButtonColorUiView);
HOST_BEHAVIOUR(ColorsView);
HOST_BEHAVIOUR(EventColorsUiView);

} // namespace

// The result points into the game's own configs, which the comparisons by address in ShadesOf and
// Paint rely on.
const UiColorConfig* TryGetEventColorConfig(const GameContext& game, std::string_view eventName)
{
    const UiColorConfigs& all = *game.uiColorConfigs();
    if (eventName == EventNames::Race) return &all.Teal;
    if (eventName == EventNames::Candy) return &all.Candy;
    if (eventName == EventNames::DeepSpace) return &all.DeepSpace;
    if (eventName == EventNames::UnderWater) return &all.DeepSea;
    if (eventName == EventNames::Chess) return &all.Chess;
    return nullptr;
}

const UiColorConfig* TryGetEventColorConfig(const GameContext& game, const GameEntity& event)
{
    return event.hasEventName() ? TryGetEventColorConfig(game, event.eventName()) : nullptr;
}

const UiColorConfig& GetStoryColorConfig(const GameEntity& story)
{
    // A story without a set is an error here, not a reason to fall back: a new story event needs
    // its line in TryGetEventColorConfig.
    if (const UiColorConfig* colors = TryGetEventColorConfig(GameOf(story), story)) return *colors;
    throw host::ArgumentError("No colours mapped for event: " + story.eventName());
}

const UiColorConfig* TryGetCurrentEventColorConfig(const GameContext& game)
{
    const GameEntity* event = TryGetGameModeEventEntity(game);
    return event ? TryGetEventColorConfig(game, *event) : nullptr;
}

const UiColorConfig& GetCurrentColorConfig(const GameContext& game)
{
    const UiColorConfigs& all = *game.uiColorConfigs();
    // The normal game and the race are settled by the mode alone. Other modes depend on the event
    // entity, and fall back to the default set if there is none or its event has no colours.
    if (!game.hasGameMode() || game.gameMode() == GameMode::Normal) return all.Default;
    if (game.gameMode() == GameMode::EventRace) return all.Teal;
    const UiColorConfig* event = TryGetCurrentEventColorConfig(game);
    return event ? *event : all.Default;
}

host::Color InCurrentColors(const GameContext& game, host::Color normal)
{
    // The search is among the normal shades, so pass the colour as the normal game has it, not one
    // that was converted before. In the normal game both lists are equal and the colour comes back
    // as it was.
    return Repainted(normal, ShadesOf(game, game.uiColorConfigs()->Default),
                     ShadesOf(game, GetCurrentColorConfig(game)));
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
    // A value without a case above gets white.
    return host::kWhite;
}
