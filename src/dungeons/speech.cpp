// Speech: what the player's units say in stories.

#include "app/pool.h"
#include "app/translate.h"
#include "host/scene/template.h"
#include "host/scene/tween.h"
#include "host/widgets/graphic.h"
#include "host/widgets/text.h"
#include "host/world/physics.h"
#include "ui/view.h"

namespace {

/// A speech bubble over a unit. It follows the unit, and stays where the unit falls.
class SpeechBubbleView final : public host::Behaviour, public host::IFrame, public IPoolable {
public:
    // Shows the line, waits 4 seconds, fades for 0.8 and then calls `onFinished`, which hands the
    // bubble back to its pool.
    void Say(const std::string& line, const host::Body& speaker, std::function<void()> onFinished)
    {
        constexpr float kShown = 4, kFade = 0.8f;
        label_->SetText(Translate("Dungeons", line));
        speaker_ = speaker.object();
        // A bubble from the pool may have been faded out by its last use.
        group_->alpha = 1;
        // Places the bubble at once, so that it doesn't appear where it was last used.
        Follow();
        sequence_ = host::Sequence(object())
                        .Append(host::PunchScale(object(), 0.1f, 0.15f))
                        .Wait(kShown)
                        .Append(host::FadeTo(*group_, 0, kFade))
                        .Call([this, onFinished = std::move(onFinished)] {
                            // Cleared before the callback, since the bubble may go to another
                            // speaker from then on.
                            speaker_ = {};
                            onFinished();
                        });
    }
    void OnFrame(float) override { Follow(); }

    void OnPoolEnter() override
    {
        // Ends what is left of the sequence, so that an old fade can't reach into the next use.
        sequence_.Kill();
        object().SetActive(false);
    }
    void OnPoolExit() override { object().SetActive(true); }
    void Destroy() override { object().Destroy(); }

private:
    void Follow()
    {
        // Once the unit's object is gone the reference is empty, and the bubble keeps its last
        // position.
        if (speaker_) object().SetPosition(speaker_->worldPosition() + host::Vec2{0, 1});
    }

    host::Child<host::CanvasGroup> group_{*this, "."};
    host::Child<host::Text> label_{*this, "Label"};
    host::ObjectRef speaker_;
    host::Sequence sequence_;
};

class StorySpeechBubbleView final : public GamePrismView {
    void Setup() override
    {
        // Hears of the bubbles of all entities, so this one view serves every speaker.
        Listen<IAnySpeechBubbleListener>([this](const GameEntity& bubble) {
            SpeechBubbleView& view = bubbles_.Pull();
            // The callback keeps a reference to the pooled view, which returns to the pool only
            // here.
            view.Say(bubble.speechBubble(), *bubble.rigidbody(), [this, &view] { bubbles_.Push(view); });
        });
    }

    Pool<SpeechBubbleView> bubbles_{[this] {
        return host::Instantiate(*host::FindTemplate("StorySpeechBubble"), &object()).get<SpeechBubbleView>();
    }};
};

HOST_BEHAVIOUR(SpeechBubbleView);
HOST_BEHAVIOUR(StorySpeechBubbleView);

} // namespace
