#pragma once

#include "engine/inject/Builder.h"
#include "game/battle/GameplayRoster.h"

namespace KV::Skarnhold
{

class IGameplayCameraController;

/// One battle in a level. What others add to its scope has its place in the order of all its services: in this order
/// they hear of what happens.
void InstallBattle(Builder& battle, GameplayRoster roster, IGameplayCameraController& camera);

} // namespace KV::Skarnhold
