/*
 * Checks that a broken card configuration is rejected with a message that names the file and the
 * faulty entry. Each case replaces one piece of the valid JSON and reads the resulting complaint.
 */
#include "config/card_collection_config.h"
#include "support/complaint.h"
#include "support/running_game.h"

namespace {

class CollectionData : public RunningGame {
protected:
    std::string Complaint(std::string_view before, std::string_view after)
    {
        return ComplaintOf<CardCollectionConfig>(host::ToJson(*game().cardCollectionConfig()), "CardCollectionConfig",
                                                 before, after);
    }
};

TEST_F(CollectionData, ABrokenConfigurationNamesFileAndField)
{
    // In the last case level 1 becomes level 11, so Common has no entry for level 1.
    const std::pair<std::string, std::string> cases[]{
        {Complaint(R"("Level":1,"Count":0)", R"("Level":1,"Count":1)"), "UpgradeCountPerLevel"},
        {Complaint(R"("Type":"BravePorridge")", R"("Type":"StubbornStick")"), "one entry for StubbornStick"},
        {Complaint(R"("Rarity":"Common","Level":1,)", R"("Rarity":"Common","Level":11,)"), "Common, level 1"}};
    for (const auto& [said, field] : cases) {
        EXPECT_NE(said.find("CardCollectionConfig"), said.npos) << said;
        EXPECT_NE(said.find(field), said.npos) << said;
    }
    // Replacing a text by itself changes nothing, which shows that the unaltered configuration is
    // accepted.
    EXPECT_EQ(Complaint("Level", "Level"), "nothing");
}

} // namespace
