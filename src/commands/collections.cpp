// Set-up commands of the collections. Ordinary play reaches the last levels only after weeks.

#include "app/game_mode.h"
#include "collections/cards/cards.h"
#include "collections/companions/companions.h"
#include "collections/companions/item_draws.h"
#include "collections/companions/items.h"
#include "collections/previews.h"
#include "commands/commands.h"
#include "config/companions_config.h"
#include "gacha/gacha.h"
#include "gacha/slots.h"
#include "host/errors.h"
#include "rewards/rewards.h"
#include "savegame/records/messages.h"

namespace {

/// Reads the words LEVEL and COPIES, which follow the item's name.
void SetLevelAndCopies(GameEntity& item, const Arguments& words)
{
    // The limit comes from the item itself, so callers must have created it before the words are
    // read. The word "most" gives its top level.
    SetGachaLevel(item, words.Integer(1, 1, item.maxLevel()));
    // Sets the copies rather than adding to them: running the command twice with 10 leaves 10.
    item.ReplaceCount(words.Integer(2, 0, 100000));
}

void GiveCard(Contexts& contexts, const Arguments& words)
{
    SetLevelAndCopies(GetOrCreateCard(contexts.game, words.Named<CardType>(0)), words);
}

void GiveAllCards(Contexts& contexts, const Arguments& words)
{
    for (const CardType type : enumValues<CardType>()) {
        GameEntity& card = GetOrCreateCard(contexts.game, type);
        // The word is read anew for each card, against that card's own limit, so "most" takes
        // every card to its own top. A number above one card's limit throws there, after the cards
        // before it have been raised.
        SetGachaLevel(card, words.Integer(0, 1, card.maxLevel()));
    }
}

void GiveItem(Contexts& contexts, const Arguments& words)
{
    GameContext& game = contexts.game;
    // Checked before anything is summoned, so the refusal changes nothing.
    if (IsGameMode(game, GameMode::EventStory)) throw host::ArgumentError("a story event has no items");
    const auto give = [&](const CompanionItemData& data) {
        // Makes sure that the entity exists before it is looked up; the count this leaves is
        // overwritten by COPIES in the next step.
        SummonItemId(game, data.ID, 1);
        SetLevelAndCopies(*GetItemEntity(game, data.ID), words);
    };
    const CompanionsConfig& config = *game.companionsConfig();
    // Gives each item of the config and returns, so that "all" is never looked up as an ID.
    if (words.Text(0) == "all") return void(std::ranges::for_each(config.ItemData, give));
    give(config.GetCompanionItemData(words.Text(0)));
}

void GiveCompanions(Contexts& contexts, const Arguments& words)
{
    const auto& all = contexts.game.companionsConfig()->CompanionUnitConfigs;
    // COUNT can't exceed the list, which keeps first() in range. Companions already owned count as
    // well: with a COUNT of 3 and the first one owned, two are added.
    for (const auto& config : std::span(all).first(size_t(words.Integer(0, 1, int32_t(all.size())))))
        if (!FindCompanion(contexts.game, config->id())) AddCompanion(contexts.game, config->id());
}

void TakeCompanionAlong(Contexts& contexts, const Arguments& words)
{
    GameContext& game = contexts.game;
    // The config is asked first, so an unknown ID is refused before a companion is created.
    if (!game.companionsConfig()->FindCompanion(words.Text(0))) throw host::ArgumentError("there is no such companion");
    if (!FindCompanion(game, words.Text(0))) CreateNewCompanion(game, words.Text(0));
    GameEntity& companion = *FindCompanion(game, words.Text(0));
    // ToggleEquip flips the state, so without the first check a second run would take the
    // companion off again. One on a mission is left as it is.
    if (!companion.isEquipped() && !companion.hasAssignedMission()) ToggleEquip(companion);
}

void OpenPreview(Contexts& contexts, const Arguments& words)
{
    // Creates the reward only to have something to preview. It is never claimed here, so the
    // player gains nothing.
    GameEntity* reward = CreateReward(contexts, {words.Text(0), 1});
    if (!reward || !TryOpenRewardPreview(*reward)) throw host::ArgumentError(words.Text(0) + " has no preview");
    // The reward was needed only to choose and open the window, so it is marked for removal
    // afterwards.
    reward->isDestroyed(true);
}

const SetupCommands kCollectionCommands{
    {"card TYPE LEVEL COPIES", "gives a card at this level, with so many spare copies", GiveCard},
    {"cards LEVEL", "gives all cards at this level", GiveAllCards},
    {"item ID LEVEL COPIES", "gives a companion item (iron_blade) or \"all\" at this level, with so many spare copies",
     GiveItem},
    {"companions COUNT", "gives the first so many companions", GiveCompanions},
    {"companion ID", "reveals a companion if it is new, and equips it unless it is on a mission: Honk",
     TakeCompanionAlong},
    {"preview REWARD", "opens what a tap on the reward's cell would open: card-angrygoose, skill-freeze", OpenPreview}};

} // namespace
