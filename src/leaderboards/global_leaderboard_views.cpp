// Global leaderboard views: its screen with two tabs, and the button for it in the settings.

#include "app/feature_names.h"
#include "app/translate.h"
#include "backend/leaderboards/scores.h"
#include "events/boards/board_views.h"
#include "host/scene/scene.h"
#include "host/scene/template.h"
#include "host/widgets/text.h"
#include "platform/account_popup.h"
#include "platform/sign_in.h"
#include "ui/button.h"
#include "ui/default_colors.h"
#include "ui/scrolling.h"
#include "ui/tabs.h"
#include "ui/unique_views.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

// Used by both row templates, the player's own and that of the others.
class GlobalLeaderboardEntryUiView final : public host::Behaviour {
public:
    void Show(const GameContext& game, const LeaderboardScore& row)
    {
        rank_->SetText(row.Rank);
        UpdatePlayerNameLeaderboardLabel(game, *name_, row.ParticipantName);
        // Scores count from zero, the labels from one: scores 2 and 0 are shown as timeline 3 and
        // age 1.
        timeline_->SetText(Translate("Timelines", "TimelineX", row.Score(0) + 1));
        age_->SetText(Translate("Timelines", "AgeX", row.Score(1) + 1));
    }
    // Plain text, so that markup in a name that a player typed has no effect.
    void SetName(std::string_view name) { name_->SetPlainText(name); }

private:
    host::Child<host::Text> rank_{*this, "Rank"};
    host::Child<host::Text> name_{*this, "PlayerName"};
    host::Child<host::Text> timeline_{*this, "Timeline"};
    host::Child<host::Text> age_{*this, "Age"};
};

// Draws the rows that the board entity holds and asks for new ones through its refresh flag. The
// answer comes back through the listeners: new rows rebuild the list, and the cleared flag hides
// the loading sign.
class GlobalLeaderboardUiView final : public UiPrismView {
    void Setup() override
    {
        GameEntity* board = contexts().game.globalLeaderboardEntity();
        if (!board) return void(entity().isDestroyed(true));
        // Must agree with the initial value of showsTop_, which is false. Otherwise the first
        // touch on the other tab would change nothing.
        tabs_->EnableTab(*aroundTab_->object().get<TabView>());
        topTab_->AddClickListener([this] { SelectTab(true); });
        aroundTab_->AddClickListener([this] { SelectTab(false); });
        board->isRefresh(true);
        Watch<IRefreshListener, IRefreshRemovedListener>(*board, [this, board] { ShowLoading(board->isRefresh()); });
        Watch<IAnyGlobalLeaderboardListener>([this] { ShowRows(); });
        Watch<IAnyPlayerNameListener>([this] {
            // A new name is written into the existing row, without waiting for the backend. There
            // is no own row when the player isn't in the shown list.
            if (ownRow_) ownRow_->SetName(contexts().game.playerName());
        });
    }
    // Focus does nothing while the object is inactive, so the list is scrolled once more at the
    // start.
    void OnStart() override { Focus(); }

    void SelectTab(bool showsTop)
    {
        // The exchange stores the choice and compares it with the old one: touching the top tab
        // while the top is shown asks for nothing. Without a board the choice is still kept for
        // the next rows.
        if (std::exchange(showsTop_, showsTop) == showsTop || !contexts().game.hasGlobalLeaderboard()) return;
        contexts().game.globalLeaderboardEntity()->isRefresh(true);
        // Shows the rows already held for this tab at once; the refreshed ones replace them when
        // they come.
        ShowRows();
    }

    /// Waits a moment first: an answer that comes at once needs no sign.
    void ShowLoading(bool isLoading)
    {
        constexpr float kPatience = 0.15f;
        // Has to come first in both cases. With an answer after 0.1 s the delayed call is still
        // waiting, and would show the sign at 0.15 s with nothing left to hide it.
        veiling_.Kill();
        if (isLoading)
            veiling_ = host::DelayedCall(object(), kPatience, [this] { loading_->SetActive(true); });
        else
            loading_->SetActive(false);
    }

    void ShowRows()
    {
        host::Object& list = scroll_->content();
        for (const auto& row : list.children()) row->SetActive(false); // they would keep their places in this frame
        list.DestroyChildren();
        // The old row is being destroyed with the list, so the pointer must not survive it.
        ownRow_ = nullptr;
        const auto& board = contexts().game.globalLeaderboard();
        for (const auto& row : showsTop_ ? board.TopScores : board.ScoresAroundThePlayer) {
            // The first match wins: a second row with the same id would get the ordinary template,
            // so ownRow_ stays unambiguous.
            const bool isOwn = !ownRow_ && row->ParticipantId == UserId();
            host::Object& made = host::Instantiate(
                *host::FindTemplate(isOwn ? "GlobalLeaderboardOwnEntry" : "GlobalLeaderboardEntry"), &list);
            made.get<GlobalLeaderboardEntryUiView>()->Show(contexts().game, *row);
            if (!isOwn) continue;
            ownRow_ = made.get<GlobalLeaderboardEntryUiView>();
            // Touching the own row opens the change of the player's name.
            made.get<PrismButton>()->AddClickListener(
                [this] { OpenUniqueView(contexts().ui, "PlayerNameChangeUiView"); });
        }
        Focus();
    }

    void Focus()
    {
        if (!object().isActiveInHierarchy()) return;
        // New rows have no places until the layout has run, and the position of the own row is
        // computed from them. Stop ends a scroll still in motion, which would carry the list away
        // from the new position.
        host::scene().Layout();
        scroll_->Stop();
        // Centres on the player just in the list around them. The top list, and a list without the
        // player, use {0, 1}.
        scroll_->SetNormalizedPosition(
            ownRow_ && !showsTop_ ? CalculateFocusedScrollPosition(*scroll_, ownRow_->object()) : host::Vec2{0, 1});
    }

    host::Child<TabsView> tabs_{*this, "."};
    host::Child<PrismButton> topTab_{*this, "GlobalButton"};
    host::Child<PrismButton> aroundTab_{*this, "LocalButton"};
    host::Child<host::ScrollView> scroll_{*this, "List"};
    host::Child<host::Object> loading_{*this, "Waiting"};
    GlobalLeaderboardEntryUiView* ownRow_ = nullptr;
    Motion veiling_;
    bool showsTop_ = false;
};

/// Opens the account when nobody is signed in. Grey while a signed-in player's board hasn't come.
class OpenGlobalLeaderboardButton final : public UiPrismView {
    void Setup() override
    {
        object().SetActive(IsFeatureUnlocked(contexts().game, Features::GlobalLeaderboard));
        // A signed-in player without a board gets no reaction here, which matches the grey button.
        button_->AddClickListener([this] {
            if (!HasUser())
                OpenLoginPopup(contexts().ui);
            else if (contexts().game.hasGlobalLeaderboard())
                OpenUniqueView(contexts().ui, "GlobalLeaderboardUiView");
        });
        // The colour is captured before the listener can change it, so the button gets its
        // original colour back after having been grey.
        Watch<IAnyGlobalLeaderboardListener, IAnyLoggedInListener, IAnyLoggedInRemovedListener>(
            [this, color = face_->color] {
                button_->SetInteractable(!HasUser() || contexts().game.hasGlobalLeaderboard());
                face_->color = button_->isInteractable() ? color : DefaultColors::DarkGrey;
            });
    }

    host::Child<PrismButton> button_{*this, "Button"};
    host::Child<host::Graphic> face_{*this, "Button/Face"};
};

HOST_BEHAVIOUR(GlobalLeaderboardEntryUiView);
HOST_BEHAVIOUR(GlobalLeaderboardUiView);
HOST_BEHAVIOUR(OpenGlobalLeaderboardButton);

} // namespace
