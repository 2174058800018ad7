// Board views: the list and the row from which those of the race and the league are made.
#pragma once

#include "backend/leaderboards/scores.h"
#include "events/views/event_view.h"
#include "host/widgets/scroll_view.h"

/// Shows the name as plain text, in gold when it was sent with the tag of the season's pass.
void UpdatePlayerNameLeaderboardLabel(const GameContext& game, host::Text& label, std::string_view sentName);

/// A row as it is shown.
struct PlayerStatus {
    explicit PlayerStatus(const LeaderboardScore& row);

    int32_t Rank; ///< from 0
    std::string Name;
    bool IsPlayer;
    bool IsOnline;
};

class LeaderboardEntryUiView : public host::Behaviour {
public:
    void SetRankColor(host::Color color) { rank_->color = color; }

protected:
    /// `isEditable`: a touch on the player's own row allows a new name.
    void Show(Contexts& contexts, const PlayerStatus& status, int32_t gems, bool isEditable);

    host::Child<host::Image> background_{*this, "EntryBackground"};

private:
    host::Child<host::Text> rank_{*this, "Rank"};
    host::Child<host::Text> playerName_{*this, "PlayerName"};
    host::Child<host::Text> reward_{*this, "Reward"};
    host::Child<host::Object> onlineIcon_{*this, "OnlineIcon"};
    host::Child<host::Object> penIcon_{*this, "PenIcon"};
    host::Child<host::Object> ring_{*this, "Ring"};
    host::Child<PrismButton> button_{*this, "Button"};
    Subscriptions subscriptions_;
};

/// The rows of the board that its entity's `EventRef` names. Those of a running event are read again.
class EventLeaderboardUiView : public EventUiView, public host::ILateFrame {
protected:
    void Setup() override;
    /// Fills the list, which is empty; returns the row that the list begins on, if any.
    virtual host::Object* CreateLeaderboardEntries(const GameEntity& board) = 0;

    template <class Entry>
    Entry& AddEntry(std::string_view templateId)
    {
        return *AddRow(templateId).template get<Entry>();
    }
    host::Object& AddRow(std::string_view templateId);
    void WarnOfReducedRewards(float fillFactor) { reducedRewardsWarning_->SetActive(fillFactor < 1); }

    host::Child<host::ScrollView> scroll_{*this, "Scroll"};

private:
    void OnLateFrame() override;

    host::Child<host::Object> loading_{*this, "Loading"};
    host::Child<host::Object> reducedRewardsWarning_{*this, "ReducedRewardsWarning"};
    host::ObjectRef itemToFocus_;
};

/// A board's result, which must be claimed or, without rewards, closed. Its template is made from
/// "events/boards/result".
class BoardResultUiView : public EventUiView {
protected:
    void Setup() override;

private:
    void OnStart() override;
    void Cleanup() override;
    void Claim(GameEntity& result);

    host::Child<PrismButton> claimButton_{*this, "ClaimButton"};
    host::Child<PrismButton> closeButton_{*this, "DismissButton"};
};

/// Confetti, a fanfare, and the puppets below `stage` cheer.
void Celebrate(const GameContext& game, host::Object& stage);
