// Total boosts: the popup gacha/total_boosts shows all that the player's side has gained, and below that the share of
// one collection.
#pragma once

#include "app/translate.h"
#include "host/widgets/text.h"
#include "stats/stat_texts.h"
#include "ui/view.h"

class TotalBoostsUiView : public UiPrismView {
protected:
    void Setup() final;
    /// Calls ShowSection for each section of the template.
    virtual void ShowSections() = 0;

    void ShowSection(std::string_view section, const std::string& lines);
    StatSources Sources(const ecs::Matcher& matcher) const;
};

/// Fills a gacha/boosts_section: a heading over lines of stats. Without lines it is hidden.
void ShowBoostsSection(host::Object& section, const std::string& lines);
