#pragma once

#include "engine/inject/Builder.h"
#include "engine/input/InputActions.h"
#include "game/battle/GameplayRoster.h"
#include "game/core/GameConfig.h"

namespace KV
{

class IGameplayCameraController;

/// One battle in a level. What others add to its scope has its place in the order of all its services: in this order
/// they hear of what happens.
void InstallBattle(Builder& battle, GameplayRoster roster, IGameplayCameraController& camera);

/// What people say to each other in it.
void InstallEmoji(Builder& battle);

/// What all levels share for aiming: the player's fingers, and the shape of arcs.
void InstallAiming(Builder& root, std::shared_ptr<InputActions> actions);

/// What all battles share: second chances, emoji, and shadows that follow what was destroyed.
void InstallBattles(Builder& root);

/// What the player's vehicle has besides, to be controlled by him. `gameConfig` names the template of its arcs.
void ConfigurePlayerControls(Builder& vehicle, const GameConfig& gameConfig);

} // namespace KV
