// Hit point views: bars that show how much a unit has left.

#include "battle/combat/hit_points.h"
#include "config/battle_config.h"
#include "host/data/record.h"
#include "host/scene/tween.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "ui/view.h"

namespace {

/// Drops at once and lets a white trail run down behind it; what was healed grows into a green one. Hidden while
/// nothing is missing.
class HpBarView final : public GamePrismView {
public:
    void Describe(host::Fields& fields) override { fields("AlwaysDisplayed", alwaysDisplayed_, false); }

private:
    void Setup() override
    {
        // Both values matter: when only the maximum grows from 100 to 200, the part falls from 1
        // to 0.5 although no hit point was lost.
        Listen<IHpListener, IMaxHpListener>([this] { SetHp(entity().hp(), entity().maxHp()); });
        fill_->fillAmount = prefill_->fillAmount = part_ = 1;
        bar_->SetActive(alwaysDisplayed_);
    }

    void SetHp(double hp, double maxHp)
    {
        const auto part = float(hp / maxHp);
        // A rise against the last part decides which image leads. From 0.8 to 0.5 `fill_` jumps
        // and the white `prefill_` runs down after it; from 0.5 to 0.7 the green `prefill_` jumps
        // and `fill_` grows up to it.
        const bool healed = part_ < part, shown = hp < maxHp;
        host::Image &first = healed ? *prefill_ : *fill_, &second = healed ? *fill_ : *prefill_;
        prefill_->color = healed ? contexts().game.damageColorsConfig()->HpBarHealingColor : host::kWhite;
        part_ = first.fillAmount = part;
        // Starts from the amount on display, which may still be on its way from an earlier change,
        // so a second hit within the half second makes no jump.
        change_ = host::Change(object(), second.fillAmount, part, 0.5f,
                               [&second](float amount) { second.fillAmount = amount; });
        // A heal to the maximum hides the bar only when `fill_` has caught up, or the green part
        // would vanish unseen. A loss has to show the bar before the trail runs.
        if (healed)
            change_.OnComplete([this, shown] { Show(shown); });
        else
            Show(shown);
    }
    void Show(bool shown)
    {
        if (!alwaysDisplayed_) bar_->SetActive(shown);
    }

    host::Child<host::Object> bar_{*this, "HpBar"};
    host::Child<host::Image> fill_{*this, "HpBar/Fill"};
    host::Child<host::Image> prefill_{*this, "HpBar/Prefill"};
    Motion change_;
    float part_ = 1;
    bool alwaysDisplayed_ = false;
};

HOST_BEHAVIOUR(HpBarView);

class HpView final : public GamePrismView {
    void Setup() override
    {
        Watch<IHpListener, IMaxHpListener>([this] {
            label_->object().SetActive(entity().hasHp());
            if (entity().hasHp()) label_->SetText(FormatHp(entity().hp()));
        });
    }
    host::Child<host::Text> label_{*this, "HpLabel"};
};

HOST_BEHAVIOUR(HpView);

} // namespace
