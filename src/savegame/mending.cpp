/*
 * Corrects a loaded savegame in place, in two passes. The first drops list entries that are
 * unknown, repeated or incomplete; the second sends a NumberMender through three records of the
 * savegame's data, which replaces numbers and enumeration values outside their range. Both passes
 * log the name of the member they changed, and the lists have to come first.
 */
#include "savegame/mending.h"

#include "app/event_names.h"
#include "host/log.h"
#include "savegame/records/savegame.h"

#include <cmath>

namespace {

/// The sum of two counts still fits into 32 bits.
constexpr int64_t kLargestCount = 1'000'000'000;

/// These may be negative, or as large as possible.
constexpr std::string_view kUnboundedMembers[]{
    "EquipSlot", "LocalFromServerTimeDriftSeconds", "FinalScores", "HighestLifetimeEntry", "LowestLifetimeEntry", "Min",
    "Max"};

void WarnOfMending(std::string_view name) { host::log().Warning("Mended in the savegame: " + std::string(name)); }

bool IsAmong(std::span<const host::EnumEntry> entries, int64_t value)
{
    return std::ranges::count(entries, value, &host::EnumEntry::value) > 0;
}

/// Walks through records as a writer would, and corrects the numbers.
class NumberMender final : public host::Fields {
public:
    bool isReading() const override { return false; }
    bool isStrict() const override { return false; }
    void Fail(const std::string& reason) const override { throw host::DataError(reason); }

    using Fields::Value;
    void Value(bool&) override {}
    void Value(std::string&) override {}
    // A count of -5 becomes 0, and 3,000,000,000 becomes 1,000,000,000. Two counts at the limit
    // add up to 2,000,000,000, still below the 2,147,483,647 that 32 bits can hold.
    void Value(int64_t& count) override { Mend(count, std::clamp<int64_t>(count, 0, kLargestCount)); }
    void Value(double& amount) override { MendAmount(amount); }
    void Value(float& amount) override { MendAmount(amount); }

private:
    // Sound values return early, so an intact savegame causes no warnings. NaN equals nothing, not
    // even itself, and therefore always gets replaced.
    template <class T>
    void Mend(T& value, T sound)
    {
        if (value == sound) return;
        WarnOfMending(member_);
        value = sound;
    }
    // The comparison is false for NaN as well as for negative amounts, so both become 0. Infinity
    // passes it and is cut to the largest finite value of the type.
    template <class T>
    void MendAmount(T& amount)
    {
        Mend(amount, amount > 0 ? std::min(amount, std::numeric_limits<T>::max()) : 0);
    }
    // An unknown value turns into the first entry, so an enumeration needs at least one.
    void EnumValue(int64_t& value, std::span<const host::EnumEntry> entries) override
    {
        Mend(value, IsAmong(entries, value) ? value : int64_t(entries.front().value));
    }

    // Remembers the name for the warning. The exemption goes by name alone: a "Min" is left as it
    // is in whatever record it occurs.
    bool Enter(std::string_view name, bool) override
    {
        member_ = name;
        return std::ranges::count(kUnboundedMembers, name) == 0;
    }
    void Leave() override {}
    void BeginRecord() override {}
    void EndRecord() override {}
    void BeginList(size_t&) override {}
    void Item(size_t) override {}
    void EndList() override {}
    bool Null(bool isNull) override { return isNull; }
    void TypeName(std::string&) override {}
    std::vector<std::string> keys() const override { return {}; }
    std::optional<std::string> assetName() const override { return {}; }

    std::string member_;
};

// Logs one warning for the list, however many entries go.
template <class Item>
void DropIf(std::string_view name, std::vector<Item>& list, auto isUnsound)
{
    if (std::erase_if(list, isUnsound) > 0) WarnOfMending(name);
}

template <class Enumeration>
bool IsUnknown(Enumeration value)
{
    return !IsAmong(EnumEntries(value), int64_t(value));
}

/// Of records with the same id the first stays. One with an unknown id is dropped: it mustn't become another.
template <class Record, class Id>
void KeepOneOfEach(std::string_view name, std::vector<std::shared_ptr<Record>>& records, Id Record::*id)
{
    if constexpr (std::is_enum_v<Id>) DropIf(name, records, [&](const auto& record) { return IsUnknown(*record.*id); });
    // The insertion fails for an id that is already in the set: of the ids A, B, A the last one
    // goes. The predicate holds the set by reference, so its copies share it.
    std::set<Id> seen;
    DropIf(name, records, [&](const auto& record) { return !seen.insert(*record.*id).second; });
}

/// Without its record, an event is dropped; the calendar starts it again if it still runs.
bool LacksItsRecord(const EventSavegame& event)
{
    const std::string& name = event.EventName;
    if (EventNames::IsEventStory(name)) return !event.EventStorySavegame;
    if (EventNames::IsLeaguesEvent(name)) return !event.EventVanguardLeaguesSavegame;
    if (EventNames::IsSlayerEvent(name)) return !event.EventSlayerSeasonSavegame;
    // Whatever is none of the kinds above has to be a race. An event with any other name counts as
    // lacking its record and is dropped, too.
    return name != EventNames::Race || !event.EventRaceSavegame;
}

void MendLists(VanguardsSavegame& game)
{
    KeepOneOfEach("Cards", game.CardCollectionSavegame.Cards, &CardSavegame::CardType);
    KeepOneOfEach("ActiveSkills", game.SkillCollectionSavegame.ActiveSkills, &ActiveSkillSavegame::ActiveSkill);
    KeepOneOfEach("Items", game.CompanionSavegame.CompanionItemSavegames, &CompanionItemSavegame::ItemId);
    KeepOneOfEach("Companions", game.CompanionSavegame.CompanionUnitSavegames, &CompanionUnitSavegame::CompanionId);
    KeepOneOfEach("Relics", game.RelicCollectionSavegame.Relics, &RelicSavegame::RelicId);
    KeepOneOfEach("Dungeons", game.DungeonsSavegame.Dungeons, &DungeonSavegame::DungeonType);
    // Chests are plain enumeration values without an id of their own, so several of the same type
    // may stay.
    DropIf("RelicChests", game.RelicCollectionSavegame.RelicChests, IsUnknown<RelicChestType>);

    auto& running = game.EventsSavegame.ActiveEvents;
    // Has to run before the search for duplicates. Otherwise an event without its record could
    // come first and push out a complete one with the same name and start.
    DropIf("ActiveEvents", running, [](const auto& event) { return LacksItsRecord(*event); });
    // The start date is part of the key, so another run of the same event isn't a duplicate.
    std::set<std::pair<std::string, host::DateTime>> seen;
    DropIf("ActiveEvents", running,
           [&](const auto& event) { return !seen.emplace(event->EventName, event->StartDateUtc).second; });
    for (const auto& event : running)
        if (auto& story = event->EventStorySavegame; story && !story->EventStoryCompletionSavegame) {
            WarnOfMending("EventStoryCompletionSavegame");
            story->EventStoryCompletionSavegame.emplace().Prestige = Prestige::Normal;
        }
}

} // namespace

void MendSavegame(Savegame& savegame)
{
    SavegameData& data = savegame.Data;
    // If the numbers came first, EnumValue would turn a card of unknown type into one of the first
    // known type, and KeepOneOfEach could no longer tell it from a real one.
    MendLists(*data.GameSavegame);
    NumberMender numbers;
    numbers("GameSavegame", data.GameSavegame)("AdSavegame", data.AdSavegame)("MetricSaveGame", data.MetricSaveGame);
}
