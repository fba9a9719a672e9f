#pragma once

#include "engine/inject/Roles.h"
#include "game/common/CancellationScope.h"
#include "game/core/granting/GameContentGrantingSystem.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/core/purchases/IIapPurchaseService.h"
#include "game/core/requirements/RequirementsExecutor.h"
#include "game/core/restrictions/RestrictionsProcessor.h"
#include "game/meta/acquisition/ContentAcquisitionConfig.h"
#include "game/meta/acquisition/ContentKey.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

#include <unordered_set>

namespace KV
{

class PersistenceManager;
class ProjectileCardsRules;

/// The one road by which vehicles and projectiles become the player's, and the one answer to whether they can now:
///
///     const ContentAcquisitionState state = acquisition.Evaluate(ContentKey::Vehicle("Wombat"));
///     if (state.CanAcquire()) co_await acquisition.AcquireAsync(ContentKey::Vehicle("Wombat"), "content_card");
///
/// What costs items or nothing is acquired within the call. Another catalogue than those of ContentKey is an
/// ArgumentError, an unknown id a KeyNotFoundError.
class ContentAcquisitionService : public Living, public IDisposable
{
public:
    ContentAcquisitionService(MetaProgressionConfigProvider& settings, PlayerProgressionDataManager& progression,
                              PlayerProjectileDataManager& projectiles, PlayerVehicleDataManager& vehicles,
                              InventoryStorage& inventory, RequirementsExecutor& requirements,
                              RestrictionsProcessor& restrictions, GameContentGrantingSystem& granting,
                              IIapPurchaseService& purchases, const ProjectileCardsRules& cards,
                              PersistenceManager& persistence);

    ContentAcquisitionState Evaluate(const ContentKey& key) const;

    /// `source` names the cause, for whoever counts what is spent and granted.
    Task<RequirementResult> AcquireAsync(ContentKey key, std::string source);

    /// Everything that is free, and whose gates are open by now.
    void GrantAutomaticContent();

    /// Something may be evaluated otherwise now.
    Event<> Changed;

    void Dispose() override;

private:
    void Tell() { Changed.RaiseEach("A listener to acquisitions failed: {0}"); }

    const ContentAcquisitionConfig& ConfigOf(const ContentKey& key) const;
    bool IsOwned(const ContentKey& key) const;

    /// While there are cards, they alone open projectiles.
    bool CanBeAcquired(const ContentKey& key, const IRequirement* method) const;

    using Method = std::shared_ptr<const IRequirement>;

    Task<RequirementResult> PayAsync(ContentKey key, Method method, std::string source);

    /// Takes the price, where it is one of items, and grants.
    RequirementResult Deliver(const ContentKey& key, const IRequirement& method, std::string_view source);
    void Grant(const ContentKey& key, std::string_view source);

    MetaProgressionConfigProvider& settings;
    PlayerProjectileDataManager& projectiles;
    PlayerVehicleDataManager& vehicles;
    InventoryStorage& inventory;
    RequirementsExecutor& requirements;
    RestrictionsProcessor& restrictions;
    GameContentGrantingSystem& granting;
    const ProjectileCardsRules& cards;
    PersistenceManager& persistence;
    std::unordered_set<ContentKey> inFlight;
    bool isSweeping = false;
    CancellationScope lifetime;
    std::vector<Subscription> subscriptions;
};

} // namespace KV
