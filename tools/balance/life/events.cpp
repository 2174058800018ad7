// The events of a free player: the league each day, a short race on its first day, and the story until its badge.

#include "free_player.h"

#include "account/operations.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "calendar/events.h"
#include "events/entering.h"
#include "events/leagues/leagues.h"
#include "host/clock.h"
#include "platform/sign_in.h"
#include "unlocks/unlocks.h"

void FreePlayer::VisitLeague()
{
    if (!IsFeatureUnlocked(game(), Features::VanguardLeagues)) return;
    if (!HasUser()) {
        SignInWithProvider(contexts(), AuthProvider::Library);
        Pause();
        DismissPopups();
        Run(2);
    }
    OpenMostRelevantEventPopup(contexts());
    Run(2);
    DismissPopups();
}

void FreePlayer::PlayRace()
{
    constexpr int kTuesday = 2;
    constexpr double kMinutes = 8;
    GameEntity* race = TryGetActiveEventEntity(game(), EventNames::Race);
    if (!race || !IsFeatureUnlocked(game(), Features::Race) || !HasUser() ||
        host::clock().utcNow().dayOfWeek() != kTuesday)
        return;
    Enter(*race);
    for (const double end = minutesPlayed() + kMinutes; minutesPlayed() < end;) Advance();
    Leave();
}

/// Ends before the day does, or the campaign would stand still for days. It continues with Hard on the next day, but
/// not with Extreme, which needs ascended skills.
void FreePlayer::PlayStory()
{
    constexpr double kMinutes = 15;
    GameEntity* story = TryGetStoryEventEntity(game());
    if (!story || story->isComplete() || !IsFeatureUnlocked(game(), Features::Event) || !hasTime()) return;
    Enter(*story);
    SpinWheel();
    for (const double end = minutesPlayed() + kMinutes; !story->isComplete() && minutesPlayed() < end && hasTime();)
        Advance();
    if (story->isPrestigePossible() && story->prestige() == Prestige::Normal) {
        GoHome();
        story->isTryPrestige(true);
        Run(3);
    }
    Leave();
}

void FreePlayer::Enter(GameEntity& event)
{
    GoHome();
    EnterEvent(contexts(), event);
    Run(2);
    if (TryGetGameModeEventEntity(game()) != &event) throw std::runtime_error("no way leads into " + event.eventName());
    earnings_.clear();
}

void FreePlayer::Leave()
{
    GoHome();
    ExitEvent(contexts(), TryGetGameModeEventEntity(game()));
    Run(2);
    GoHome();
    earnings_.clear();
}
