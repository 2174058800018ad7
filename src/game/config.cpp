/*
 * Loads the config records by name and hands most of them to the game context, where features read
 * them. A few more are loaded only to prove that they can be, and one rule that spans two configs
 * is checked at the end. A missing file or a broken rule throws host::DataError, which ends the
 * initialisation at that point. When the game's own systems start, WorldFeature puts the world
 * record into the context again.
 */
#include "game/config.h"

#include "ads/ad_config.h"
#include "analytics/metric_service_config.h"
#include "app/links.h"
#include "app/logging_config.h"
#include "backend/backend_config.h"
#include "backend/local/rivals.h"
#include "backend/player.h"
#include "config/active_skills_config.h"
#include "config/battle_config.h"
#include "config/card_collection_config.h"
#include "config/companions_config.h"
#include "config/event_configs.h"
#include "config/event_feature_config.h"
#include "config/evolve_config.h"
#include "config/fortune_wheel_config.h"
#include "config/missions_config.h"
#include "config/quests_config.h"
#include "config/reward_conversion_config.h"
#include "config/rune_config.h"
#include "config/shop_config.h"
#include "config/tasks_config.h"
#include "config/unit_skills_config.h"
#include "config/world_config.h"
#include "ecs/bases.h"
#include "host/data/files.h"
#include "host/draw/icons.h"
#include "host/errors.h"
#include "platform/remote_config_data.h"
#include "sound/audio_config.h"
#include "ui/colors.h"
#include "ui/main_canvas.h"
#include "ui/notifications.h"

namespace {

/// What is loaded stays loaded, so a component can point at it.
template <class T>
void Load(GameContext& game, const char* name, GameEntity& (GameContext::*set)(const T*))
{
    // The name becomes a path, so "ShopConfig" is looked for as config/ShopConfig.json among the
    // assets. Testing first lets the error give the plain name of the config.
    if (!std::filesystem::exists(host::AssetPath("config/" + std::string(name) + ".json")))
        throw host::DataError("Config not found: " + std::string(name));
    (game.*set)(host::LoadConfig<T>(name).get());
}

} // namespace

// Has to run before anything reads a config from the context. A throw leaves all the steps below
// it undone.
void ConfigInitializeSystem::Initialize()
{
    // The record type is deduced from the setter, and the name only picks the file. A name paired
    // with the wrong setter still compiles, and the file would then be read as the wrong record.
    Load(game, "RemoteConfigServiceConfig", &GameContext::SetRemoteConfigServiceConfig);
    Load(game, "WorldConfig", &GameContext::SetWorldConfig);
    Load(game, "ServerTimeConfig", &GameContext::SetServerTimeConfig);
    Load(game, "UnitSkillsConfig", &GameContext::SetUnitSkillsConfig);
    Load(game, "TasksConfig", &GameContext::SetTasksConfig);
    Load(game, "BackendsConfig", &GameContext::SetBackendsConfig);
    Load(game, "LoggingConfig", &GameContext::SetLoggingConfig);
    Load(game, "BattleSpeedConfig", &GameContext::SetBattleSpeedConfig);
    Load(game, "MissionsConfig", &GameContext::SetMissionsConfig);
    Load(game, "EventConfigs", &GameContext::SetEventConfigs);
    Load(game, "FortuneWheelConfig", &GameContext::SetFortuneWheelConfig);
    Load(game, "MainCanvasConfig", &GameContext::SetMainCanvasConfig);
    Load(game, "MetricServiceConfig", &GameContext::SetMetricServiceConfig);
    Load(game, "EvolveConfig", &GameContext::SetEvolveConfig);
    Load(game, "RelicCollectionConfig", &GameContext::SetRelicCollectionConfig);
    Load(game, "RuneConfig", &GameContext::SetRuneConfig);
    // A record that is already there is kept instead of being set a second time.
    if (!game.hasAudioConfig()) Load(game, "AudioConfig", &GameContext::SetAudioConfig); // the consent pages sound, too
    Load(game, "CompanionsConfig", &GameContext::SetCompanionsConfig);
    Load(game, "NotificationFeatureConfig", &GameContext::SetNotificationFeatureConfig);
    Load(game, "EventFeatureConfig", &GameContext::SetEventFeatureConfig);
    Load(game, "CardCollectionConfig", &GameContext::SetCardCollectionConfig);
    Load(game, "DamageColorsConfig", &GameContext::SetDamageColorsConfig);
    // Not the LoggingConfig from further up: the file and the setter both differ from it by the
    // final "s".
    Load(game, "LoggingConfigs", &GameContext::SetLoggingConfigs);
    Load(game, "ShopConfig", &GameContext::SetShopConfig);
    Load(game, "AdConfig", &GameContext::SetAdConfig);
    Load(game, "UiColorConfigs", &GameContext::SetUiColorConfigs);
    Load(game, "ActiveSkillsConfig", &GameContext::SetActiveSkillsConfig);
    Load(game, "RewardConversionConfig", &GameContext::SetRewardConversionConfig);

    // Features fetch these themselves, some only after weeks. A broken one must stop the game now.
    links();
    // The results of these calls are dropped, since the call itself is the test. The records stay
    // loaded, so a feature that asks later gets what was read here.
    nameFilter();
    rivalsConfig();
    host::FindIcon("sprite", "coin");
    host::LoadConfig<QuestCollectionConfig>("QuestCollectionConfig");
    host::LoadConfig<SlayerSeasonQuestsConfig>("SlayerSeasonQuestsConfig");
    // Two files share the type UnitConfig, so it takes the name as well as the type to tell a
    // record.
    host::LoadConfig<UnitConfig>("ChampionUnitConfig");
    host::LoadConfig<UnitConfig>("Necromancy_Zombie");

    // Reads two records that were set above, so it must stay below both loads. With a MaxLevel of
    // 50, 50 rows pass and 49 throw; surplus rows are accepted.
    if (std::ssize(game.companionsConfig()->CompanionItemSummoningSheetConfig) <
        game.worldConfig()->Dungeons.BossesConfig.MaxLevel)
        throw host::DataError(
            "CompanionsConfig: CompanionItemSummoningSheetConfig needs a row for each level of the bosses");
}

namespace {

struct WorldConfigsInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    // Replace and not Set, because ConfigInitializeSystem has already given the context this
    // component.
    void Initialize() override { game.ReplaceWorldConfig(host::LoadConfig<WorldConfig>("WorldConfig").get()); }
};

} // namespace

WorldFeature::WorldFeature(Contexts& contexts) { Add<WorldConfigsInitializeSystem>(contexts); }
