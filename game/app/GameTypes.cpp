/*
 * Collects the types and decoders of the engine, the voxel library and all subjects of the game in
 * one place. The constructor passes itself to one Register function after another, and each adds
 * its own types. AddGameDecoders does the same for an asset store, with decoders first and checks
 * last. A new subject has to be added here, or documents can't name its types.
 */
#include "game/app/GameTypes.h"

#include "engine/audio/AudioTypes.h"
#include "engine/data/DataTypes.h"
#include "engine/input/InputActions.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/render/RenderTypes.h"
#include "engine/scene/SceneTypes.h"
#include "engine/ui/UiTypes.h"
#include "engine/ui/binding/ViewCheck.h"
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

// The base registry is already constructed when the body runs, so the functions can fill it
// through the reference. It is complete once the constructor returns.
GameTypes::GameTypes()
{
    Engine::RegisterDataTypes(*this);
    Engine::RegisterSceneTypes(*this);
    Engine::RegisterInputTypes(*this);
    Engine::RegisterRenderTypes(*this);
    Engine::RegisterPhysicsTypes(*this);
    Engine::RegisterUiTypes(*this);
    Cindrel::RegisterVoxelTypes(*this);
    Engine::RegisterAudioTypes(*this);
    RegisterCommonTypes(*this);
    RegisterCoreTypes(*this);
    RegisterCombatTypes(*this);
    RegisterEffectTypes(*this);
    RegisterBattleTypes(*this);
    RegisterHudTypes(*this);
    RegisterMetaTypes(*this);
    RegisterHangarTypes(*this);
    RegisterShopTypes(*this);
    RegisterLevelTypes(*this);
    RegisterLightingTypes(*this);
    RegisterPvpTypes(*this);
    RegisterTutorialTypes(*this);
    RegisterCampaignTypes(*this);
    // These two come from no Register function above, so they are added directly.
    Add<Engine::UIFrame>();
    Add<GameScope>();
}

// Stands apart from the registry, because it fills an asset store: whoever creates one must call
// this as well.
void AddGameDecoders(Engine::Assets& assets)
{
    Engine::AddRenderDecoders(assets);
    Engine::AddUiNames(assets);
    Cindrel::AddVoxelDecoders(assets);
    Engine::AddAudioDecoders(assets);
    // From here on come rules for the asset check, no longer decoders.
    Engine::AddViewCheck(assets);
    AddScreenCheck(assets);
    AddLevelsCheck(assets);
}

} // namespace KV
