// League table: its rows, its zones, and what stands below it.

#include "app/date_time_provider.h"
#include "app/strings.h"
#include "app/time_text.h"
#include "app/translate.h"
#include "calendar/events.h"
#include "config/event_configs.h"
#include "currency/currencies.h"
#include "events/boards/board_views.h"
#include "events/boards/boards.h"
#include "events/leagues/league_rewards.h"
#include "ui/default_colors.h"
#include "ui/unique_views.h"

namespace {

/// Nothing where the column isn't shown.
struct RowGems {
    std::optional<int32_t> daily, final;
};

class VanguardLeaguesLeaderboardEntryUiView final : public LeaderboardEntryUiView {
public:
    void Setup(Contexts& contexts, const LeaderboardScore& row, const RowGems& gems, bool isEditable)
    {
        constexpr float kMedalShine = 1.2f;
        const PlayerStatus status(row);
        Show(contexts, status, gems.final.value_or(0), isEditable);
        trophies_->SetText(FormatValue(contexts.game, row.Score(0), CurrencyType::Trophy));
        // The headers follow the same two flags as these cells, so a missing value hides the cell
        // along with its column.
        finalReward_->SetActive(gems.final.has_value());
        dailyReward_->object().SetActive(gems.daily.has_value());
        // An empty optional compares as less than any number, so it is never dereferenced. A
        // reward of 0 keeps its cell but shows no text, unlike a missing one, whose cell is
        // hidden.
        dailyReward_->SetText(gems.daily > 0 ? FormatValue(contexts.game, *gems.daily, CurrencyType::Gems) : "");

        badgeImage_->object().SetActive(HasMedal(row.Rank));
        if (!HasMedal(row.Rank)) return;
        const host::Color color = rankColors_[size_t(status.Rank)];
        // Brightens by a fifth and stops at full: 0.5 becomes 0.6, while 0.9 would be 1.08 and
        // becomes 1.
        const auto shine = [](float channel) { return std::min(1.f, channel * kMedalShine); };
        badgeImage_->color = {shine(color.r), shine(color.g), shine(color.b)};
        // The player's own row keeps the background it was given, so that it still stands out
        // among the medals.
        if (!status.IsPlayer) background_->color = color;
    }
    // Ranks count from 1: with three colours, ranks 1 to 3 have a medal, while 0 and 4 have none.
    bool HasMedal(int32_t rank) const { return rank >= 1 && rank <= std::ssize(rankColors_); }

private:
    void Describe(host::Fields& fields) override { fields("RankColors", rankColors_); }

    host::Child<host::Text> trophies_{*this, "Trophies"};
    host::Child<host::Text> dailyReward_{*this, "DailyReward"};
    host::Child<host::Object> finalReward_{*this, "Reward"};
    host::Child<host::Image> badgeImage_{*this, "BadgeImage"};
    std::vector<host::Color> rankColors_;
};

class EventVanguardLeaguesLeaderboardUiView final : public EventLeaderboardUiView {
    void Setup() override
    {
        // A day's result has the daily column alone; the live table has both until its last day.
        const GameEntity& board = *event();
        const bool isDay = entity().hasGameEntityRef();
        // With 25 hours left the daily column still shows; with exactly 24 it is gone, as the
        // comparison is strict.
        showsDaily_ = isDay || (board.isActiveEvent() &&
                                (board.endTimeRef().EndTimeUtc - DateTimeProvider::UtcNow()).totalDays() > 1);
        showsFinal_ = !isDay;
        dailyHeader_->SetActive(showsDaily_);
        finalHeader_->SetActive(showsFinal_);
        // Both flags are set before the base class is set up, because CreateLeaderboardEntries
        // reads them when it builds the rows.
        EventLeaderboardUiView::Setup();
        if (infoButton_)
            infoButton_->AddClickListener([this] { OpenUniqueView(contexts().ui, "VanguardLeaguesInfoUiView"); });
        // An ended board doesn't change with the connection, so it never switches to the offline
        // area.
        if (board.isActiveEvent()) Watch<IAnyPlayerOnlineListener>([this] { ShowConnection(); });
    }
    void ShowConnection()
    {
        const GameContext& game = contexts().game;
        // An unknown connection counts as online, so the offline area doesn't appear before
        // anything is known.
        const bool isOnline = game.playerOnlineOr(true);
        // The offline area still shows the previous state, so this catches the return of the
        // connection and asks for new rows. It must come before the areas are switched, or the
        // return couldn't be noticed.
        if (isOnline && offlineArea_->isActive() && event()) event()->isRefresh(true);
        scroll_->object().SetActive(isOnline);
        offlineArea_->SetActive(!isOnline);
        offlineName_->SetPlainText(game.playerName());
        // Taken from the currency rather than from the board, so it includes trophies earned
        // without a connection.
        offlineTrophies_->SetText(
            FormatValue(game, GetCurrencyAmountOwned(game, CurrencyType::Trophy), CurrencyType::Trophy));
    }

    host::Object* CreateLeaderboardEntries(const GameEntity& board) override
    {
        const GameContext& game = contexts().game;
        const ScoreRows& rows = board.leaderboardScores();
        const LeagueType league = board.leagueType();
        const LeagueConfig& zones = GetLeagueConfig(game, league);
        const LeaderboardScore* own = FindOwnRow(rows);
        WarnOfReducedRewards(GetLeagueFillFactor(rows.size()));

        const auto rises = [&](int32_t rank) { return GetLeagueChangeValue(zones, rank) > 0; };
        const auto falls = [&](int32_t rank) { return GetLeagueChangeValue(zones, rank) < 0; };
        host::Object* focus = nullptr;
        // The zone lines are rows like any other, added in display order, which relies on the rows
        // being sorted by rank. If ranks 1 to 10 rise and 41 to 50 fall on a board of 50, the
        // promotion line follows the row at index 9 and the demotion line precedes the one at
        // index 40.
        for (size_t i = 0; i < rows.size(); ++i) {
            const LeaderboardScore& row = *rows[i];
            const auto gems = [&](bool shows, LeagueReward kind) -> std::optional<int32_t> {
                if (!shows) return std::nullopt;
                // The number of rows goes in too, because a board that isn't full pays less.
                return GetVanguardLeaguesEventRewardGems(game, league, kind, row.Rank, rows.size());
            };
            // Drawn once, ahead of the first falling row. With i > 0 there is no line at the very
            // top, and rows[i - 1] stays in range.
            if (falls(row.Rank) && i > 0 && !falls(rows[i - 1]->Rank)) AddRow("DemotionZone");
            auto& entry = AddEntry<VanguardLeaguesLeaderboardEntryUiView>("VanguardLeaguesLeaderboardEntryUiView");
            entry.Setup(contexts(), row,
                        {gems(showsDaily_, LeagueReward::Daily), gems(showsFinal_, LeagueReward::Final)},
                        board.isActiveEvent());
            // A rising row with a medal keeps the medal's colour instead of turning green.
            if (rises(row.Rank) && !entry.HasMedal(row.Rank)) entry.SetRankColor(DefaultColors::Green);
            if (falls(row.Rank)) entry.SetRankColor(DefaultColors::Red);
            // Tests for the end of the board first, which keeps rows[i + 1] in range and still
            // closes the zone when the last row rises.
            if (rises(row.Rank) && (i + 1 == rows.size() || !rises(rows[i + 1]->Rank))) AddRow("PromotionZone");
            // Compares addresses, as FindOwnRow was given the same rows. Without an own row the
            // focus stays null.
            if (&row == own) focus = &entry.object();
        }
        return focus;
    }

    host::Child<host::Object> dailyHeader_{*this, "DailyRewardHeader"};
    host::Child<host::Object> finalHeader_{*this, "FinalRewardHeader"};
    host::Child<host::Object> offlineArea_{*this, "OfflineLeaderboardArea"};
    host::Child<host::Text> offlineName_{*this, "OfflineName"};
    host::Child<host::Text> offlineTrophies_{*this, "OfflineTrophies"};
    host::Child<PrismButton> infoButton_{*this, "InfoButton", host::kOptional};
    bool showsDaily_ = false;
    bool showsFinal_ = false;
};

/// Follows the league's own countdown. The last two days have none: the final result is near.
class DailyLeaderboardRewardsTimerUiView final : public EventUiView {
    void Setup() override
    {
        if (GameEntity* timer = GetEventTimer(*event())) Watch<IRemainingSecondsListener>(*timer, [this] { Show(); });
    }
    void Show()
    {
        const GameEntity* league = event();
        // The timer can tick on after the view has lost its event.
        if (!league) return;
        const host::DateTime now = DateTimeProvider::UtcNow(), start = league->startTimeRef().StartTimeUtc;
        // Days are counted from the start of the league, not from midnight. If it began on Monday
        // at 00:00 and it is Wednesday 15:00, two whole days have passed, so the next reward comes
        // on Thursday at 00:00, in 9 hours.
        const host::DateTime next = start + host::TimeSpan::Days((now - start).days() + 1);
        // The label needs at least a full day between the next daily reward and the end. When the
        // next reward would fall on the end itself, the difference is 0 and the label is hidden.
        label_->object().SetActive((league->endTimeRef().EndTimeUtc - next).totalDays() >= 1);
        label_->SetText(Translate("Events", "DailyRewardIn", Colorize(Format(next - now, 2), kPanelTimeColor)));
    }
    host::Child<host::Text> label_{*this, "DailyTimer"};
};

/// For a player who writes to the support. A board that is joined meanwhile shows with its rows.
class DivisionIdUiView final : public EventUiView {
    void Setup() override
    {
        GameEntity& board = *event();
        Watch<ILeaderboardScoresListener>(board, [this, &board] {
            constexpr size_t kShown = 10;
            const std::string id = board.hasDivisionId() ? board.divisionId() : "";
            label_->object().SetActive(!id.empty());
            // Shows the last ten characters: an id of 36 is cut at 26. The min keeps the unsigned
            // subtraction from wrapping, so an id of 6 is cut at 0 and shown whole.
            label_->SetPlainText(
                Translate("Events", "DivisionName", id.substr(id.size() - std::min(id.size(), kShown))));
        });
    }
    host::Child<host::Text> label_{*this, "DivisionId"};
};

HOST_BEHAVIOUR(VanguardLeaguesLeaderboardEntryUiView);
HOST_BEHAVIOUR(EventVanguardLeaguesLeaderboardUiView);
HOST_BEHAVIOUR(DailyLeaderboardRewardsTimerUiView);
HOST_BEHAVIOUR(DivisionIdUiView);

} // namespace
