/*
 * Decides whether the player can get a tank or projectile, takes the payment and grants ownership.
 * Evaluate answers without changing anything, and AcquireAsync starts from its answer, marks the
 * key as in flight and pays. Prices in items and free content go straight to Deliver; other
 * methods run through the requirements executor first. GrantAutomaticContent sends everything free
 * down the same path. Tell follows whatever may change an answer.
 */
#include "game/meta/acquisition/ContentAcquisitionService.h"

#include "engine/async/Combine.h"
#include "game/core/inventory/InventoryItemRequirement.h"
#include "game/core/purchases/IapRequirement.h"
#include "game/core/save/SavedChange.h"
#include "game/meta/acquisition/MetaAcquisition.h"
#include "game/meta/acquisition/OwnershipContents.h"
#include "game/meta/cards/ProjectileCardsRules.h"

namespace KV
{

namespace
{

template <class Requirement>
const Requirement* As(const std::shared_ptr<const IRequirement>& method)
{
    // A null method gives null as well, so callers needn't check it first.
    return dynamic_cast<const Requirement*>(method.get());
}

} // namespace

ContentAcquisitionService::ContentAcquisitionService(
    MetaProgressionConfigProvider& settings, PlayerProgressionDataManager& progression,
    PlayerProjectileDataManager& projectiles, PlayerVehicleDataManager& vehicles, InventoryStorage& inventory,
    RequirementsExecutor& requirements, RestrictionsProcessor& restrictions, GameContentGrantingSystem& granting,
    IIapPurchaseService& purchases, const ProjectileCardsRules& cards, PersistenceManager& persistence)
    : settings(settings), projectiles(projectiles), vehicles(vehicles), inventory(inventory),
      requirements(requirements), restrictions(restrictions), granting(granting), cards(cards), persistence(persistence)
{
    // These sources can each change what Evaluate returns. The handlers capture this, so the
    // subscriptions must not outlive the service.
    for (Event<>* event : {&purchases.Changed, &vehicles.Changed, &projectiles.Changed, &progression.Changed})
        subscriptions.push_back(event->Subscribe([this] { Tell(); }));
    subscriptions.push_back(inventory.ItemQuantityChanged.Subscribe([this](const ItemQuantityChange&) { Tell(); }));
}

const ContentAcquisitionConfig& ContentAcquisitionService::ConfigOf(const ContentKey& key) const
{
    if (key.CatalogId == ContentKey::Vehicles) return settings.GetVehicle(key.Id)->Acquisition;
    if (key.CatalogId == ContentKey::Projectiles) return settings.GetProjectile(key.Id)->Acquisition;
    throw ArgumentOutOfRangeError("key", key.ToString());
}

bool ContentAcquisitionService::IsOwned(const ContentKey& key) const
{
    // Any catalogue other than the vehicles is taken for projectiles. Evaluate calls ConfigOf
    // first, which throws for an unknown one.
    return key.CatalogId == ContentKey::Vehicles ? vehicles.IsOwned(key.Id) : projectiles.IsOwned(key.Id);
}

bool ContentAcquisitionService::CanBeAcquired(const ContentKey& key, const IRequirement* method) const
{
    // While cards are enabled, projectiles can't be acquired here, whatever their method.
    return (key.CatalogId != ContentKey::Projectiles || !cards.IsEnabled()) && GrantsOwnership(key, method);
}

ContentAcquisitionState ContentAcquisitionService::Evaluate(const ContentKey& key) const
{
    const ContentAcquisitionConfig& config = ConfigOf(key);
    const auto state = [&](RequirementResult result) { return ContentAcquisitionState{result, config.Method}; };
    // Ownership goes first, so a projectile owned already stays AlreadyOwned even while cards are
    // enabled or after Dispose.
    if (IsOwned(key)) return state(RequirementResult::AlreadyOwned);
    if (lifetime.IsCancelled() || !CanBeAcquired(key, config.Method.get()))
        return state(RequirementResult::Unavailable);
    if (inFlight.contains(key)) return state(RequirementResult::Busy);
    // The gates are tried in authored order and the first that fails is reported. The price is
    // looked at only when all have passed.
    for (const auto& gate : config.Gates)
        if (!restrictions.IsPassed(gate.get())) return {RequirementResult::Restricted, config.Method, gate};
    return state(requirements.Evaluate(config.Method.get()));
}

/// Who can't afford it tries all the same, because the purse tells of it.
Task<RequirementResult> ContentAcquisitionService::AcquireAsync(ContentKey key, std::string source)
{
    const ContentAcquisitionState state = Evaluate(key);
    const bool isShort =
        state.Result == RequirementResult::InsufficientResources && As<InventoryItemRequirement>(state.Method);
    // Someone with 50 coins facing a price of 80 goes on to Deliver, where TryBuy refuses. Any
    // other obstacle returns at once, without a Tell.
    if (!state.CanAcquire() && !isShort) co_return state.Result;

    // The key is entered before any payment starts, so a second call for it gets Busy. It is
    // erased before the closing Tell, so whoever evaluates again on that signal no longer sees
    // Busy.
    inFlight.insert(key);
    co_return co_await Finally(PayAsync(key, state.Method, std::move(source)), [this, key] {
        inFlight.erase(key);
        Tell();
    });
}

Task<RequirementResult> ContentAcquisitionService::PayAsync(ContentKey key, Method method, std::string source)
{
    // Shows the key as Busy. Ownership is then asked once more, so that nothing is paid for
    // content owned by now.
    Tell();
    if (IsOwned(key)) co_return RequirementResult::AlreadyOwned;
    if (!As<InventoryItemRequirement>(method) && !As<AutomaticRequirement>(method))
    {
        const RequirementResult paid = co_await requirements.ExecuteAsync(method, source, lifetime.GetToken());
        if (paid != RequirementResult::Succeeded) co_return paid;
        // Deliver is skipped here, as it would grant a second time. Ownership decides whether the
        // purchase succeeded.
        if (As<IapRequirement>(method)) // the store has delivered
            co_return IsOwned(key) ? RequirementResult::Succeeded : RequirementResult::Failed;
    }
    co_return Deliver(key, *method, source);
}

RequirementResult ContentAcquisitionService::Deliver(const ContentKey& key, const IRequirement& method,
                                                     std::string_view source)
{
    // One change spans the inventory and both kinds of ownership, because a purchase touches the
    // purse as well as the content.
    SavedChange change(persistence, "Content was acquired, but saving failed: {0}", inventory, projectiles, vehicles);
    const auto* price = dynamic_cast<const InventoryItemRequirement*>(&method);
    // Without a price in items the content is free or already paid for, so it is granted directly.
    // Otherwise TryBuy gets the grant and the ownership check as callbacks, and its false is
    // reported as a lack of items.
    if (!price)
        Grant(key, source);
    else if (!inventory.TryBuy(price->Value, source, [&] { Grant(key, source); }, [&] { return IsOwned(key); }))
    {
        change.LeaveUnsaved();
        return RequirementResult::InsufficientResources;
    }
    return RequirementResult::Succeeded;
}

void ContentAcquisitionService::Grant(const ContentKey& key, std::string_view source)
{
    if (key.CatalogId == ContentKey::Vehicles)
        granting.Process(VehicleOwnershipContent(key.Id), source);
    else
        granting.Process(ProjectileOwnershipContent(key.Id), source);
}

void ContentAcquisitionService::GrantAutomaticContent()
{
    // A grant can raise events that lead back here, for instance through progression.Changed. The
    // flag makes such a nested call return at once, and the guard below clears it however the
    // sweep ends.
    if (lifetime.IsCancelled() || isSweeping) return;
    isSweeping = true;
    const auto end = Subscription([this] { isSweeping = false; });
    const auto acquire = [&](ContentKey key) {
        // Waiting on Result is possible because an automatic method never reaches the executor's
        // co_await. The result is dropped: owned content is skipped, and content behind a gate
        // gets another try in a later sweep.
        if (As<AutomaticRequirement>(ConfigOf(key).Method)) AcquireAsync(std::move(key), "automatic_content").Result();
    };
    for (const auto& vehicle : settings.Vehicles())
        acquire(ContentKey::Vehicle(vehicle->Id()));
    for (const auto& projectile : settings.Projectiles())
        acquire(ContentKey::Projectile(projectile->Id()));
}

void ContentAcquisitionService::Dispose()
{
    // The handlers go first, so cancelling can't reach them. From then on Evaluate gives
    // Unavailable for whatever isn't owned, and a payment still running sees the cancelled token.
    subscriptions.clear();
    lifetime.Cancel();
}

} // namespace KV
