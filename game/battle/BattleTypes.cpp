/*
 * Adds the battle's types to a registry, so that documents and authored files can name them. The
 * constructor of GameTypes calls it among the other subjects. Configs, view models and scene
 * components stand in one list, and three of them bring a check of their own. A type left out
 * still compiles, but can't be named in a file.
 */
#include "game/battle/BattleTypes.h"

#include "game/battle/VehicleScope.h"
#include "game/battle/aim/PlayerTrajectoryPreviewView.h"
#include "game/battle/aim/WeaponController.h"
#include "game/battle/cameras/CameraRig.h"
#include "game/battle/cameras/ClearView.h"
#include "game/battle/cameras/FrameholdAspectRatioFitter.h"
#include "game/battle/destruction/TankDestructionSystem.h"
#include "game/battle/drive/TankEffects.h"
#include "game/battle/emoji/BotEmojiStyleConfig.h"
#include "game/battle/emoji/EmojiBubblePresenter.h"
#include "game/battle/emoji/EmojiPickerViewModel.h"
#include "game/battle/input/AimDragScreenControl.h"
#include "game/battle/revive/ReviveConfig.h"
#include "game/battle/water/DousedByWater.h"
#include "game/battle/water/ProjectileWaterInteraction.h"
#include "game/battle/water/WaterSystem.h"

namespace KV
{

void RegisterBattleTypes(TypeRegistry& types)
{
    types.Add<ReviveConfig>();
    types.Add<EmojiConfig>();
    types.Add<EmojisConfig>();
    // The check is a method of the type itself, so a new condition for valid data belongs in
    // GetFault and not here.
    types.Add<BotEmojiStyleConfig>().Check(&BotEmojiStyleConfig::GetFault);
    // View models are registered like configs, since authored files can name them as well.
    types.Add<EmojiItemViewModel>();
    types.Add<EmojiPickerViewModel>();
    types.Add<EmojiBubbleViewModel>();
    types.Add<WheelSurfaceMaterial>();
    types.Add<WheelSurface>();
    types.Add<RaycastWheel>();
    // Only this type of the driving group has a check; the wheels and surfaces above are added
    // without one.
    types.Add<TankController>().Check(&TankController::GetFault);
    types.Add<TankEffects>();
    types.Add<TankDestructionSystem>();
    types.Add<WaterBody>();
    types.Add<ProjectileWaterInteraction>();
    types.Add<WaterSystem>();
    types.Add<DousedByWater>();
    types.Add<AimDragScreenControl>();
    // Checked through its own GetFault, like the tank controller.
    types.Add<WeaponController>().Check(&WeaponController::GetFault);
    types.Add<TrajectoryPreviewController>();
    types.Add<PlayerTrajectoryPreviewView>();
    types.Add<VehicleScope>();
    types.Add<CameraRig>();
    types.Add<CameraEffects>();
    types.Add<FrameholdAspectRatioFitter>();
    types.Add<ClearView>();
}

} // namespace KV
