// Previews: the details of what a reward would give.
#pragma once

class GameEntity;

/// For a reward of one named card, skill or companion item: opens its details, without buttons. Otherwise false.
bool TryOpenRewardPreview(const GameEntity& reward);
