// SummonAnimationUiView: deals the results of a summon one after the other. A tap shows the rest, the next one closes.

#include "app/feature_names.h"
#include "app/game_mode.h"
#include "gacha/gacha.h"
#include "gacha/item_view.h"
#include "gacha/reveal.h"
#include "gacha/reveal_entry.h"
#include "gacha/reveal_stage.h"
#include "home/navigation.h"
#include "host/scene/template.h"
#include "host/widgets/layout.h"
#include "host/world/puppet.h"
#include "savegame/records/savegame.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "stats/stat_toasts.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

constexpr host::Vec2 kCell{225, 300};

struct Cells {
    host::Vec2 size, gap;
};

/// First the gaps get smaller, then the cards.
Cells CellsOfCards(host::Vec2 room, size_t count)
{
    // Each step takes 5% off the full size, so the last one leaves a quarter of it: 56.25 by 75.
    constexpr int kMostSteps = 15, kFirstTightStep = 8;
    Cells cells{kCell, {30, 60}};
    const auto fits = [&] {
        const host::Vec2 pitch = cells.size + cells.gap;
        // Whole columns times whole rows. For 10 cards in 1000 by 1000, the first gaps give 3 * 2
        // = 6 places, the second 4 * 2 = 8 and the third 4 * 3 = 12, so the cards keep their full
        // size.
        return std::floor(room.x / pitch.x) * std::floor(room.y / pitch.y) >= float(count);
    };
    if (!fits()) cells.gap = {20, 40};
    if (!fits()) cells.gap = {10, 20};
    for (int step = 1; step <= kMostSteps && !fits(); ++step) {
        cells.size = kCell * (1 - 0.05f * float(step));
        // The gap halves from step 8 on until its width is at most 1: 10, 5, 2.5, 1.25, 0.625.
        if (step >= kFirstTightStep && cells.gap.x > 1) cells.gap = cells.gap * 0.5f;
    }
    // When even the last step doesn't fit, its cells are returned all the same, and SizeGrid
    // scales the table down.
    return cells;
}

/// Skills and companion items keep their size: many of them overlap.
Cells CellsOf(GachaType type, host::Vec2 room, size_t count)
{
    if (type == GachaType::Relics) return {{160.15625f, 200}, {60, 60}};
    if (type == GachaType::Cards) return CellsOfCards(room, count);
    // A negative gap makes neighbours overlap. From 13 entries on a column is 225 - 40 = 185 wide
    // and a row 300 - 85 = 215 high; from 41 on a column is only 163 wide.
    return {kCell, count <= 12 ? host::Vec2{30, 63} : host::Vec2{count <= 40 ? -40.f : -62.f, -85}};
}

/// A new player must watch the first summons to their end, and every player the arrival of a companion.
bool CanSkip(GameContext& game, GachaType type)
{
    constexpr int32_t kWatchedReveals = 3, kWatchedCards = 30;
    // Either count is enough, and both must be exceeded: with exactly 3 reveals and 30 cards the
    // player still has to watch.
    if (type == GachaType::Cards)
        return game.gameSavegame()->CardCollectionSavegame.CountSummonedCardsAnimationAppeared > kWatchedReveals ||
               GetTotalSummonedCardCount(game, false) > kWatchedCards;
    if (type != GachaType::Relics) return type != GachaType::Companion;
    const GameEntity* tour = game.GetEntityWithFeature(Features::RelicsTutorial);
    // Relics can't be skipped while their tutorial stands at the crafting step or before it.
    // Without the entity or its level there is nothing to wait for.
    return !tour || !tour->hasLevel() || tour->level() > kRelicCraftingStep;
}

class SummonAnimationUiView final : public UiPrismView, public host::ILateFrame {
    static constexpr float kFadeSeconds = 0.3f;

    struct Entry {
        SummonEntryAnimationView* view;
        Entrance entrance = Entrance::Normal;
    };

    void Setup() override
    {
        button_->AddClickListener([this] { OnTap(); });
        CreateEntries();
        // Deal also runs without entries, and then Finish comes after the fade alone. Until then a
        // tap only nudges the table.
        canSkip_ = !entries_.empty() && CanSkip(contexts().game, entity().gachaType());
        maxedText_->SetActive(entries_.empty());
        if (entries_.empty()) host::ShakeRotation(*maxedText_, 2, {.strength = 45, .vibrato = 5});
        Deal();
    }

    // The list must be complete before Deal: the callbacks of PlayNext keep references into
    // entries_, which a later addition could invalidate.
    void CreateEntries()
    {
        std::set<const GameEntity*> seen;
        for (const auto& result : entity().summonAnimationData()) {
            const GameEntity* item = result->GachaItem.get();
            // An amount decides before the item does, so a converted copy shows its gems even when
            // the result still names its item. Its entrance stays Normal.
            if (result->ConversionAmount > 0) {
                host::Object& gems = AddEntry("ConversionSummonAnimationEntryUiView").view->object();
                gems.get<ConversionSummonAnimationEntryUiView>()->ShowGems(contexts().game, result->ConversionAmount);
            } else if (item) { // companion items don't outlive a change of the game mode
                // The insertion stands left of the && so that it happens for each item, new or
                // not. If one summon brings the same new item twice, only the first is shown as
                // new.
                AddItem(*item, seen.insert(item).second && result->IsNew, result->IsHighestRaritySoFar);
            }
        }
    }
    Entry& AddEntry(std::string_view templateId)
    {
        host::Object& made = host::Instantiate(*host::FindTemplate(templateId), &grid_->object());
        // The reference holds until the next call, as the vector may move its elements when it
        // grows.
        return entries_.emplace_back(Entry{made.get<SummonEntryAnimationView>()});
    }
    void AddItem(const GameEntity& item, bool isNew, bool isRarest)
    {
        Entry& entry = AddEntry(item.gachaItemData()->AnimationView);
        entry.view->Init(item, isNew);
        // The number of results decides here, while OnLanded, which scales the name up, goes by
        // the number of entries.
        if (entity().summonAnimationData().size() == 1) name_->SetText(ItemName(item));
        if (isNew) entry.entrance = Entrance::New;
        // This comes after the check for new items because Special wins over New. A common item is
        // never Special, even if nothing rarer came before it.
        if (isRarest && entry.view->rarity() > Rarity::Common) entry.entrance = Entrance::Special;
    }

    void Deal()
    {
        constexpr float kFanfareAt = 0.75f;
        AudioHelper::PlaySfx(&SfxConfig::BeveledButtonDown);
        // One fanfare serves the whole deal, however many entries have a special entrance.
        if (std::ranges::any_of(entries_, [](const Entry& entry) { return entry.entrance != Entrance::Normal; }))
            host::DelayedCall(object(), kFanfareAt, [] {
                AudioHelper::PlaySfx(&SfxConfig::CardSummon);
                AudioHelper::PlayHaptic(HapticFeedback::LightImpact);
            });
        host::FadeTo(*fade_, 0, kFadeSeconds);

        host::Sequence dealing(object());
        // Each pause follows its own entry. New, Normal and Special start at 0.3, 1.0 and 1.08
        // seconds; the toasts follow at 2.08 + 0.5 = 2.58.
        float at = kFadeSeconds, pause = 0, end = at;
        for (const Entry& entry : entries_) {
            dealing.CallAt(at, [this] { PlayNext(false); });
            // The latest end counts and not that of the last entry, since a long entrance may
            // outlast the quick ones dealt after it.
            end = std::max(end, at + SummonEntryAnimationView::SecondsOf(entry.entrance));
            pause = entry.entrance == Entrance::Special ? 1 : entry.entrance == Entrance::New ? 0.7f : 0.08f;
            at += pause;
        }
        dealing.CallAt(at + pause / 2, [this] { LetToastsPlay(contexts().ui, true); });
        dealing_ = dealing.CallAt(end, [this] { Finish(); });
    }
    /// Of many entries, only the rarest of the summon and all legendary ones get the effects.
    bool IsStar(const Entry& entry) const
    {
        return entries_.size() == 1 || entry.entrance == Entrance::Special || entry.view->rarity() >= Rarity::Legendary;
    }
    void PlayNext(bool muted)
    {
        // The timed calls and a tap share this counter, so no entry is dealt twice. There must be
        // no more calls than entries.
        const Entry& entry = entries_[dealt_++];
        // When the rest is dealt at once, the screen isn't darkened first.
        if (IsStar(entry) && !muted) stage_->Await(*entry.view);
        entry.view->Play(entry.entrance, muted, [this, &entry, muted] { OnLanded(entry, muted); });
    }
    void OnLanded(const Entry& entry, bool muted)
    {
        // The size is the cell's width against the normal one: a relic's light gets 160.15625 /
        // 225, about 0.71, of the size its rarity gives.
        if (IsStar(entry)) stage_->Celebrate(*entry.view, grid_->cell().x / kCell.x, muted);
        if (auto* companion = entry.view->object().find<host::Puppet>()) companion->Rest("cheer");
        if (entries_.size() == 1) host::ScaleTo(name_->object(), 1, 0.3f).With(host::Ease::OutBack);
    }
    void Finish()
    {
        isFinished_ = true;
        host::FadeTo(*hint_, 1, kFadeSeconds);
    }

    void OnTap()
    {
        // The end is checked first, so that a player who can't skip is still able to close the
        // finished reveal.
        if (isFinished_) return Close();
        if (!canSkip_) return Nudge();
        // The timed calls must be gone before the loop deals the rest, or they would read past the
        // end of entries_ and finish a second time.
        dealing_.Kill();
        while (dealt_ < entries_.size()) PlayNext(true);
        // The call for the toasts may have been stopped with the sequence, so it is made here.
        LetToastsPlay(contexts().ui, true);
        Finish();
    }
    /// A player who can't skip still gets an answer to a tap.
    void Nudge()
    {
        // Ending the last punch first brings the table back to its own scale, so quick taps don't
        // add up.
        nudge_.Complete();
        nudge_ = host::PunchScale(*table_, 0.05f, 0.25f);
    }
    void Close()
    {
        UiContext& ui = contexts().ui;
        entity().isOpen(false);
        entity().isDestroyed(true);
        if (entity().gachaType() == GachaType::Cards && IsMainScreenTypeOpen(ui, MainScreenType::Shop) &&
            IsGameMode(contexts().game, GameMode::Normal)) // in events the cards have no effect
            OpenCardTab(ui, CardTabType::Cards);
    }

    void OnLateFrame() override
    {
        if (!isLinked()) return;
        // The exchange stores the new room while it compares it with the old one, so the grid is
        // laid out only when the room has changed.
        if (const host::Vec2 room = grid_->object().size(); room != std::exchange(room_, room)) SizeGrid();
    }
    void SizeGrid()
    {
        constexpr float kSingleScale = 2.2f;
        constexpr int kRelicColumns = 4;
        const GachaType type = entity().gachaType();
        const Cells cells = CellsOf(type, room_, entries_.size());
        grid_->SetCell(cells.size);
        grid_->SetGap(cells.gap);
        if (type == GachaType::Relics) grid_->SetConstraint(host::Grid::Constraint::Columns, kRelicColumns);
        for (const Entry& entry : entries_) entry.view->FitInto(cells.size);
        // The preferred height depends on the cell, gap and columns set above, so it is asked for
        // last. If 1250 are needed and the room has 1000, the table shrinks to 0.8; it never grows
        // here.
        const float fitting = std::min(1.f, room_.y / grid_->PreferredSize(room_.x).y);
        table_->SetScale(entries_.size() == 1 ? kSingleScale : fitting);
    }

    host::Child<PrismButton> button_{*this, "ClickButton"};
    host::Child<host::Object> table_{*this, "Table"};
    host::Child<host::Grid> grid_{*this, "Entries"};
    host::Child<host::Text> name_{*this, "ItemName"};
    host::Child<host::Object> maxedText_{*this, "MaxedText"};
    host::Child<host::CanvasGroup> hint_{*this, "TapToContinue"};
    host::Child<host::CanvasGroup> fade_{*this, "Fade"};
    host::Child<SummonStage> stage_{*this, "."};
    std::vector<Entry> entries_;
    size_t dealt_ = 0;
    host::Vec2 room_;
    Motion dealing_, nudge_;
    bool canSkip_ = false;
    bool isFinished_ = false;
};

HOST_BEHAVIOUR(SummonAnimationUiView);

} // namespace
