// League hint views: the bubble beside the league's button, and the ranks that roll through one of them.

#include "app/translate.h"
#include "calendar/events.h"
#include "events/boards/boards.h"
#include "events/leagues/league_rewards.h"
#include "events/leagues/leagues.h"
#include "host/scene/template.h"
#include "host/widgets/text.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

/// A drum of ranks, turned from the old one to the new one; that in the middle is lit.
class VanguardLeaguesRankUpdateBubbleAnimation final : public host::Behaviour {
public:
    // Sets the drum and the arrow to their starting state at once and returns the motion, which
    // the caller can play or complete.
    host::Tween Animate(const GameContext& game, const GameEntity& hint)
    {
        constexpr float kSecondsARank = 0.25f;
        const int32_t from = hint.rankChange().OldRank, to = hint.rankChange().NewRank;
        // A better rank is a smaller number, so the minimum is the best. The drum needs the whole
        // way between both ranks, whichever direction it turns.
        Fill(GetLeagueConfig(game, hint.leagueType()), std::min(from, to), std::max(from, to));
        TurnTo(float(from));
        arrow_->object().SetRotation(to < from ? 0 : 180);
        arrow_->object().SetScale(0);
        arrow_->color = to < from ? promotionColor_ : demotionColor_;
        // One rank would take 0.25 seconds and is raised to 0.5, four take 1, and twelve would
        // take 3 and are cut to 2.
        const float seconds = std::clamp(float(std::abs(to - from)) * kSecondsARank, 0.5f, 2.f);
        return host::Sequence(object())
            .Wait(0.5f)
            .Append(host::ScaleTo(arrow_->object(), 1, 0.25f).With(host::Ease::OutBack))
            .Join(host::Change(object(), float(from), float(to), seconds, [this](float rank) { TurnTo(rank); }));
    }

private:
    struct Item {
        int32_t rank;
        host::Text* plain;
        host::Text* lit;
    };

    void Describe(host::Fields& f) override { f("PromotionColor", promotionColor_)("DemotionColor", demotionColor_); }

    void Fill(const LeagueConfig& league, int32_t best, int32_t worst)
    {
        constexpr int32_t kAround = 2;
        // Both together, as the items point to texts of the destroyed children.
        drum_->DestroyChildren();
        items_.clear();
        // Two more ranks on either side keep the drum filled at its ends. A change from 8 to 5
        // makes ranks 3 to 10; one that ends at rank 1 has nothing above it.
        for (int32_t rank = std::max(1, best - kAround); rank <= std::min(kBoardSize, worst + kAround); ++rank) {
            host::Object& made = host::Instantiate(*host::FindTemplate("VanguardLeaguesRankUpdateItem"), drum_.get());
            const Item& item =
                items_.emplace_back(Item{rank, &made.GetChild<host::Text>("Plain"), &made.GetChild<host::Text>("Lit")});
            for (host::Text* text : {item.plain, item.lit}) text->SetText(Translate("Events", "RankX", rank));
            // Ranks that neither rise nor fall keep the colour of the template.
            if (const int32_t change = GetLeagueChangeValue(league, rank); change != 0)
                item.lit->color = change > 0 ? promotionColor_ : demotionColor_;
        }
    }
    void TurnTo(float rank)
    {
        constexpr float kStep = 50, kLitWithin = 0.5f, kLitScale = 0.2f;
        for (const Item& item : items_) {
            // With the drum at 6.75, rank 7 is 0.25 away: it sits at -12.5, half lit, at scale
            // 1.1. Rank 6 is 0.75 away and not lit at all.
            const float distance = float(item.rank) - rank;
            const float light = std::max(0.f, 1 - std::abs(distance) / kLitWithin);
            // The parent carries both texts, so they move and grow together, while only the lit
            // one fades.
            host::Object& line = *item.lit->object().parent();
            line.SetAnchoredPosition({0, -distance * kStep});
            line.SetScale(1 + kLitScale * light);
            item.lit->color.a = light;
        }
    }

    host::Child<host::Image> arrow_{*this, "Arrow"};
    host::Child<host::Object> drum_{*this, "Drum"};
    host::Color promotionColor_, demotionColor_;
    std::vector<Item> items_;
};

// A bubble that grows when its hint becomes visible and shrinks when it no longer is; `Show`
// handles both cases by asking the hint.
class VanguardLeaguesUpdateBubbleUiView final : public UiPrismView {
    void Setup() override
    {
        GameEntity& hint = *entity().gameEntityRef().get();
        button_->AddClickListener([this] { OpenMostRelevantEventPopup(contexts()); });
        content_->SetScale(0);
        Watch<IVisibleListener, IVisibleRemovedListener>(hint, [this, &hint] { Show(hint); });
    }
    void Show(GameEntity& hint)
    {
        constexpr float kSeconds = 0.5f;
        host::Sequence showing(object());
        // Set before any motion, so a bubble that is shrinking can't be tapped.
        button_->SetInteractable(hint.isVisible());
        if (!hint.isVisible()) {
            // The content is switched off only after it has shrunk, or the motion wouldn't be
            // seen.
            showing_ = showing.Append(host::ScaleTo(*content_, 0, kSeconds).With(host::Ease::InBack)).Call([this] {
                content_->SetActive(false);
            });
            return;
        }
        content_->SetActive(true);
        showing.Append(host::ScaleTo(*content_, 1, kSeconds).With(host::Ease::OutBack));
        // Only a bubble whose object has the rank animation rolls; any other one just grows.
        if (auto* ranks = object().get<VanguardLeaguesRankUpdateBubbleAnimation>()) {
            host::Tween roll = ranks->Animate(contexts().game, hint);
            // The roll is played once per hint: the flag is set when it has finished, and from
            // then on the drum goes straight to the new rank.
            if (hint.isSkipAnimation())
                roll.Complete();
            else
                showing.Append(roll).Call([&hint] { hint.isSkipAnimation(true); });
        }
        showing_ = showing;
    }

    host::Child<host::Object> content_{*this, "Content"};
    host::Child<PrismButton> button_{*this, "Hint"};
    Motion showing_;
};

HOST_BEHAVIOUR(VanguardLeaguesRankUpdateBubbleAnimation);
HOST_BEHAVIOUR(VanguardLeaguesUpdateBubbleUiView);

} // namespace
