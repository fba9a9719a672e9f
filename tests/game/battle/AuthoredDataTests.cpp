/*
 * Reads the broken battle assets and expects the faults that are written down for them. Data,
 * scene, physics, combat and battle types are registered first, because the assets are read
 * through that registry.
 */
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/host/Application.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/scene/SceneTypes.h"
#include "game/battle/BattleTypes.h"
#include "game/combat/CombatTypes.h"
#include "tests/support/BrokenFiles.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

TEST(AuthoredBattle, CheckFindsWhatCantFight)
{
    const Application application;
    TypeRegistry types;
    RegisterDataTypes(types);
    RegisterSceneTypes(types);
    RegisterPhysicsTypes(types);
    KV::RegisterCombatTypes(types);
    KV::RegisterBattleTypes(types);
    Assets assets(types, {"tests/game/battle/Broken"});
    ExpectFaultsAsWritten(assets, "tests/game/battle/Broken");
}

} // namespace
