/*
 * Pays out converted copies and queues the results of summons for their reveal. The queue is the
 * group of entities with SummonAnimationData: PlaySummonAnimation adds one, and OpenNextReveal
 * opens one that waits unless a reveal is open or a battle runs. When a reveal is destroyed,
 * SummonAnimationCloseSystem shows its gems and asks for the next. The gems are thus booked in two
 * steps, first owned but unseen, then displayed, and both have to use the same sum.
 */
#include "gacha/reveal.h"

#include "currency/currencies.h"
#include "gacha/gacha.h"
#include "host/scene/object.h"
#include "savegame/records/savegame.h"
#include "stats/stat_toasts.h"
#include "ui/destroy.h"
#include "ui/prefabs.h"
#include "ui/unique_views.h"

void OpenNextReveal(Contexts& contexts)
{
    UiContext& ui = contexts.ui;
    for (UiEntity& reveal : ui.GetGroup(UiMatcher::SummonAnimationData())) {
        // Three states are told apart here: an open reveal blocks the others, one with a prefab
        // that isn't open has had its turn, and one without a prefab still waits.
        if (reveal.isDestroyed()) continue;
        if (reveal.isOpen()) return;
        if (reveal.hasPrefabId()) continue; // closed in this frame
        LetToastsPlay(ui, false);           // they would show the results too early
        const GameEntity* battle = contexts.game.battleSessionEntity();
        if (battle && !battle->isDestroyed()) return;
        TryDestroyUniqueView(ui, kSummonAnimation);
        ClearToasts(ui);
        if (reveal.gachaType() == GachaType::Cards && !reveal.summonAnimationData().empty())
            ++contexts.game.gameSavegame()->CardCollectionSavegame.CountSummonedCardsAnimationAppeared;
        reveal.isUniqueView(true);
        // Over all screens and popups, also those that open meanwhile; under the toasts.
        AddPrefab(reveal, kSummonAnimation, ui.overlayAreaParent().get()).SetSiblingIndex(0);
        reveal.isOpen(true);
        return;
    }
}

namespace {

/// The loss of the copies is saved already, so the gems don't wait for the reward systems.
double PayConversions(GameContext& game, const SummonResults& results)
{
    double gems = 0;
    for (const SummonAnimationData& result : results) gems += result.ConversionAmount;
    if (gems > 0) AddAmountUnseen(game, CurrencyType::Gems, gems, CurrencySources::GemSources::RewardConversion);
    return gems;
}

void ShowConversions(GameContext& game, double gems)
{
    if (gems > 0) AddAmountDisplayed(game, CurrencyType::Gems, gems).isParticlesSpawn(true);
}

} // namespace

void PlaySummonAnimation(UiContext& ui, const SummonResults& results, GachaType type)
{
    // Paid before the reveal is queued, so the player has the gems however long it waits.
    PayConversions(ui.contexts().game, results);
    std::vector<std::shared_ptr<SummonAnimationData>> shown;
    // Copied, because the reveal may open long after the caller's results are gone.
    for (const SummonAnimationData& result : results) shown.push_back(std::make_shared<SummonAnimationData>(result));
    UiEntity& reveal = ui.CreateEntity();
    reveal.AddSummonAnimationData(std::move(shown));
    reveal.AddGachaType(type);
    OpenNextReveal(ui.contexts());
}

void Reveal(const GameEntity& claimed, const SummonResults& results, GachaType type)
{
    Contexts& contexts = claimed.context().contexts();
    if (claimed.isSkipAnimation())
        ShowConversions(contexts.game, PayConversions(contexts.game, results));
    else
        PlaySummonAnimation(contexts.ui, results, type);
}

void SummonAnimationCloseSystem::Execute(UiEntities reveals)
{
    // Several reveals may end in one frame; their gems fly in as one sum.
    double gems = 0;
    for (const UiEntity* reveal : reveals)
        for (const auto& result : reveal->summonAnimationData()) {
            gems += result->ConversionAmount;
            if (GameEntity* item = result->GachaItem.get(); item && item->isPreview()) DestroyWithChildren(*item);
        }
    ShowConversions(game, gems);
    // Has to come before OpenNextReveal, which holds the toasts back again if another reveal
    // waits. The other way round, they would play over it.
    LetToastsPlayAgain(ui);
    OpenNextReveal(contexts);
}
