// Race views: its board, whose rows tell how far each player has come.

#include "ages/balancing.h"
#include "app/translate.h"
#include "currency/currencies.h"
#include "events/boards/board_views.h"
#include "events/boards/boards.h"
#include "events/race/race.h"

namespace {

class RaceLeaderboardEntryUiView final : public LeaderboardEntryUiView {
public:
    /// `own`: the player's row, or nullptr. Food, which breaks ties, shows for players who are as far as this one.
    void Setup(Contexts& contexts, const LeaderboardScore& row, const LeaderboardScore* own, int32_t gems,
               bool isEditable)
    {
        Show(contexts, PlayerStatus(row), gems, isEditable);
        // Timeline and age are scored from 0 but shown from 1, so a score of 2 reads as timeline
        // 3.
        timeLine_->SetText(Translate("Timelines", "TimelineX", row.Score(kRaceTimeline) + 1));
        std::string age = Translate("Timelines", "AgeX", row.Score(kRaceAge) + 1);
        // Both layers must match: if the player is at timeline 2, age 1, a row at 2 and 1 shows
        // its food, and one at 2 and 0 does not. The player's own row passes too, as it is
        // compared with itself. Without an own row, no entry shows food.
        if (own && row.Score(kRaceTimeline) == own->Score(kRaceTimeline) && row.Score(kRaceAge) == own->Score(kRaceAge))
            age += host::Format(" {0}{1}/{2}", InlineSprites::Food,
                                FormatMultiplier(Balancing::FoodProduction(row.Score(kRaceFoodProduction)), 2),
                                Translate("General/SecondsAbbr"));
        age_->SetText(age);
    }

private:
    host::Child<host::Text> timeLine_{*this, "TimeLine"};
    host::Child<host::Text> age_{*this, "Age"};
};

class EventRaceLeaderboardUiView final : public EventLeaderboardUiView {
    host::Object* CreateLeaderboardEntries(const GameEntity& board) override
    {
        const ScoreRows& rows = board.leaderboardScores();
        const LeaderboardScore* own = FindOwnRow(rows);
        WarnOfReducedRewards(GetRaceFillFactor(rows.size()));
        host::Object* focus = nullptr;
        for (const auto& row : rows) {
            auto& entry = AddEntry<RaceLeaderboardEntryUiView>("RaceLeaderboardEntryUiView");
            // Gems follow from the stored rank and the number of rows, not from the position in
            // this loop.
            entry.Setup(contexts(), *row, own, GetRaceEventRewardGems(contexts().game, row->Rank, rows.size()),
                        board.isActiveEvent());
            // Compares addresses, so `own` must point into these same rows. If the player has no
            // row, `focus` stays nullptr and the caller gets no entry to focus on.
            if (row.get() == own) focus = &entry.object();
        }
        return focus;
    }
};

HOST_BEHAVIOUR(RaceLeaderboardEntryUiView);
HOST_BEHAVIOUR(EventRaceLeaderboardUiView);

} // namespace
