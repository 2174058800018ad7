#include "shop/store/purchases.h"

#include "analytics/tracking_service.h"
#include "app/barriers.h"
#include "app/prism_product.h"
#include "app/translate.h"
#include "config/iap_ids.h"
#include "currency/products.h"
#include "ecs/bases.h"
#include "home/info_messages.h"
#include "host/clock.h"
#include "host/log.h"
#include "savegame/changes.h"
#include "savegame/records/savegame.h"
#include "savegame/saving.h"
#include "season/pass.h"
#include "shop/store/iap_service.h"
#include "sound/audio.h"
#include "sound/audio_config.h"

namespace {

/// How long a store that doesn't answer may block the screen.
constexpr int32_t kTimeOutSeconds = 5;
constexpr double kSecondsBetweenConnections = 30;
/// A claim passes from the product to its rewards, to what they give and to its record. Each step may take a frame,
/// where its system runs earlier than the one before.
constexpr int kFramesToSettle = 4;

/// Goods on their way to the player, one product at a time.
struct Deliveries {
    struct Delivery {
        int32_t iapId = 0;
        std::optional<int64_t> number; ///< none: restored
        int frames = 0;
    };
    std::optional<Delivery> current;
    std::vector<int32_t> restored;
};

std::string ReasonOf(const std::exception_ptr& failure)
{
    try {
        std::rethrow_exception(failure);
    } catch (const std::exception& error) {
        return error.what();
    }
}

/// Whether it is paid, but the player doesn't have its goods yet.
bool IsOwed(const GameContext& game, const host::Store::Purchase& purchase)
{
    return !game.iapSavegame()->GrantedPurchases.contains(purchase.Number);
}

/// Goods of an event stay with the store until server time shows which event runs, or can't be had; a season pass,
/// until there is a season for it; and goods that this version doesn't sell, until another version does.
bool CanDeliver(GameContext& game, int32_t iapId)
{
    const GameEntity* product = game.GetEntityWithIapId(iapId);
    if (!product) return false;
    const bool isPass = iapId == IapIds::SlayerWeekPass0;
    if (!isPass && !product->hasOfferType(OfferType::Event)) return true;
    const bool areEventsKnown = game.serverTimeFeatureEntity()->hasServerTimeStatus() || game.isOfflineError();
    return areEventsKnown && (!isPass || CanGrantSlayerPass(game));
}

struct IapIdInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        InstallIapServices(contexts.service);
        for (const host::Store::Product& product : contexts.service.iapIdService()->products())
            game.CreateEntity().AddIapId(product.IapId);
        contexts.service.isIapStartInitialize(true);
    }
};

/// Once the store answers, products get their prices, and lasting products are restored. Until then it is asked again
/// and again.
struct IapServiceInitializeSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        ServiceContext& services = contexts.service;
        const double now = host::clock().unscaledTime();
        const bool isTurn = services.isIapStartInitialize() || now >= retryTime_;
        if (isTurn && !connecting_ && !game.isIapServiceInitialized())
            connecting_ = services.iapService()->Initialize();
        services.isIapStartInitialize(false);
        if (!connecting_ || !connecting_.isOver()) return;
        const host::Task<> answer = std::exchange(connecting_, {});
        if (answer.isFailed()) {
            const std::string reason = ReasonOf(answer.error());
            const bool isFirst = std::exchange(retryTime_, now + kSecondsBetweenConnections) == kNever;
            if (isFirst) host::log().Warning("No store: " + reason);
            return;
        }

        game.isIapServiceInitialized(true);
        for (const host::Store::Product& product : services.iapIdService()->products()) {
            GameEntity& entity = ProductOf(game, product.IapId);
            entity.ReplaceIapMetaData(std::make_shared<IapMetadata>(MetadataOf(product)));
            entity.isIapPurchasePossible(true);
        }
        services.iapServiceEntity()->isTryRestorePurchases(true);
    }
    host::Task<> connecting_;
    static constexpr double kNever = std::numeric_limits<double>::infinity();
    double retryTime_ = kNever;
};

/// Blocks the screen from the tap to the store's answer.
struct IapPurchaseSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        for (GameEntity& product : wanted_) Begin(product);
        GameEntity* processing = game.iapPurchaseProcessingEntity();
        if (answer_ && answer_.isOver()) {
            if (answer_.isFailed()) TellOfFailure(ReasonOf(answer_.error()));
            answer_ = {};
        }
        if (!processing) return;
        processing->isPausedTimer(store().isAskingPlayer()); // the player may take any time
        const bool isTimedOut = !processing->hasTimer();
        if (isTimedOut) contexts.service.trackingService()->TrackIAPTimeOut(kTimeOutSeconds);
        if (isTimedOut || (!answer_ && !IsGoodsAwaited())) game.isIapPurchaseProcessing(false);
    }
    void Begin(const GameEntity& product)
    {
        const bool isStoreSilent = answer_ && !game.isIapPurchaseProcessing(); // since an earlier purchase
        // Also for a request that is refused: its button waits for the end.
        game.isIapPurchaseProcessing(true);
        game.iapPurchaseProcessingEntity()->ReplaceTimer(kTimeOutSeconds);
        if (isStoreSilent) {
            game.isIapPurchaseProcessing(false);
            return TellOfFailure("an earlier one still waits for the store");
        }
        if (answer_ || !product.isIapPurchasePossible() || product.isHidden() || IsGoodsAwaited(product.iapId()))
            return;
        app.isSavegameWrite(true); // otherwise the next write may come after the delivery
        answer_ = store().Purchase(product.iapId());
    }
    void TellOfFailure(const std::string& reason)
    {
        host::log().Warning("Purchase failed: " + reason);
        ShowInfoMessage(contexts, Translate("General/Fail"), Translate("Shop/PurchaseFailed"));
    }
    /// Goods that can't be delivered yet only block another purchase of the same product.
    bool IsGoodsAwaited(std::optional<int32_t> wanted = {}) const
    {
        return std::ranges::any_of(store().pending(), [&](const host::Store::Purchase& purchase) {
            return IsOwed(game, purchase) && (purchase.ProductId == wanted || CanDeliver(game, purchase.ProductId));
        });
    }
    IIapPurchaseService& store() const { return *contexts.service.iapPurchaseService(); }

    ecs::Group<GameEntity>& wanted_ = game.GetGroup(ecs::AllOf(GameMatcher::IapId(), GameMatcher::IapPurchase()));
    host::Task<bool> answer_;
};

/// Goods that came to a progress that is given up stay with the store, which brings them again after the restart.
struct IapConfirmSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        IapSavegame& record = *game.iapSavegame();
        if (record.purchasesOnDisk.empty() || !game.isIapServiceInitialized() || IsProgressAbandoned(contexts)) return;
        for (const int64_t number : std::exchange(record.purchasesOnDisk, {})) {
            try {
                contexts.service.iapPurchaseService()->Confirm(number);
                record.GrantedPurchases.erase(number);
            } catch (const std::exception& error) { // tried again after the next write
                host::log().Warning("Purchase not confirmed: " + host::Log::FullText(error));
            }
        }
    }
};

/// Asks the store for the lasting products that the player has bought.
struct RestorePurchaseSystem final : FrameSystem {
    RestorePurchaseSystem(Contexts& all, std::shared_ptr<Deliveries> shared) : FrameSystem(all), deliveries_(shared) {}
    void Execute() override
    {
        ServiceEntity& service = *contexts.service.iapServiceEntity();
        if (!service.isTryRestorePurchases()) return;
        if (!game.isIapServiceInitialized()) {
            contexts.service.isIapStartInitialize(true);
            service.isTryRestorePurchases(false);
            app.CreateEntity().AddIapRestorePurchasesFail("The store isn't initialized");
            return;
        }
        game.isIapRestorePurchasesProcessing(true);
        if (!answer_) answer_ = contexts.service.iapRestorePurchasesService()->Restore();
        if (!answer_.isOver()) return;

        if (answer_.isDone()) {
            deliveries_->restored = answer_.result();
            app.CreateEntity().isIapRestorePurchasesSuccess(true);
        } else {
            app.CreateEntity().AddIapRestorePurchasesFail(ReasonOf(answer_.error()));
        }
        answer_ = {};
        service.isTryRestorePurchases(false);
        game.isIapRestorePurchasesProcessing(false);
    }
    const std::shared_ptr<Deliveries> deliveries_;
    host::Task<std::vector<int32_t>> answer_;
};

/// The game itself asks once at each start: that first answer shows no message.
struct RestorePurchaseResultsSystem final : AppReaction {
    explicit RestorePurchaseResultsSystem(Contexts& all)
        : AppReaction(all, Gained(AppMatcher::IapRestorePurchasesSuccess()),
                      Gained(AppMatcher::IapRestorePurchasesFail()))
    {}
    void Execute(AppEntities answers) override
    {
        if (game.isIapServiceInitialized() && !std::exchange(hasStoreAnswered_, true)) return;
        const bool isSuccess = answers.back()->isIapRestorePurchasesSuccess();
        auto message = std::make_shared<InfoMessagePopupData>();
        message->Title = Translate(isSuccess ? "General/Success" : "General/Fail");
        message->Body = Translate(isSuccess ? "InfoMessages/RestoringPurchaseSuccessBody"
                                            : "InfoMessages/RestoringPurchaseFailBody");
        message->ButtonText = Translate("General/Dismiss");
        ui.CreateEntity().AddInfoMessage(std::move(message));
    }
    bool hasStoreAnswered_ = false;
};

struct IapClaimSystem final : FrameSystem {
    IapClaimSystem(Contexts& all, std::shared_ptr<Deliveries> shared) : FrameSystem(all), deliveries_(shared) {}
    void Execute() override
    {
        if (deliveries_->current || !app.isAppSystemsInitialized()) return;
        const std::optional<Deliveries::Delivery> owed = next();
        if (!owed || IsProgressAbandoned(contexts)) return;
        deliveries_->current = owed;
        GameEntity& product = ProductOf(game, owed->iapId);
        product.isPending(true);
        product.isClaim(true);
    }
    std::optional<Deliveries::Delivery> next()
    {
        for (const host::Store::Purchase& purchase : contexts.service.iapPurchaseService()->pending())
            if (IsOwed(game, purchase) && CanDeliver(game, purchase.ProductId))
                return {{purchase.ProductId, purchase.Number}};
        std::erase_if(deliveries_->restored,
                      [&](int32_t iapId) { return IsBought(game, iapId) || !CanDeliver(game, iapId); });
        if (deliveries_->restored.empty()) return std::nullopt;
        return {{deliveries_->restored.front(), std::nullopt}};
    }
    const std::shared_ptr<Deliveries> deliveries_;
};

struct IapSavegameSystem final : FrameSystem {
    IapSavegameSystem(Contexts& all, std::shared_ptr<Deliveries> shared) : FrameSystem(all), deliveries_(shared) {}
    void Execute() override
    {
        IapSavegame& record = *game.iapSavegame();
        for (const GameEntity& product : claimed_) record.BoughtIapIds.insert(product.iapId()); // gifts count too
        for (AppEntity& told : successes_) told.isDestroyed(true);
        if (!deliveries_->current || ++deliveries_->current->frames < kFramesToSettle) return;

        const Deliveries::Delivery delivery = *std::exchange(deliveries_->current, std::nullopt);
        GameEntity& product = ProductOf(game, delivery.iapId);
        product.isPending(false);
        app.CreateEntity().AddIapPurchaseSuccess(product);
        if (!delivery.number) return;
        record.GrantedPurchases.insert(*delivery.number);
        NoteChange(*app.savegame());
        contexts.service.iapPurchaseService()->OnPurchaseSuccess(delivery.iapId);
        AudioHelper::PlaySfx(game.audioConfig()->SfxConfig.Purchase);
    }
    const std::shared_ptr<Deliveries> deliveries_;
    ecs::Group<GameEntity>& claimed_ = game.GetGroup(ecs::AllOf(GameMatcher::IapId(), GameMatcher::Claim()));
    ecs::Group<AppEntity>& successes_ = app.GetGroup(AppMatcher::IapPurchaseSuccess());
};

} // namespace

IapFeature::IapFeature(Contexts& contexts)
{
    const auto deliveries = std::make_shared<Deliveries>();
    Add<IapIdInitializeSystem>(contexts);
    Add<IapServiceInitializeSystem>(contexts);
    Add<IapPurchaseSystem>(contexts);
    Add<IapConfirmSystem>(contexts);
    Add<RestorePurchaseSystem>(contexts, deliveries);
    Add<RestorePurchaseResultsSystem>(contexts);
    contexts.app.beforeGameBarrier()->Add<IapClaimSystem>(contexts, deliveries);
    contexts.app.afterGameBarrier()->Add<IapSavegameSystem>(contexts, deliveries);
}
