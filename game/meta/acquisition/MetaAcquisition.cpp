#include "game/meta/acquisition/MetaAcquisition.h"

#include "engine/core/Log.h"
#include "game/core/adverts/RewardedRequirement.h"
#include "game/core/inventory/InventoryItemRequirement.h"
#include "game/core/purchases/IapRequirement.h"
#include "game/meta/acquisition/OwnershipContents.h"
#include "game/meta/acquisition/PlayerLevelRestriction.h"

namespace KV
{

namespace
{

bool IsValidGate(const IRestriction* gate)
{
    if (const auto* level = dynamic_cast<const PlayerLevelRestriction*>(gate)) return level->RequiredLevel >= 1;
    return dynamic_cast<const BoolRestriction*>(gate) != nullptr;
}

// A price of zero is invalid: content that costs nothing must use AutomaticRequirement. A new kind
// of requirement has to be added here, or its content stays locked.
bool IsValidMethod(const IRequirement* method)
{
    if (const auto* price = dynamic_cast<const InventoryItemRequirement*>(method)) return price->Value.IsPositive();
    if (const auto* advert = dynamic_cast<const RewardedRequirement*>(method))
        return advert->Placement == AdsPlacement::UnlockVehicle || advert->Placement == AdsPlacement::UnlockProjectile;
    if (const auto* purchase = dynamic_cast<const IapRequirement*>(method)) return purchase->Product != nullptr;
    return dynamic_cast<const AutomaticRequirement*>(method) != nullptr;
}

// Compares the whole key, so a vehicle and a projectile with the same id don't match.
bool IsOwnershipOf(const ContentKey& key, const IGameContent* content)
{
    if (const auto* vehicle = dynamic_cast<const VehicleOwnershipContent*>(content))
        return key == ContentKey::Vehicle(vehicle->VehicleId);
    if (const auto* projectile = dynamic_cast<const ProjectileOwnershipContent*>(content))
        return key == ContentKey::Projectile(projectile->ProjectileId);
    return false;
}

} // namespace

// A default ItemValue means that the method isn't paid in items, not that the content is free.
ItemValue ContentAcquisitionState::ItemPrice() const
{
    const auto* price = dynamic_cast<const InventoryItemRequirement*>(Method.get());
    return price ? price->Value : ItemValue();
}

bool IsValidAcquisition(const ContentAcquisitionConfig& acquisition)
{
    // An empty list of gates passes, but a single bad gate spoils the whole configuration.
    return std::ranges::all_of(acquisition.Gates, [](const auto& gate) { return IsValidGate(gate.get()); }) &&
           IsValidMethod(acquisition.Method.get());
}

ContentAcquisitionConfig ValidAcquisition(const ContentAcquisitionConfig& acquisition)
{
    if (IsValidAcquisition(acquisition)) return acquisition;
    Log::Error("[Meta] Invalid acquisition configuration; the content remains unavailable.");
    // The closed gate is essential: the automatic method alone would give the content away for
    // free.
    return {{std::make_shared<BoolRestriction>()}, std::make_shared<AutomaticRequirement>()};
}

bool GrantsOwnership(const ContentKey& key, const IRequirement* method)
{
    const auto* purchase = dynamic_cast<const IapRequirement*>(method);
    // Other methods pay first and leave the granting to the service, so any of them will do. A
    // product delivers only its own rewards: one that lists the vehicle "Scout" passes for
    // vehicles:Scout and fails for vehicles:Wombat.
    if (!purchase) return method != nullptr;
    return purchase->Product && purchase->Product->Kind == IapProductKind::NonConsumable &&
           std::ranges::any_of(purchase->Product->Rewards,
                               [&](const auto& reward) { return IsOwnershipOf(key, reward.get()); });
}

int PlayerLevelRestriction::GetRequiredLevel(const Restrictions& restrictions)
{
    // Gates for levels 3 and 7 give 7. As valid gates start at 1, 0 is free to mean that there is
    // none.
    int required = 0;
    for (const auto& restriction : restrictions)
        if (const auto* level = dynamic_cast<const PlayerLevelRestriction*>(restriction.get()))
            required = std::max(required, level->RequiredLevel);
    return required;
}

} // namespace KV
