#pragma once

#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/meta/acquisition/ContentAcquisitionService.h"
#include "game/meta/upgrades/ProjectileUpgradeEligibility.h"

namespace KV
{

/// Lights a sign on everything that deserves a look: what is new, and what the player can pay for now. Cards watch the
/// sign of their own content, the menu counts them.
class AlertsSystem : public Living, public IGameEntryPointLoadable
{
public:
    const ReadOnly<int>& AlertsCount() const { return count; }

    /// Never lit for an id outside the catalogue.
    ReadOnly<bool> GetHasAlert(std::string_view id) const;

    /// By itself it follows everything that the player gains and spends.
    void Refresh();

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    int Priority() const override { return 200; } // whatever is revealed has been

    Task<> OnEntryPointLoading() override;

protected:
    AlertsSystem(ContentAcquisitionService& acquisition, std::vector<ContentKey> keys);

    virtual bool HasAlert(const ContentKey& key) const = 0;

    ContentAcquisitionService& acquisition;

private:
    struct Alert
    {
        ContentKey Key;
        Observable<bool> IsLit{false};
    };

    std::vector<Alert> alerts;
    Observable<int> count{0};
    Subscription following;
};

class VehicleAlertsSystem : public AlertsSystem
{
public:
    VehicleAlertsSystem(MetaProgressionConfigProvider& settings, PlayerVehicleDataManager& vehicles,
                        ContentAcquisitionService& acquisition, InventoryStorage& inventory);

protected:
    bool HasAlert(const ContentKey& key) const override;

private:
    PlayerVehicleDataManager& vehicles;
    InventoryStorage& inventory;
};

class ProjectileAlertsSystem : public AlertsSystem
{
public:
    ProjectileAlertsSystem(MetaProgressionConfigProvider& settings, PlayerProjectileDataManager& projectiles,
                           ContentAcquisitionService& acquisition, ProjectileUpgradeEligibility& eligibility);

protected:
    bool HasAlert(const ContentKey& key) const override;

private:
    PlayerProjectileDataManager& projectiles;
    ProjectileUpgradeEligibility& eligibility;
    Subscription cards;
};

} // namespace KV
