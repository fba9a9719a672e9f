#include "game/battle/BattleTypes.h"

#include "game/battle/BotDifficultyConfig.h"
#include "game/battle/VehicleScope.h"
#include "game/battle/aim/PlayerTrajectoryPreviewView.h"
#include "game/battle/aim/WeaponController.h"
#include "game/battle/cameras/CameraRig.h"
#include "game/battle/cameras/FrameholdAspectRatioFitter.h"
#include "game/battle/drive/TankController.h"
#include "game/battle/input/AimDragScreenControl.h"

namespace KV::Skarnhold
{

void RegisterBattleTypes(TypeRegistry& types)
{
    types.Add<BotDifficultyConfig>();
    types.Add<WheelSurfaceMaterial>();
    types.Add<WheelSurface>();
    types.Add<RaycastWheel>();
    types.Add<TankController>();
    types.Add<AimDragScreenControl>();
    types.Add<WeaponController>().Check(&WeaponController::GetFault);
    types.Add<TrajectoryPreviewController>();
    types.Add<PlayerTrajectoryPreviewView>();
    types.Add<VehicleScope>();
    types.Add<CameraRig>();
    types.Add<CameraEffects>();
    types.Add<FrameholdAspectRatioFitter>();
}

} // namespace KV::Skarnhold
