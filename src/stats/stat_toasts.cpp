/*
 * Shows short notes when the player's unit damage or health total rises, one row for each stat.
 * Stat updates reach the bar through a listener; while the bar's play flag is off they wait in a
 * queue, and setting the flag shows them in their order of arrival. A shown update adds a toast to
 * the row of its stat, and the end of the toast's animation calls back into the bar, which removes
 * it and moves the other rows up. The free functions at the end find the bar by its unique view
 * name and do nothing if there is none.
 */
#include "stats/stat_toasts.h"

#include "app/numbers.h"
#include "calendar/event_panels.h"
#include "currency/inline_sprites.h"
#include "host/clock.h"
#include "host/scene/template.h"
#include "host/scene/tween.h"
#include "host/widgets/text.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

constexpr char kBar[] = "StatToastBarUiView";

class StatUpgradeToastView final : public host::Behaviour {
public:
    /// `follows`: its numbers take the place of others, so they don't fade in.
    void StartToastAnimation(const GameContext& game, StatType stat, double total, double increase, bool follows,
                             std::function<void()> atEnd)
    {
        newStat_->SetText(InlineSprites::GetInlineSprite(game, stat) + " x" + FormatMultiplier3(total));
        increase_->SetText(FormatMultiplier3(increase));
        host::Graphic* const all[]{background_.get(), newStat_.get(), increase_.get(), arrow_.get()};
        // The background starts at 0 in both cases. With `follows` the texts and the arrow start
        // opaque, so their fades to 1 change nothing and the new number replaces the old one at
        // once.
        for (host::Graphic* part : all) part->color.a = follows && part != background_.get() ? 1 : 0;
        text_->SetScale(1.5f);

        host::Sequence toast(object());
        toast.Append(host::FadeTo(*background_, backgroundAlpha_, 0.4f))
            .Join(host::FadeTo(*newStat_, 1, kFadeInText).With(host::Ease::OutExpo))
            .Join(host::FadeTo(*increase_, 1, kFadeInText).With(host::Ease::OutExpo))
            .Join(host::FadeTo(*arrow_, 1, kFadeInText))
            .Join(host::ScaleTo(*text_, 1, kFadeInText).With(host::Ease::OutExpo))
            .Wait(kStay);
        toast.Append(host::FadeTo(*background_, 0, kFadeOut));
        // Skips the background, whose fade was appended just above; the other parts join that step
        // so that everything vanishes together.
        for (host::Graphic* part : std::span(all).subspan(1)) toast.Join(host::FadeTo(*part, 0, kFadeOut));
        toast.OnComplete(std::move(atEnd));
    }
    /// Leaves only its background: the next toast of its row has begun.
    void HideText() { text_->SetActive(false); }
    // Kept because the animation sets the alpha to 0 and needs the template's own value as its
    // target.
    void OnWake() override { backgroundAlpha_ = background_->color.a; }

private:
    // In seconds: a toast lasts about 0.6 + 2 + 0.4 = 3.
    static constexpr float kFadeInText = 0.6f, kStay = 2, kFadeOut = 0.4f;

    host::Child<host::Graphic> background_{*this, "Background"};
    host::Child<host::Graphic> arrow_{*this, "UpgradeArrow"};
    host::Child<host::Object> text_{*this, "TextParent"};
    host::Child<host::Text> newStat_{*this, "NewStatText"};
    host::Child<host::Text> increase_{*this, "IncreaseText"};
    float backgroundAlpha_ = 1;
};

/// A row for each stat that grows. Quick changes of the same stat share a row and add up.
class StatToastBarUiView final : public UiPrismView {
public:
    void ClearToasts()
    {
        for (const Row& row : rows_)
            for (const host::ObjectRef& toast : row.toasts)
                if (toast) toast->Destroy();
        rows_.clear();
        // Restarts the half second in which `ShowToast` drops updates. Updates that still wait in
        // `queued_` are kept.
        firstOpenTime_ = now();
    }

private:
    // Its index in `rows_` is its place on the screen. It can hold several toasts, as older ones
    // stay until their own animation ends.
    struct Row {
        StatType stat;
        double increaseSum = 0;
        std::vector<host::ObjectRef> toasts;
    };
    static double now() { return host::clock().time(); }

    void Describe(host::Fields& f) override { f("ToastSpacing", spacing_); }
    void Setup() override
    {
        Listen<IAnyStatUpdateListener>([this](const GameEntity& changed) {
            if (entity().isPlay())
                ShowToast(changed.statUpdate());
            else
                queued_.push_back(changed.statUpdate());
        });
        // The exchange empties the queue before the first toast is made, so no update is shown
        // twice.
        Listen<IPlayListener>([this] {
            for (const StatUpdateComponent& update : std::exchange(queued_, {})) ShowToast(update);
        });
        Listen<IAnyBattleSessionListener>([this] { ClearToasts(); }); // they would lie over the strongholds' health
        firstOpenTime_ = now();
    }

    void ShowToast(const StatUpdateComponent& update)
    {
        const StatType stat = update.StatType;
        const bool isShown = stat == StatType::UnitDamageMultiplier || stat == StatType::UnitHealthMultiplier;
        // A dropped update is lost: it isn't queued, and its increase is missing from the sum of
        // the row. For queued updates the half second is measured when they are replayed, not when
        // they arrived.
        if (!isShown || update.IncreaseAmount < 0 || std::abs(now() - firstOpenTime_) < 0.5) return;
        auto row = std::ranges::find(rows_, stat, &Row::stat);
        const bool follows = row != rows_.end();
        if (!follows) row = rows_.insert(rows_.end(), {stat, 0, {}});
        for (const host::ObjectRef& before : row->toasts)
            if (before) before->get<StatUpgradeToastView>()->HideText();
        host::Object& toast = host::Instantiate(*host::FindTemplate("StatUpgradeToastView"), parent_.get());
        row->toasts.emplace_back(toast);
        // Two rises of 0.1 and 0.2 while the row exists make the second toast show an increase of
        // 0.3, next to the newest total.
        row->increaseSum += update.IncreaseAmount;
        Place(toast, row - rows_.begin());
        toast.get<StatUpgradeToastView>()->StartToastAnimation(contexts().game, stat, update.NewValue, row->increaseSum,
                                                               follows, [this, &toast] { End(toast); });
    }
    // Removes a toast whose animation is over. The loop stops at the row that held it, since a
    // toast is in one row only and erasing that row shifts the indices of those after it.
    void End(host::Object& ended)
    {
        for (size_t i = 0; i < rows_.size(); ++i) {
            if (std::erase_if(rows_[i].toasts, [&](const host::ObjectRef& toast) { return toast.get() == &ended; }) ==
                0)
                continue;
            // With the row its sum goes too, so the next rise of this stat counts from 0 and fades
            // in again.
            if (rows_[i].toasts.empty()) rows_.erase(rows_.begin() + ptrdiff_t(i));
            break;
        }
        ended.Destroy();
        for (size_t i = 0; i < rows_.size(); ++i)
            for (const host::ObjectRef& toast : rows_[i].toasts)
                if (toast) Place(*toast.get(), ptrdiff_t(i));
    }
    void Place(host::Object& toast, ptrdiff_t row) const
    {
        // Rows grow downwards from 0: with a height of 80 and a spacing of 20, row 2 is at -200.
        toast.SetAnchoredPosition({0, -(toast.size().y + spacing_) * float(row)});
    }

    host::Child<host::Object> parent_{*this, "ToastsParent"};
    float spacing_ = 20;
    std::vector<Row> rows_;
    std::vector<StatUpdateComponent> queued_;
    double firstOpenTime_ = 0;
};

struct StatToastBarUiViewInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        UiEntity& bar = ui.CreateEntity();
        bar.isUniqueView(true);
        AddPrefab(bar, kBar, ui.overlayAreaParent().get());
        bar.isPlay(true);
    }
};

struct DisableStatToastsOnGameModeChangedSystem final : GameReaction {
    explicit DisableStatToastsOnGameModeChangedSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::GameMode()))
    {}
    // Removes what is visible but leaves the play flag as it is.
    void Execute(GameEntities) override { ClearToasts(ui); }
};

HOST_BEHAVIOUR(StatUpgradeToastView);
HOST_BEHAVIOUR(StatToastBarUiView);

} // namespace

void ClearToasts(UiContext& ui)
{
    if (const UiEntity* bar = GetUniqueView(ui, kBar)) bar->gameObjectLink()->get<StatToastBarUiView>()->ClearToasts();
}

void LetToastsPlay(UiContext& ui, bool play)
{
    if (UiEntity* bar = GetUniqueView(ui, kBar)) bar->isPlay(play);
}

void LetToastsPlayAgain(UiContext& ui)
{
    const char* const panels[]{EventPanels::LeagueResult, EventPanels::LeagueChange, EventPanels::RaceResult,
                               EventPanels::Story};
    // Sets the flag either way: an open panel turns it off even if it was on before.
    LetToastsPlay(ui, std::ranges::none_of(panels, [&](const char* panel) { return FindOpenView(ui, panel); }));
}

StatToastsFeature::StatToastsFeature(Contexts& contexts)
{
    Add<StatToastBarUiViewInitializeSystem>(contexts);
    Add<DisableStatToastsOnGameModeChangedSystem>(contexts);
}
