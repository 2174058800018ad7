/*
 * Shows the skills of a battle as a row of bubbles and turns taps into casts. AddSkillBubble hangs
 * each bubble under one shared bar and links it to its skill's battle entity, which is all that
 * view and skill systems share. A tap only sets a flag on that entity; the systems answer by
 * marking it used or active or by giving it a timer, and the listeners made in Setup redraw the
 * bubble from that.
 */
#include "skills/active/bar.h"

#include "config/active_skills_config.h"
#include "host/widgets/image.h"
#include "skills/active/active_skills.h"
#include "sound/audio.h"
#include "ui/button.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

class ActiveSkillBarUiView final : public UiPrismView {
public:
    host::Child<host::Object> skillsParent{*this, "SkillsParent"};

private:
    void Setup() override {}
};

/// Casts its skill. While a skill acts, its used bubble is dark, and the gold over it shrinks.
class ActiveSkillBubbleUiView final : public UiPrismView {
    void Setup() override
    {
        // Needs the reference to the skill already on the bubble's entity. The prefab for an empty
        // slot is linked to no skill.
        GameEntity& skill = *entity().gameEntityRef().get();
        icon_->sprite = GetActiveSkillConfig(contexts().game, skill.activeSkill()).Icon;
        button_->AddClickListener([this] { Press(); });
        Watch<IUsedListener, IUsedRemovedListener>(skill, [&] { ShowUsed(skill.isUsed()); });
        Watch<IActiveListener, IActiveRemovedListener>(skill, [&] { ShowActive(skill); });
        Listen<IGameTimerListener>(skill, [this, &skill] { Drain(float(skill.timer())); });
    }

    void Press()
    {
        GameEntity* skill = entity().gameEntityRef().get();
        // The skill may be gone while its bubble can still be tapped. A flag that is still set
        // means that the last tap has not been answered, so another one adds nothing.
        if (!skill || skill->isActivate()) return;
        if (skill->isActive()) {
            if (skill->activeSkill() == ActiveSkill::Buff) skill->isActive(false); // it only waits: this cancels it
            return;
        }
        skill->isActivate(true);
        AudioHelper::PlayHaptic(HapticFeedback::MediumImpact);
        AwaitAnswer(*skill);
    }
    /// A skill without a target stays ready, and its bubble shakes.
    void AwaitAnswer(GameEntityRef skill)
    {
        constexpr float kSeconds = 0.05f;
        // A new tap may come in the middle of a shake. The tilt is undone and the shake stopped,
        // so that tilts don't add up.
        object().SetRotation(0);
        shaking_.Kill();
        // The systems need a moment to take up the flag, so the result is read 0.05 seconds later.
        // Neither used nor active by then means that the cast was refused. The reference is held
        // by value and tested, as the skill may vanish in between.
        host::DelayedCall(object(), kSeconds, [this, skill] {
            if (skill && !skill->isUsed() && !skill->isActive())
                shaking_ = host::ShakeRotation(object(), 0.35f, {.strength = 22, .vibrato = 18, .randomness = 0});
        });
    }

    void ShowUsed(bool used)
    {
        constexpr float kUsedAlpha = 0.3f;
        button_->SetInteractable(!used);
        background_->color = used ? usedColor_ : host::kWhite;
        icon_->color = host::kWhite.WithAlpha(used ? kUsedAlpha : 1);
        if (used) echoing_ = Echo();
    }
    host::Tween Echo()
    {
        constexpr float kScale = 1.7f, kSeconds = 0.35f;
        echo_->object().SetActive(true);
        // The ring grows as it fades: halfway it is at scale 1.35 and alpha 0.5, at the end at 1.7
        // and invisible.
        return host::Change(object(), 0, 1, kSeconds, [this](float part) {
            echo_->object().SetScale(host::Lerp(1, kScale, part));
            echo_->color.a = 1 - part;
        });
    }

    void ShowActive(const GameEntity& skill)
    {
        // With a timer the gold belongs to Drain, and filling it here would undo the draining.
        if (skill.isActive() && skill.hasTimer()) return;
        draining_.Kill();
        progress_->fillAmount = skill.isActive() ? 1 : 0;
        // A used skill has just started its single echo in ShowUsed, and ShowWaiting would hide
        // it.
        if (!skill.isUsed()) ShowWaiting(skill.isActive());
    }
    /// On the field, nothing shows yet that the tap has counted, and a second one would take it back.
    void ShowWaiting(bool waiting)
    {
        constexpr float kRestSeconds = 0.45f;
        // Hiding comes first, because Echo() shows the object again as soon as the sequence below
        // is built.
        echo_->object().SetActive(false);
        echoing_.Kill();
        // An echo of 0.35 seconds and a rest of 0.45 make one pulse every 0.8 seconds, until the
        // skill stops waiting.
        if (waiting) echoing_ = host::Sequence(object()).Append(Echo()).Wait(kRestSeconds).Repeat(host::kEndless);
    }
    /// When the battle's speed changes, the rest shrinks in the new time.
    void Drain(float seconds)
    {
        if (progress_->fillAmount == 0) progress_->fillAmount = 1; // in this frame, or the dark bubble would flash
        // Starts from the gold still left and not from full. If 0.6 is left and the timer is set
        // to 3 seconds, that 0.6 drains within those 3.
        draining_ = host::Change(object(), progress_->fillAmount, 0, seconds, [this](float part) {
                        progress_->fillAmount = part;
                    }).With(host::Ease::Linear);
    }
    void Describe(host::Fields& f) override { f("UsedColor", usedColor_); }

    host::Child<PrismButton> button_{*this, "ActivateButton"};
    host::Child<host::Image> background_{*this, "BackgroundImage"};
    host::Child<host::Image> progress_{*this, "ProgressImage"};
    host::Child<host::Image> icon_{*this, "IconImage"};
    host::Child<host::Image> echo_{*this, "Echo"};
    host::Color usedColor_;
    Motion draining_, shaking_, echoing_;
};

HOST_BEHAVIOUR(ActiveSkillBarUiView);
HOST_BEHAVIOUR(ActiveSkillBubbleUiView);

} // namespace

void AddSkillBubble(UiContext& ui, GameEntity* skill)
{
    UiEntity& bar = GetOrCreateUniqueView(ui, "ActiveSkillBar");
    bar.isCleanupAfterBattleSession(true);
    UiEntity& bubble = ui.CreateEntity();
    bubble.isCleanupAfterBattle(true);
    // The link goes on before the prefab, since the bubble's Setup reads it. A null skill leaves
    // the link out and selects the prefab without a cast button's logic.
    if (skill) bubble.AddGameEntityRef(skill);
    AddPrefab(bubble, skill ? "ActiveSkillBubble" : "EmptySkillBubble",
              bar.gameObjectLink()->get<ActiveSkillBarUiView>()->skillsParent.get());
}
