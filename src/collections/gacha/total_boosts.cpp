/*
 * Fills the window's text sections from the stat totals, hiding a section whose text is empty and
 * showing a placeholder where there are no totals.
 */
#include "collections/gacha/total_boosts.h"

void TotalBoostsUiView::Setup()
{
    const std::string totals = GetTotalMultiplierTextForAllStats(contexts().game, 0);
    ShowSection("TotalBoosts", totals.empty() ? Translate("Items", "NothingEquipped") : totals);
    ShowSections();
}

void TotalBoostsUiView::ShowSection(std::string_view section, const std::string& lines)
{
    ShowBoostsSection(*object().findChild(section), lines);
}

void ShowBoostsSection(host::Object& section, const std::string& lines)
{
    // ShowSection ends here too, so Setup's placeholder keeps its section visible.
    section.SetActive(!lines.empty());
    section.findChild("Lines")->get<host::Text>()->SetText("<line-height=150%>" + lines);
}

StatSources TotalBoostsUiView::sources(const ecs::Matcher& matcher) const
{
    const std::vector<GameEntity*> members = contexts().game.GetGroup(matcher).entities();
    return {members.begin(), members.end()};
}
