// Home army: the units that the player can send into battle wait in front of the stronghold.

#include "ages/ages.h"
#include "config/age_config.h"
#include "config/unit_config.h"
#include "host/world/puppet.h"
#include "host/world/rig.h"
#include "savegame/records/ages.h"
#include "ui/view.h"

namespace {

// Shows one to three puppets for the units of the current age and gathers them anew when that age
// changes. The age's config supplies the looks, its savegame the units bought.
class HomeArmyUiView final : public UiPrismView {
    void Setup() override
    {
        Watch<IAnyCurrentAgeListener>([this] { Gather(); });
    }

    void Gather()
    {
        const GameContext& game = contexts().game;
        const auto& units = GetCurrentPlayerAgeConfig(game).Units;
        const std::vector<int32_t>& bought = GetCurrentAgeSavegame(game).UpgradeSavegame.UnlockedUnits;
        for (size_t i = 0; i < army_.size(); ++i) {
            // The first unit is there even if the savegame doesn't list it: with {2} bought,
            // puppets 0 and 2 stand and 1 is hidden.
            const bool isThere = i == 0 || std::ranges::find(bought, int32_t(i)) != bought.end();
            army_[i]->object().SetActive(isThere);
            if (isThere) army_[i]->SetUnit(host::NameInRig(units[i]->UnitPrefab), host::Side::Player);
        }
    }

    std::array<host::Child<host::Puppet>, 3> army_{{{*this, "Army/0"}, {*this, "Army/1"}, {*this, "Army/2"}}};
};

HOST_BEHAVIOUR(HomeArmyUiView);

} // namespace
