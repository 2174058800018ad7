/*
 * Opens the details window that fits a reward's kind. The first component found on the reward
 * decides, in the order card, skill, companion item, and a reward with none of them opens nothing
 * and gives false. For a skill, the entity the player owns is shown if there is one; otherwise a
 * preview entity is built from the skill's config.
 */
#include "collections/previews.h"

#include "collections/cards/cards.h"
#include "collections/companions/items.h"
#include "config/active_skills_config.h"
#include "gacha/gacha.h"
#include "gacha/screens.h"
#include "skills/active/active_skills.h"

namespace {

GameEntity& GetSkillOrPreview(GameContext& game, ActiveSkill skill)
{
    // An owned skill comes first, so the window shows the player's own entity rather than a fresh
    // preview.
    if (GameEntity* owned = game.GetEntityWithActiveSkillProxy(skill)) return *owned;
    return CreatePreview(game, GetActiveSkillConfig(game, skill), game.activeSkillsConfig()->SkillUpgradeConfig,
                         GachaType::Skills);
}

} // namespace

bool TryOpenRewardPreview(const GameEntity& reward)
{
    Contexts& contexts = reward.context().contexts();
    GameContext& game = contexts.game;
    if (reward.hasCardType())
        OpenDetails(contexts.ui, "CardPreviewUiView", GetCardOrPreview(game, reward.cardType()));
    else if (reward.hasSkillType())
        OpenDetails(contexts.ui, "SkillPreviewUiView", GetSkillOrPreview(game, reward.skillType()));
    else if (reward.hasCompanionItemId())
        OpenDetails(contexts.ui, "CompanionItemPreviewUiView", GetItemOrPreview(game, reward.companionItemId()));
    else
        return false;
    return true;
}
