/*
 * Draws an item, slot or package into a template piece by piece, with a function or view for each
 * aspect, such as picture, level, stars or buttons. A view gets its entity through the base class,
 * finds its children by name and fills them in Setup. What may change on screen goes through
 * Watch, whose callback reads the present state and draws it anew, so that the first run and later
 * ones share one path. Views that animate keep a remembered value to tell these apart. Taps set a
 * flag or call a function of the game; no view changes a level or count itself.
 */
#include "ages/unit_picture.h"
#include "app/strings.h"
#include "app/translate.h"
#include "config/companions_config.h"
#include "gacha/gacha.h"
#include "gacha/item_view.h"
#include "gacha/screens.h"
#include "gacha/slots.h"
#include "host/data/enum_names.h"
#include "host/widgets/text.h"
#include "host/world/puppet.h"
#include "ui/button.h"
#include "ui/colors.h"
#include "ui/default_colors.h"
#include "ui/destroy.h"

// The component on the object decides how the item is drawn, and an Image wins. It needs an item
// with gacha item data, the other two need a companion config. Both are read unchecked, so
// template and item have to match.
void ShowPicture(host::Object& picture, const GameEntity& item)
{
    if (auto* image = picture.get<host::Image>()) {
        image->sprite = item.gachaItemData()->Icon;
        return;
    }
    const UnitConfig& unit = *item.companionConfig()->UnitConfig;
    if (auto* fitted = picture.get<UnitPicture>()) {
        fitted->Show(unit, true);
        fitted->ComeToLife();
    }
    if (auto* puppet = picture.get<host::Puppet>())
        puppet->SetUnit(host::NameInRig(unit.UnitPrefab), host::Side::Player);
}

void ShowCardOfRarity(host::Object& parent, Rarity rarity)
{
    // The enum's name is part of the sprite's name: Rarity::Epic gives ui/parts/card-epic and
    // ui/parts/crest-epic. RarityName uses it as a translation key, so a renamed rarity needs new
    // sprites and texts.
    const std::string name = ToLower(host::EnumName(rarity));
    if (host::Object* card = parent.FindChild("Card"))
        card->get<host::Image>()->sprite = host::Sprite::Find("ui/parts/card-" + name);
    if (host::Object* crest = parent.FindChild("Crest")) {
        crest->SetActive(rarity != Rarity::Common);
        crest->get<host::Image>()->sprite = host::Sprite::Find("ui/parts/crest-" + name);
    }
}

std::string ItemName(const GameEntity& item)
{
    return item.isCompanion() ? item.companionConfig()->UnitConfig->UnitName.Text() : item.gachaItemData()->Name.Text();
}

std::string RarityName(Rarity rarity) { return Translate("General", host::EnumName(rarity)); }

void ShowProgress(host::Object& bar, const GameEntity& counted)
{
    const bool isFull = counted.isMaxed();
    // The casts prevent an integer division, where 7 of 10 would give 0 and not 0.7. Surplus
    // copies stop at a full bar: 12 of 10 fills it to 1, while the label still reads 12/10.
    bar.GetChild<host::Image>("Fill").fillAmount =
        isFull ? 1 : std::min(1.f, float(counted.count()) / float(counted.maxCount()));
    bar.GetChild<host::Text>("Label").SetText(isFull ? Translate("General", "max")
                                                     : host::Format("{0}/{1}", counted.count(), counted.maxCount()));
}

namespace {

/// For a product that isn't an item itself, the picture is that of its reward.
class GachaIconUiView final : public GachaItemView {
    void Setup() override
    {
        // When neither the item nor a reward has the data, the picture stays as the template has
        // it.
        const GameEntity* shown = item().hasGachaItemData() ? &item() : item().rewardOr(nullptr).get();
        if (shown && shown->hasGachaItemData()) ShowPicture(*picture_, *shown);
    }
    host::Child<host::Object> picture_{*this, "Picture"};
};

/// Name and description, where the template has a place for them.
class GachaTextUiView final : public GachaItemView {
    void Setup() override
    {
        title_->SetText(ItemName(item()));
        // The title copes with companions, but the description needs gacha item data. A template
        // for an entity without that has to leave this child out.
        if (description_) description_->SetText(item().gachaItemData()->Description.Text());
    }
    host::Child<host::Text> title_{*this, "Title"};
    host::Child<host::Text> description_{*this, "Description", host::kOptional};
};

/// A new level lands with a punch of the picture and a flash behind it.
class LevelUiView final : public GachaItemView {
    void Setup() override
    {
        // Set before Watch, so that the first run finds no difference and a view that has just
        // opened doesn't celebrate.
        shown_ = item().level();
        Watch<ILevelListener>(item(), [this] {
            level_->SetText(Translate("General", "Level", item().level()));
            // The exchange stores the new level and returns the old one. From 4 to 5 it compares 4
            // with 5 and celebrates; another report of 5 finds them equal and stays quiet.
            if (std::exchange(shown_, item().level()) != item().level()) Celebrate();
        });
    }
    void Celebrate()
    {
        // Everything is inserted at 0 and so starts together. The tweens name only their targets,
        // so the start values have to be set before them.
        host::Sequence steps(object());
        for (host::Object* punched : {picture_.get(), &level_->object()}) {
            punched->SetScale(1.2f);
            steps.Insert(0, host::ScaleTo(*punched, 1, 0.25f).With(host::Ease::OutBack));
        }
        if (flash_) {
            flash_->color.a = 1;
            flash_->object().SetScale(0.4f);
            steps.Insert(0, host::ScaleTo(flash_->object(), 1.4f, 0.4f))
                .Insert(0, host::FadeTo(*flash_, 0, 0.4f).With(host::Ease::InQuad));
        }
        celebration_ = steps;
    }
    host::Child<host::Text> level_{*this, "Level"};
    host::Child<host::Object> picture_{*this, "Picture"};
    host::Child<host::Image> flash_{*this, "Flash", host::kOptional};
    int32_t shown_ = 0;
    Motion celebration_;
};

class GachaProgressUiView final : public GachaItemView {
    void Setup() override
    {
        Watch<ICountListener, IMaxCountListener>(item(), [this] { ShowProgress(*bar_, item()); });
    }
    host::Child<host::Object> bar_{*this, "Progress"};
};

class GachaProgressBarUpgradePossibleUiView final : public GachaItemView {
    void Setup() override
    {
        // Gaining and losing the flag are separate events. Without the second, the bar would stay
        // green after the flag has gone.
        Watch<IUpgradePossibleListener, IUpgradePossibleRemovedListener>(item(), [this] {
            const bool isPossible = item().isUpgradePossible();
            fill_->color = isPossible ? DefaultColors::Green : DefaultColors::LightGrey;
            if (arrow_) arrow_->SetActive(isPossible);
        });
    }
    host::Child<host::Image> fill_{*this, "Progress/Fill"};
    host::Child<host::Object> arrow_{*this, "UpgradeArrow", host::kOptional};
};

/// At the last level it offers the ascension. The collection's own view answers that tap.
class GachaUpgradeButtonUiView final : public GachaItemView {
    void Setup() override
    {
        button_->AddClickListener([this] {
            // Asked at the tap, because the button is also on when only the ascension is possible.
            // Then there is no upgrade to claim.
            if (item().isUpgradePossible()) item().isClaim(true);
        });
        if (auto* repeat = button_->object().get<ClickHelperView>())
            repeat->AddStopCondition([this] { return !isLinked() || !item().isUpgradePossible(); });
        Watch<IUpgradePossibleListener, IUpgradePossibleRemovedListener, IAscensionPossibleListener,
              IAscensionPossibleRemovedListener>(item(), [this] { Show(); });
    }
    void Show()
    {
        constexpr host::Color kOffText = host::Color::Hex(0xAEB5C9);
        const bool isOn = item().isUpgradePossible() || item().isAscensionPossible();
        button_->SetInteractable(isOn);
        face_->color = isOn ? DefaultColors::Blue : DefaultColors::DarkGrey;
        label_->color = isOn ? host::kWhite : kOffText;
        label_->SetKey(item().isAscensionPossible() ? "Boosts/Ascend" : "General/Upgrade");
    }
    host::Child<PrismButton> button_{*this, "UpgradeButton"};
    host::Child<host::Image> face_{*this, "UpgradeButton/Face"};
    host::Child<host::Text> label_{*this, "UpgradeButton/Label"};
};

/// Stands on a popup, which it closes.
class GachaEquipButtonUiView final : public GachaItemView {
    void Setup() override
    {
        button_->AddClickListener([this] {
            entity().isOpen(false);
            ToggleEquip(item());
        });
        // Colour and label are read once: a tap closes the popup, so they needn't follow the
        // change it makes.
        face_->color = item().isEquipped() ? DefaultColors::Red : DefaultColors::Blue;
        label_->SetKey(item().isEquipped() ? "General/Remove" : "Items/Equip");
    }
    host::Child<PrismButton> button_{*this, "EquipButton"};
    host::Child<host::Image> face_{*this, "EquipButton/Face"};
    host::Child<host::Text> label_{*this, "EquipButton/Label"};
};

class GachaEquippedView final : public GachaItemView {
    void Setup() override
    {
        Watch<IEquippedListener, IEquippedRemovedListener>(item(), [this] {
            label_->SetActive(item().isEquipped());
            dimmed_->alpha = item().isEquipped() ? 0.5f : 1;
        });
    }
    host::Child<host::Object> label_{*this, "EquippedLabel"};
    host::Child<host::CanvasGroup> dimmed_{*this, "Dimmed"};
};

/// For a slot: "Filled", with the "Picture" in it, shows while the slot holds something. A new item pops in.
class GachaSlotView final : public GachaItemView {
    void Setup() override
    {
        Watch<IItemInSlotListener, IItemInSlotRemovedListener>(item(), [this] {
            // Null for an empty slot. The picture then keeps its old content, unseen within the
            // hidden "Filled".
            const GameEntity* held = ItemIn(item());
            filled_->SetActive(held);
            if (held) ShowPicture(*picture_, *held);
            // The first run shows what the slot already held and ends here; later ones go on to
            // the pop. The drawing has to stand above this return, or a new screen would show the
            // bare template.
            if (!std::exchange(isShown_, true)) return;
            filled_->SetScale(0.5f);
            pop_ = host::ScaleTo(*filled_, 1, 0.3f).With(host::Ease::OutBack);
        });
    }
    host::Child<host::Object> filled_{*this, "Filled"};
    host::Child<host::Object> picture_{*this, "Picture"};
    bool isShown_ = false;
    Motion pop_;
};

/// Keeps the list in the order of the items' `Index`, in whatever order the entries get theirs.
class GachaSortingUiView final : public GachaItemView {
    void Setup() override
    {
        // Each entry sorts the whole list when its own index arrives, so the last one to get an
        // index leaves everything in order.
        Watch<IIndexListener>(item(), [this] { SortList(); });
    }
    // Siblings may be asked before they are linked or have an index. INT32_MAX keeps them at the
    // end until their own turn comes.
    int32_t index() const { return isLinked() && entity().gameEntityRef() ? item().indexOr(INT32_MAX) : INT32_MAX; }
    void SortList() const
    {
        // Gathered first, because SetLastSibling reorders the very children this loop runs
        // through. Children without this view aren't moved and end up in front.
        std::vector<const GachaSortingUiView*> entries;
        for (const auto& sibling : object().parent()->children())
            if (const auto* entry = sibling->get<GachaSortingUiView>()) entries.push_back(entry);
        if (std::ranges::is_sorted(entries, {}, &GachaSortingUiView::index)) return;
        std::ranges::stable_sort(entries, {}, &GachaSortingUiView::index);
        // Sending one after the other to the end builds the order: indexes 2, 0, 1 are sorted to
        // 0, 1, 2, and 2 is moved last, so it stands last.
        for (const GachaSortingUiView* entry : entries) entry->object().SetLastSibling();
    }
};

/// "EmptyHint" stands in the place of the entries until their "Parent" has one.
class EmptyListHintView final : public host::Behaviour, public host::ILateFrame {
    void Describe(host::Fields& fields) override { fields("Parent", parentName_); }
    void OnLateFrame() override
    {
        if (!parent_) parent_ = &object().GetChild(parentName_);
        // Asked anew in each frame, so neither adding nor removing an entry has to be reported
        // here. Any child of the parent counts as an entry.
        hint_->SetActive(parent_->children().empty());
    }
    host::Child<host::Object> hint_{*this, "EmptyHint"};
    std::string parentName_;
    host::Object* parent_ = nullptr;
};

class RarityTextUiView final : public GachaItemView {
    void Setup() override
    {
        text_->SetText(RarityName(item().rarity()));
        text_->color = GetColor(item().rarity());
    }
    host::Child<host::Text> text_{*this, "RarityText"};
};

/// Tints the children that "Graphics" names, and picks card and crest.
class RarityUiView final : public GachaItemView {
    void Describe(host::Fields& fields) override { fields("Graphics", graphics_); }
    void Setup() override
    {
        ShowCardOfRarity(object(), item().rarity());
        // GetChild gives a reference, not a pointer to test as FindChild does, so the names in the
        // list have to exist in the template.
        for (const std::string& name : graphics_)
            object().GetChild<host::Graphic>(name).color = GetColor(item().rarity());
    }
    std::vector<std::string> graphics_;
};

/// One for each ascension. The newest one drops in, after an ascension and in its preview.
class StarView final : public GachaItemView {
    void Describe(host::Fields& fields) override { fields("IsUpgradePreview", isUpgradePreview_); }
    void Setup() override
    {
        shown_ = item().ascensionLevelOr(0);
        // A preview shows one star more than the item has and watches nothing. At ascension 2 this
        // is Show(3) while `shown_` is still 2, which lets the third star drop.
        if (isUpgradePreview_) return Show(shown_ + 1);
        Watch<IAscensionLevelListener>(item(), [this] { Show(item().ascensionLevelOr(0)); });
    }
    void Show(int32_t count)
    {
        for (int32_t i = 0; const auto& star : stars_->children()) {
            star->SetActive(i++ < count);
            // `i` is already raised here, so it equals `count` at the last lit star. When `count`
            // equals `shown_`, as in the first run of Watch, nothing drops.
            if (i != count || count == shown_) continue;
            // Scale 0 hides the star during the delay of 0.25 s; then it shrinks from 3.5 to 1.
            star->SetScale(0);
            drop_ = host::Change(*star, 3.5f, 1, 0.3f, [&dropping = *star](float scale) { dropping.SetScale(scale); })
                        .With(host::Ease::OutBack)
                        .After(0.25f);
        }
        shown_ = count;
    }
    host::Child<host::Object> stars_{*this, "Stars"};
    bool isUpgradePreview_ = false;
    int32_t shown_ = 0;
    Motion drop_;
};

/// "OpenButton" opens the popup that "Details" names: about the item, or about what the slot holds. A companion on a
/// mission has none, because it could be equipped there.
class OpenGachaDetailsUiView final : public GachaItemView {
    void Describe(host::Fields& fields) override { fields("Details", details_); }
    void Setup() override
    {
        button_->AddClickListener([this] {
            GameEntity* shown = item().isGachaSlot() ? ItemIn(item()) : &item();
            if (shown && !shown->hasAssignedMission()) OpenDetails(contexts().ui, details_, *shown);
        });
    }
    host::Child<PrismButton> button_{*this, "OpenButton"};
    std::string details_;
};

/// A preview ends with its popup; an item that the player owns stays.
class GachaPreviewUiView final : public UiPrismView {
    void Setup() override {}
    void Cleanup() override
    {
        // The item may be gone before its popup, hence the fallback to null.
        GameEntity* shown = entity().gameEntityRefOr(nullptr).get();
        if (shown && shown->isPreview()) DestroyWithChildren(*shown);
    }
};

HOST_BEHAVIOUR(GachaIconUiView);
HOST_BEHAVIOUR(GachaTextUiView);
HOST_BEHAVIOUR(LevelUiView);
HOST_BEHAVIOUR(GachaProgressUiView);
HOST_BEHAVIOUR(GachaProgressBarUpgradePossibleUiView);
HOST_BEHAVIOUR(GachaUpgradeButtonUiView);
HOST_BEHAVIOUR(GachaEquipButtonUiView);
HOST_BEHAVIOUR(GachaEquippedView);
HOST_BEHAVIOUR(GachaSlotView);
HOST_BEHAVIOUR(GachaSortingUiView);
HOST_BEHAVIOUR(EmptyListHintView);
HOST_BEHAVIOUR(RarityTextUiView);
HOST_BEHAVIOUR(RarityUiView);
HOST_BEHAVIOUR(StarView);
HOST_BEHAVIOUR(OpenGachaDetailsUiView);
HOST_BEHAVIOUR(GachaPreviewUiView);

} // namespace
