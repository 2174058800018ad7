/*
 * Counts a skull total up on screen, from the amount that the savegame holds as shown to the
 * amount owned. Update takes both amounts, records the new one before the animation starts, and
 * chains the counts as tweens. Their completion calls Update again, which picks up skulls gained
 * meanwhile or settles on the exact total.
 */
#include "season/views/skull_counter.h"

#include "currency/currencies.h"
#include "savegame/records/season.h"
#include "season/season.h"

void SkullCounter::Update(const host::Object& owner, GameEntity& season)
{
    const EventSlayerSeasonSavegame* record = TryGetSlayerSeasonSavegame(season);
    if (std::exchange(season_, season) != season) counting_ = host::Tween(); // the last season's skulls land no more
    if (!record || counting_.isPlaying()) return;
    const GameContext& game = GameOf(season);
    const double skulls = GetCurrencyAmountOwned(game, CurrencyType::Skulls);
    const TierProgress shown = GetSlayerSeasonTierValues(game, record->DisplayedSkullAmount);
    const TierProgress actual = GetSlayerSeasonTierValues(game, skulls);
    const double gain = skulls - record->DisplayedSkullAmount;
    UpdateDisplayedSkullAmount(season);
    if (gain <= 0 || shown.isLast) return display_.show(actual);

    // As long as all skulls need to land one after the other.
    const float spread = 0.02f * float(std::min(std::floor(gain), 20.0));
    // A gain of 5 gives a spread of 0.1 and 0.3 seconds of counting; from 20 on they stay at 0.4
    // and 0.9.
    const float seconds = 2 * spread + 0.1f;
    display_.show(shown);
    host::Sequence counting(owner);
    counting.Wait(spread + display_.flightSeconds);
    if (actual.tier == shown.tier) {
        counting.Append(Count(owner, shown, actual.current, seconds));
    } else {
        // Fills the old tier, then starts the reached one from zero. Going from tier 2 to 5 skips
        // 3 and 4.
        counting.Append(Count(owner, shown, shown.required, seconds)).Call(display_.onTierFull).Wait(kTierSeconds);
        if (!actual.isLast) counting.Append(Count(owner, {actual.tier, 0, actual.required}, actual.current, seconds));
    }
    counting_ = counting.OnComplete([this, &owner] {
        // Cleared first, or Update could still take this count as playing and return.
        counting_ = host::Tween();
        if (season_) Update(owner, *season_.get());
    });
}

host::Tween SkullCounter::Count(const host::Object& owner, TierProgress from, double to, float seconds) const
{
    return host::Change(owner, float(from.current), float(to), seconds, [this, from](float current) {
        display_.show({from.tier, current, from.required});
    });
}

std::string FormatTierProgress(const TierProgress& progress)
{
    return FormatNumber(std::min(progress.current, progress.required)) + "/" + FormatNumber(progress.required);
}
