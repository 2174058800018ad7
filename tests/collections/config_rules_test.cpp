#include "collections/cards/card_collection_config.h"
#include "support/running_game.h"

namespace {

class CollectionData : public RunningGame {
protected:
    /// What loading says when the first `before` in the cards' asset has become `after`.
    std::string complaint(std::string_view before, std::string_view after)
    {
        std::string text = host::toJson(*game().cardCollectionConfig());
        text.replace(text.find(before), before.size(), after);
        try {
            CardCollectionConfig config;
            host::FromJson(text, config, "CardCollectionConfig");
        } catch (const host::DataError& error) {
            return error.what();
        }
        return "nothing";
    }
};

TEST_F(CollectionData, ABrokenRuleStopsTheStartWithFileAndField)
{
    const std::pair<std::string, std::string> cases[]{
        {complaint(R"("Level":1,"Count":0)", R"("Level":1,"Count":1)"), "UpgradeCountPerLevel"},
        {complaint(R"("Type":"BravePorridge")", R"("Type":"StubbornStick")"), "one entry for StubbornStick"},
        {complaint(R"("Rarity":"Common","Level":1,)", R"("Rarity":"Common","Level":11,)"), "Common, level 1"}};
    for (const auto& [said, field] : cases) {
        EXPECT_NE(said.find("CardCollectionConfig"), said.npos) << said;
        EXPECT_NE(said.find(field), said.npos) << said;
    }
    EXPECT_EQ(complaint("Level", "Level"), "nothing");
}

} // namespace
