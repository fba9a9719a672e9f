#include "game/app/GameTypes.h"

#include "engine/audio/AudioTypes.h"
#include "engine/data/DataTypes.h"
#include "engine/input/InputActions.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/render/RenderTypes.h"
#include "engine/scene/SceneTypes.h"
#include "engine/ui/UiTypes.h"
#include "engine/ui/ViewCheck.h"
#include "game/app/GameScope.h"
#include "game/battle/BattleTypes.h"
#include "game/campaign/CampaignTypes.h"
#include "game/combat/CombatTypes.h"
#include "game/common/CommonTypes.h"
#include "game/core/CoreTypes.h"
#include "game/effects/InstallEffects.h"
#include "game/hangar/InstallHangar.h"
#include "game/hud/HudTypes.h"
#include "game/hud/ScreenCheck.h"
#include "game/levels/LevelTypes.h"
#include "game/levels/LevelsCheck.h"
#include "game/lighting/InstallLighting.h"
#include "game/meta/InstallMeta.h"
#include "game/pvp/InstallPvp.h"
#include "game/shop/InstallShop.h"
#include "game/tutorials/InstallTutorials.h"
#include "voxels/VoxelTypes.h"

namespace KV
{

void RegisterGameTypes(Engine::TypeRegistry& types)
{
    Engine::RegisterDataTypes(types);
    Engine::RegisterSceneTypes(types);
    Engine::RegisterInputTypes(types);
    Engine::RegisterRenderTypes(types);
    Engine::RegisterPhysicsTypes(types);
    Engine::RegisterUiTypes(types);
    Cindrel::RegisterVoxelTypes(types);
    Engine::RegisterAudioTypes(types);
    RegisterCommonTypes(types);
    RegisterCoreTypes(types);
    RegisterCombatTypes(types);
    RegisterEffectTypes(types);
    RegisterBattleTypes(types);
    RegisterHudTypes(types);
    RegisterMetaTypes(types);
    RegisterHangarTypes(types);
    RegisterShopTypes(types);
    RegisterLevelTypes(types);
    RegisterLightingTypes(types);
    RegisterPvpTypes(types);
    RegisterTutorialTypes(types);
    RegisterCampaignTypes(types);
    types.Add<Engine::UIFrame>();
    types.Add<GameScope>();
}

void AddGameDecoders(Engine::Assets& assets)
{
    Engine::AddRenderDecoders(assets);
    Engine::AddUiNames(assets);
    Cindrel::AddVoxelDecoders(assets);
    Engine::AddAudioDecoders(assets);
    Engine::AddViewCheck(assets);
    AddScreenCheck(assets);
    AddLevelsCheck(assets);
}

} // namespace KV
