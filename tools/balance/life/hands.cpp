// The hands of a free player: buttons, popups and videos.

#include "free_player.h"

#include "ads/ad_service.h"
#include "battle/earnings/earnings.h"
#include "gacha/reveal.h"
#include "home/navigation.h"
#include "host/clock.h"
#include "ui/button.h"

namespace {

/// The popup in front. Inactive ones, which wait for their turn, count as behind the others.
UiEntity* FindPopup(UiContext& ui)
{
    // Pairs compare by their first part, so an active view beats any inactive one, and the later
    // creation decides only between equals: (true, 3) is in front of (false, 9).
    const auto place = [](const UiEntity& view) {
        return std::pair(view.gameObjectLink()->isActive(), view.creationIndex());
    };
    UiEntity* front = nullptr;
    for (UiEntity& view : ui.GetGroup(ecs::AllOf(UiMatcher::Open(), UiMatcher::PrefabId()))) {
        if (IsScreen(view) || view.isDestroyed()) continue;
        if (!front || place(view) > place(*front)) front = &view;
    }
    return front;
}

} // namespace

bool FreePlayer::Press(const UiEntity& view, std::string_view name)
{
    host::Object* object = view.gameObjectLink()->FindChild(name);
    PrismButton* button = object && object->isActiveInHierarchy() ? object->get<PrismButton>() : nullptr;
    if (!button || !button->isInteractable()) return false;
    button->FakeClick();
    return true;
}

void FreePlayer::DismissPopups()
{
    // A popup that waits for an animation also uses up taps, so 200 turns must be enough for the
    // longest one.
    constexpr int kMostTaps = 200;
    for (int taps = 0; FindPopup(ui()); ++taps) {
        if (taps == kMostTaps) throw std::runtime_error(FindPopup(ui())->prefabId() + " doesn't go");
        Run(0.5f);
        SitThroughVideo();
        // Searched again, since the popup may have closed by itself during the run or the video.
        if (UiEntity* popup = FindPopup(ui())) Dismiss(*popup);
        Pause();
    }
}

void FreePlayer::Dismiss(UiEntity& popup)
{
    if (popup.prefabId() == "TimeLineAnimationUiView" || !popup.gameObjectLink()->isActive()) return; // wait for it
    if (popup.prefabId() == kSummonAnimation) return void(Press(popup, "ClickButton"));
    if (popup.prefabId() == "TimeLineSkipUiView" && Press(popup, "SkipButton")) return;
    // Claiming is tried first, so a gift isn't lost by dismissing its popup. A popup without a
    // usable button is closed directly below.
    for (const char* button : {"ClaimButton", "DismissButton", "ContinueButton"})
        if (Press(popup, button)) return;
    popup.isOpen(false);
}

void FreePlayer::GoHome()
{
    DismissPopups();
    if (IsMainScreenTypeOpen(ui(), MainScreenType::Home)) return;
    OpenMainScreen(ui(), MainScreenType::Home);
    Pause();
    // Catches popups that appear with the home screen.
    DismissPopups();
}

bool FreePlayer::WatchVideo(GameEntity& placement)
{
    if (!RunUntil(5, [&] { return IsAdReady(game(), placement.adPlacement()); })) return false;
    placement.isTryGetReward(true);
    Pause();
    SitThroughVideo();
    return true;
}

void FreePlayer::SitThroughVideo()
{
    // The game's time stands still meanwhile.
    if (!RunUntil(60, [] { return host::clock().timeScale() > 0; })) throw std::runtime_error("a video doesn't end");
    Step();
    Step();
}

void FreePlayer::OnBattleBegun()
{
    // The first battle gives 1 % 2, so false; the second gives true, the third false again.
    doublesEarnings_ = ++battles_ % 2 == 0;
    Pause();
    if (const UiEntity* companion = GetUniqueView(ui(), "CompanionSpawnUiView")) Press(*companion, "ActivateButton");
}

void FreePlayer::LeaveBattlefield()
{
    SitThroughVideo();
    if (!FindPopup(ui())) return;
    Run(1);
    // The exchange clears the wish before the video is tried, so it is tried once per battle. If
    // no video is ready, the reward is taken in the ordinary way below.
    if (GetUniqueView(ui(), "BattleRewardUiView") && std::exchange(doublesEarnings_, false) &&
        WatchVideo(*FindBattleCache(game(), CurrencyType::Coins)))
        return Run(2);
    Player::LeaveBattlefield();
    Pause();
}
