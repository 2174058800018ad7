/*
 * Turns lines of stats into the sections of a popup. Setup fills the section for all stats first,
 * then lets the subclass add its own through ShowSection, which finds the child and hands it to
 * ShowBoostsSection.
 */
#include "stats/total_boosts.h"

#include <sstream>

void TotalBoostsUiView::Setup()
{
    ShowSection("TotalBoosts", GetTotalMultiplierTextForAllStats(contexts().game, 0));
    ShowSections();
}

void TotalBoostsUiView::ShowSection(std::string_view section, const std::string& lines)
{
    ShowBoostsSection(object().GetChild(section), lines);
}

void ShowBoostsSection(host::Object& section, const std::string& lines)
{
    section.SetActive(!lines.empty());
    std::string text = "<line-height=150%>";
    std::istringstream list(lines);
    for (std::string line; std::getline(list, line);) {
        const size_t number = line.rfind("<color="); // in the typeface of all numbers
        // Each line needs a color tag: without one rfind gives npos, and insert throws.
        text += line.insert(number, "<b><size=120%>") + "</size></b>\n";
    }
    section.GetChild<host::Text>("Lines").SetText(text);
}

StatSources TotalBoostsUiView::Sources(const ecs::Matcher& matcher) const
{
    const std::vector<GameEntity*> members = contexts().game.GetGroup(matcher).entities();
    return {members.begin(), members.end()};
}
