// SkillTotalMultiplierInfoUiView: all that the player has gained, and what his ascended skills add to it.

#include "app/feature_names.h"
#include "collections/gacha/total_boosts.h"
#include "progression/unlocks/unlocks.h"

namespace {

class SkillTotalMultiplierInfoUiView final : public TotalBoostsUiView {
    void ShowSections() override
    {
        const GameContext& game = contexts().game;
        const auto collections =
            std::ranges::count_if(std::array{Features::Cards, Features::Runes, Features::Companions, Features::Skills},
                                  [&](const char* feature) { return IsFeatureUnlocked(game, feature); });
        const StatSources skills = sources(GameMatcher::ActiveSkillProxy());
        // The share of the only collection would repeat the total.
        ShowSection("FeatureBoosts", collections > 1 ? GetTotalMultipliersString(game, skills, false) : "");
    }
};

HOST_BEHAVIOUR(SkillTotalMultiplierInfoUiView);

} // namespace
