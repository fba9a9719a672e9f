/*
 * Keeps one flag for each item of a catalogue and the number of those lit. The keys are fixed at
 * construction; the derived classes decide in HasAlert what lights them. Refresh recomputes all
 * flags rather than tracking single changes, first at loading and then whenever acquisitions, or
 * for projectiles the upgrade eligibility, report a change.
 */
#include "game/meta/alerts/AlertsSystem.h"

namespace KV
{

namespace
{

template <class Config>
std::vector<ContentKey> KeysOf(std::string_view catalog, const std::vector<std::shared_ptr<Config>>& configs)
{
    std::vector<ContentKey> keys;
    for (const auto& config : configs)
        keys.push_back({std::string(catalog), config->Id()});
    return keys;
}

} // namespace

AlertsSystem::AlertsSystem(ContentAcquisitionService& acquisition, std::vector<ContentKey> keys)
    : acquisition(acquisition)
{
    for (ContentKey& key : keys)
        alerts.push_back({std::move(key)});
}

ReadOnly<bool> AlertsSystem::GetHasAlert(std::string_view id) const
{
    // The id alone is enough, since each system is built from the keys of one catalogue.
    for (const Alert& alert : alerts)
        if (alert.Key.Id == id) return alert.IsLit;
    return Observable<bool>(false);
}

void AlertsSystem::Refresh()
{
    for (Alert& alert : alerts)
        alert.IsLit.Set(HasAlert(alert.Key));
    // Counted after the loop, so that whoever watches the count finds all flags up to date.
    count.Set(static_cast<int>(std::ranges::count_if(alerts, [](const Alert& alert) { return alert.IsLit.Value(); })));
}

Task<> AlertsSystem::OnEntryPointLoading()
{
    // Subscribed before the first pass, so no change can slip in between. Until then nothing has
    // been lit.
    following = acquisition.Changed.Subscribe([this] { Refresh(); });
    Refresh();
    return {};
}

VehicleAlertsSystem::VehicleAlertsSystem(MetaProgressionConfigProvider& settings, PlayerVehicleDataManager& vehicles,
                                         ContentAcquisitionService& acquisition, InventoryStorage& inventory)
    : AlertsSystem(acquisition, KeysOf(ContentKey::Vehicles, settings.Vehicles())), vehicles(vehicles),
      inventory(inventory)
{}

bool VehicleAlertsSystem::HasAlert(const ContentKey& key) const
{
    // Being new wins over any question of money. Otherwise a vehicle that isn't owned is judged by
    // its purchase, an owned one by its next upgrade.
    if (vehicles.IsNew(key.Id)) return true;
    if (!vehicles.IsOwned(key.Id)) return acquisition.Evaluate(key).CanBuyWithItems();
    const VehicleUpgradeStep* next = vehicles.GetNextUpgrade(key.Id);
    // There may be no next step, and then the sign stays dark. With a step that costs 200 and 150
    // at hand it stays dark too.
    return next && inventory.Has(next->Cost);
}

// HasAlert also depends on the eligibility, so its changes are followed as well. This subscription
// starts with construction, the one to acquisitions only at loading.
ProjectileAlertsSystem::ProjectileAlertsSystem(MetaProgressionConfigProvider& settings,
                                               PlayerProjectileDataManager& projectiles,
                                               ContentAcquisitionService& acquisition,
                                               ProjectileUpgradeEligibility& eligibility)
    : AlertsSystem(acquisition, KeysOf(ContentKey::Projectiles, settings.Projectiles())), projectiles(projectiles),
      eligibility(eligibility), cards(eligibility.Changed.Subscribe([this] { Refresh(); }))
{}

bool ProjectileAlertsSystem::HasAlert(const ContentKey& key) const
{
    const PlayerProjectileData& projectile = projectiles.Get(key.Id);
    if (projectile.IsNew().Value()) return true;
    // Ownership picks the judge: the eligibility knows about upgrades, the acquisition service
    // about purchases.
    if (projectile.IsOwned().Value()) return eligibility.Evaluate(projectile).CanUpgrade();
    return acquisition.Evaluate(key).CanBuyWithItems();
}

} // namespace KV
