#pragma once

#include "game/core/inventory/ItemValue.h"
#include "game/core/purchases/IapProductsConfig.h"

#include <map>

namespace KV
{

class AdFreePassDataManager;
class AdFreePassOfferConfig;
class AdsDataManager;
class InventoryStorage;
class MetaProgressionConfigProvider;
class PersistenceManager;
class PlayerProjectileDataManager;
class PlayerVehicleDataManager;
class PurchaseJournal;

/// What became of an order's contents.
struct PurchaseDelivery
{
    enum class Outcome
    {
        Granted, // and journaled
        Refused, // there is no room for them now
        Failed   // not one of them could be granted, for reasons that the log tells
    };

    Outcome Result = Outcome::Refused;
    std::vector<ItemValue> Items = {}; // currencies among them, in the order of the rewards
};

/// Gives the player what a product holds, and writes it into the journal, as one change that is saved. Whoever owns a
/// lasting product gets only its lasting contents again.
///
/// A content that fails costs the player no more than itself. As soon as anything has arrived the order counts as
/// granted; a lasting product counts as owned when its lasting contents are all there.
class PurchaseFulfillment
{
public:
    PurchaseFulfillment(GameContentGrantingSystem& granting, PurchaseJournal& journal, PersistenceManager& persistence,
                        InventoryStorage& inventory, PlayerVehicleDataManager& vehicles,
                        PlayerProjectileDataManager& projectiles, const MetaProgressionConfigProvider& meta,
                        AdsDataManager& adverts, AdFreePassDataManager& pass, const AdFreePassOfferConfig& passOffer)
        : granting(granting), journal(journal), persistence(persistence), inventory(inventory), vehicles(vehicles),
          projectiles(projectiles), meta(meta), adverts(adverts), pass(pass), passOffer(passOffer)
    {}

    /// Every content can be granted now.
    bool CanApply(const IapProductConfig& product, bool isOwnershipOnly) const;

    /// Without a transaction it brings back what the store says the player owns. `source` is what the grant is called.
    PurchaseDelivery Apply(const IapProductConfig& product, const std::string& transactionId, bool isOwnershipOnly,
                           std::string_view source);

private:
    using Totals = std::map<ItemType, std::int64_t>;

    bool CanGrant(const IGameContent& content, Totals& totals) const;
    bool TryGrant(const IGameContent& content, std::string_view order, std::string_view source);

    GameContentGrantingSystem& granting;
    PurchaseJournal& journal;
    PersistenceManager& persistence;
    InventoryStorage& inventory;
    PlayerVehicleDataManager& vehicles;
    PlayerProjectileDataManager& projectiles;
    const MetaProgressionConfigProvider& meta;
    AdsDataManager& adverts;
    AdFreePassDataManager& pass;
    const AdFreePassOfferConfig& passOffer;
};

} // namespace KV
