/*
 * Checks that a product's rewards can be granted, hands them to the granting system one by one and
 * notes the order in the journal. Apply runs CanApply first, since that check touches no player
 * data, and opens a SavedChange only when it passes. Each reward then goes through TryGrant, which
 * turns an exception into a logged failure so that the remaining rewards still get their turn.
 */
#include "game/shop/purchases/PurchaseFulfillment.h"

#include "engine/core/Log.h"
#include "game/core/FullTypeName.h"
#include "game/core/adverts/AdFreePassContent.h"
#include "game/core/adverts/AdsDataManager.h"
#include "game/core/adverts/NoAdsContent.h"
#include "game/core/inventory/InventoryItemContent.h"
#include "game/core/save/SavedChange.h"
#include "game/meta/MetaProgressionConfigProvider.h"
#include "game/meta/acquisition/OwnershipContents.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"
#include "game/shop/purchases/PurchaseJournal.h"

#include <fmt/format.h>
#include <limits>

namespace KV
{

namespace
{

/// Restored with the product.
bool IsLasting(const IGameContent& content)
{
    return dynamic_cast<const IRestorableGameContent*>(&content);
}

} // namespace

bool PurchaseFulfillment::CanApply(const IapProductConfig& product, bool isOwnershipOnly) const
{
    // One tally for the whole product, so that packs of the same item are checked as a sum. With
    // 2147483600 in the purse, two packs of 30 would each fit below 2147483647, but not together.
    Totals totals;
    bool hasLasting = false;
    for (const auto& reward : product.Rewards)
    {
        if (!reward) return false;
        hasLasting |= IsLasting(*reward);
        // Contents that Apply will skip in an ownership-only run are not checked, so they can't
        // block the lasting ones.
        if ((IsLasting(*reward) || !isOwnershipOnly) && !CanGrant(*reward, totals)) return false;
    }
    return !product.Rewards.empty() && (hasLasting || product.Kind == IapProductKind::Consumable);
}

bool PurchaseFulfillment::CanGrant(const IGameContent& content, Totals& totals) const
{
    if (const auto* items = dynamic_cast<const InventoryItemContent*>(&content))
    {
        const ItemData* purse = inventory.TryGetItemData(items->Type);
        if (!purse || items->Amount < 0) return false;
        std::int64_t& total = totals[items->Type];
        total += items->Amount;
        return purse->Quantity.Value() + total <= std::numeric_limits<int>::max();
    }
    if (const auto* vehicle = dynamic_cast<const VehicleOwnershipContent*>(&content))
        return meta.HasVehicle(vehicle->VehicleId);
    if (const auto* projectile = dynamic_cast<const ProjectileOwnershipContent*>(&content))
        return meta.HasProjectile(projectile->ProjectileId);
    // Exact types here, unlike the casts above: a class derived from either would be refused.
    if (typeid(content) == typeid(AdFreePassContent)) return pass.CanBegin() && pass.CanExtend(passOffer.Duration());
    return typeid(content) == typeid(NoAdsContent);
}

PurchaseDelivery PurchaseFulfillment::Apply(const IapProductConfig& product, const std::string& transactionId,
                                            bool isOwnershipOnly, std::string_view source)
{
    PurchaseDelivery delivery;
    if (!CanApply(product, isOwnershipOnly)) return delivery;

    SavedChange change(persistence, "IAP save request failed; keeping the delivery pending for retry: {0}", inventory,
                       vehicles, projectiles, adverts, pass);
    // From here on the order is no longer refused. Failed stands until the first reward arrives,
    // so one success out of three already makes it Granted.
    delivery.Result = PurchaseDelivery::Outcome::Failed;
    bool isWhole = true; // all that lasts is there
    for (const auto& reward : product.Rewards)
    {
        if (isOwnershipOnly && !IsLasting(*reward)) continue;
        if (!TryGrant(*reward, transactionId.empty() ? product.Id() : transactionId, source))
        {
            // Only a missing lasting content keeps the product from being owned. If a vehicle
            // arrives and its coins fail, ownership is recorded; the other way round only the
            // transaction is.
            isWhole &= !IsLasting(*reward);
            continue;
        }
        delivery.Result = PurchaseDelivery::Outcome::Granted;
        const auto* items = dynamic_cast<const InventoryItemContent*>(reward.get());
        if (items && items->Amount > 0) delivery.Items.push_back({items->Type, items->Amount});
    }
    if (delivery.Result == PurchaseDelivery::Outcome::Failed)
    {
        // Nothing arrived, so there is nothing to save, and leaving before the journal keeps the
        // order from being marked as granted.
        change.LeaveUnsaved();
        return delivery;
    }
    if (!transactionId.empty()) journal.RecordTransaction(transactionId, product);
    if (isWhole && product.Kind == IapProductKind::NonConsumable) journal.RecordOwnership(product);
    return delivery;
}

// A normal return from Process counts as success, as it reports trouble by throwing.
bool PurchaseFulfillment::TryGrant(const IGameContent& content, std::string_view order, std::string_view source)
{
    try
    {
        granting.Process(content, source);
        return true;
    }
    catch (const std::exception&)
    {
        Log::Error(fmt::format("IAP order {} could not grant its {}: {}", order, FullTypeName(typeid(content)),
                               DescribeError(std::current_exception())));
        return false;
    }
}

} // namespace KV
