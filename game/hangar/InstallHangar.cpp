#include "game/hangar/InstallHangar.h"

#include "game/hangar/ammo/ProjectileCollectionItemViewModel.h"
#include "game/hangar/ammo/UpgradeStatViewModel.h"
#include "game/hangar/vehicles/HangarProjectileSlots.h"

namespace KV
{

void RegisterHangarTypes(TypeRegistry& types)
{
    types.Add<UpgradeStatViewModel>();
    types.Add<ProjectilePlaceholderViewModel>();
    types.Add<HangarPlaceholderProjectileSlotViewModel>();
    types.Add<HangarEntityLockedProjectileSlotViewModel>();
    types.Add<HangarTankStarsUnlockConditionViewModel>();
    types.Add<HangarLockedProjectileSlotViewModel>();
    types.Add<HangarEmptyProjectileSlotViewModel>();
    types.Add<HangarEquippedProjectileSlotViewModel>();
}

} // namespace KV
