/*
 * Turns odds into rows: ShowOdds sorts them, clears the parent and makes a row from the template
 * for each, and the row's behaviour cuts the percentage to length and tints its parts in the
 * rarity's colour.
 */
#include "gacha/odds.h"

#include "app/numbers.h"
#include "gacha/item_view.h"
#include "host/scene/template.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "ui/colors.h"

namespace {

class SummonLevelInfoRarityEntryVisual final : public host::Behaviour {
public:
    void Show(const RarityPercentage& share)
    {
        // With 4 decimals and 6 characters, a text of 12.3456% loses its sign, is cut to 12.345
        // and gets the sign back. Digits are dropped, not rounded, and a shorter text stays whole.
        std::string percentage = FormatRarityPercentage(share.Value, decimals_);
        percentage.pop_back(); // the sign is added again after the cut
        percentage_->SetText(percentage.substr(0, size_t(characters_)) + "%");
        rarity_->SetText(RarityName(share.Rarity));
        icon_->color = rarity_->color = percentage_->color = GetColor(share.Rarity);
    }

private:
    void Describe(host::Fields& fields) override { fields("Decimals", decimals_)("Characters", characters_); }

    host::Child<host::Image> icon_{*this, "Card"};
    host::Child<host::Text> rarity_{*this, "RarityText"};
    host::Child<host::Text> percentage_{*this, "PercentageText"};
    int32_t decimals_ = 4;
    int32_t characters_ = 6;
};

HOST_BEHAVIOUR(SummonLevelInfoRarityEntryVisual);

} // namespace

void ShowOdds(host::Object& parent, std::string_view rowTemplate, std::span<const RarityPercentage> odds)
{
    // The span is read-only, so a copy is sorted. Empty odds leave an empty parent.
    std::vector<RarityPercentage> rows(odds.begin(), odds.end());
    std::ranges::sort(rows, {}, &RarityPercentage::Rarity);
    parent.DestroyChildren();
    for (const RarityPercentage& share : rows)
        host::Instantiate(*host::FindTemplate(rowTemplate), &parent)
            .get<SummonLevelInfoRarityEntryVisual>()
            ->Show(share);
}
