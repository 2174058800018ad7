/*
 * Shows the boards and their results. Opening the list of a running event sets `Refresh`; when
 * scores arrive, new rows replace the old ones, and the row chosen by the derived view is scrolled
 * into sight once it has a place. A row is filled from a `PlayerStatus`, and only the player's own
 * can lead to the name change. A result panel holds back the stat toasts while it exists, and both
 * of its buttons claim and close.
 */
#include "events/boards/board_views.h"

#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "currency/currencies.h"
#include "currency/flying_coins.h"
#include "events/boards/boards.h"
#include "host/scene/scene.h"
#include "host/scene/template.h"
#include "host/world/puppet.h"
#include "platform/sign_in.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "stats/stat_toasts.h"
#include "ui/colors.h"
#include "ui/confetti.h"
#include "ui/default_colors.h"
#include "ui/scrolling.h"
#include "ui/unique_views.h"

// Rows count ranks from 1, so one is taken off here and added again for display. A player whose
// row was updated 29 minutes ago is online, one at 30 minutes is not.
PlayerStatus::PlayerStatus(const LeaderboardScore& row)
    : Rank(row.Rank - 1),
      Name(row.ParticipantName),
      IsPlayer(row.ParticipantId == UserId()),
      IsOnline(row.LastUpdated.utc() > DateTimeProvider::UtcNow() - host::TimeSpan::Minutes(30))
{}

void UpdatePlayerNameLeaderboardLabel(const GameContext& game, host::Text& label, std::string_view sentName)
{
    std::string name(sentName);
    // Searches from the start after each removal, so a tag that forms when the text around a
    // removed one closes up goes as well.
    for (size_t at; (at = name.find(kGoldNameTag)) != std::string::npos;) name.erase(at, kGoldNameTag.size());
    label.SetPlainText(name);
    // A changed name means that a tag was in it. In other cases the label keeps the colour it has.
    if (name != sentName && game.GetEntityWithFeature(Features::SlayerSeason)) label.color = DefaultColors::Gold;
}

void LeaderboardEntryUiView::Show(Contexts& contexts, const PlayerStatus& status, int32_t gems, bool isEditable)
{
    const GameContext& game = contexts.game;
    rank_->SetText(status.Rank + 1);
    onlineIcon_->SetActive(status.IsOnline);
    reward_->SetText(gems > 0 ? FormatValue(game, gems, CurrencyType::Gems) : "");

    UpdatePlayerNameLeaderboardLabel(game, *playerName_, status.Name);

    const UiColorConfig& colors = game.uiColorConfigs()->Teal;
    background_->color = status.IsPlayer ? colors.UiBackgroundHighlight : colors.UiBackground;
    ring_->SetActive(status.IsPlayer);
    penIcon_->SetActive(status.IsPlayer && isEditable);
    button_->object().SetActive(status.IsPlayer && isEditable);
    // Only the player's own row listens for a new name. That name comes from the game, not from
    // the board, so it shows before the scores are read again.
    if (!status.IsPlayer) return;
    subscriptions_.Listen<IAnyPlayerNameListener>(contexts,
                                                  [this, &game] { playerName_->SetPlainText(game.playerName()); });
    button_->AddClickListener([&ui = contexts.ui] { OpenUniqueView(ui, "PlayerNameChangeUiView"); });
}

void EventLeaderboardUiView::Setup()
{
    GameEntity& board = *event();
    if (board.isActiveEvent()) board.isRefresh(true);
    Watch<IRefreshListener, IRefreshRemovedListener>(board, [this, &board] { loading_->SetActive(board.isRefresh()); });
    Watch<ILeaderboardScoresListener>(board, [this, &board] {
        // `LoadBoardScores` takes the scores away before it asks for new ones; until those arrive,
        // the old rows stay.
        if (!board.hasLeaderboardScores()) return;
        for (const auto& row : scroll_->content().children()) row->SetActive(false); // destroyed after this picture
        scroll_->content().DestroyChildren();
        host::Object* own = CreateLeaderboardEntries(board);
        itemToFocus_ = own ? host::ObjectRef(*own) : host::ObjectRef();
    });
}

host::Object& EventLeaderboardUiView::AddRow(std::string_view templateId)
{
    return host::Instantiate(*host::FindTemplate(templateId), &scroll_->content());
}

/// The rows have their places only once the panel shows.
void EventLeaderboardUiView::OnLateFrame()
{
    if (!itemToFocus_ || !itemToFocus_->isActiveInHierarchy()) return;
    host::scene().Layout();
    scroll_->SetNormalizedPosition(CalculateFocusedScrollPosition(*scroll_, *itemToFocus_.get()));
    // Emptied after use, so each new set of rows is scrolled once and the player can then scroll
    // freely.
    itemToFocus_ = {};
}

void BoardResultUiView::Setup()
{
    const GameEntity& result = *event();
    claimButton_->object().SetActive(result.hasRewards());
    closeButton_->object().SetActive(!result.hasRewards());
    for (PrismButton* button : {claimButton_.get(), closeButton_.get()})
        button->AddClickListener([this] {
            // Looked up again at the click, as the entity may be gone since `Setup`; the panel
            // closes in any case.
            if (GameEntity* claimed = event()) Claim(*claimed);
            entity().isOpen(false);
        });
    LetToastsPlay(contexts().ui, false);
}

void BoardResultUiView::Cleanup() { LetToastsPlayAgain(contexts().ui); }

/// Only now the panel is in sight: it may have waited for its turn.
void BoardResultUiView::OnStart()
{
    const GameEntity* result = event();
    if (result && result->hasRewards() && result->isTryClaim()) Celebrate(contexts().game, object());
}

void BoardResultUiView::Claim(GameEntity& result)
{
    if (result.hasRewards())
        for (const GameEntityRef& reward : result.rewards()) BurstFrom(*reward.get(), claimButton_->object());
    // Set without rewards too, so the closing button also marks the result as claimed.
    result.isClaim(true);
}

HOST_BEHAVIOUR(BoardResultUiView);

void Celebrate(const GameContext& game, host::Object& stage)
{
    for (host::Puppet* puppet : stage.findAll<host::Puppet>()) puppet->Rest("cheer");
    // `stage` needs a `Confetti` below it, while puppets may be absent.
    stage.find<Confetti>()->Burst();
    AudioHelper::PlaySfx(game.audioConfig()->SfxConfig.WinBattle);
}
