#pragma once

#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/meta/acquisition/ContentAcquisitionService.h"

namespace KV
{

/// Brings what was saved into line with the present figures before any screen shows it, and hands out what is free,
/// then and with each new level.
class MetaProgressionStartup : public Living, public IGameEntryPointLoadable
{
public:
    MetaProgressionStartup(PlayerProgressionDataManager& progression, PlayerProjectileDataManager& projectiles,
                           PlayerVehicleDataManager& vehicles, ContentAcquisitionService& acquisition)
        : progression(progression), projectiles(projectiles), vehicles(vehicles), acquisition(acquisition)
    {}

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    int Priority() const override { return 100; } // before cards, signs and purchases, which build on this

    Task<> OnEntryPointLoading() override
    {
        progression.Reconcile();
        projectiles.Reconcile();
        vehicles.Reconcile();
        acquisition.GrantAutomaticContent();
        following = progression.Changed.Subscribe([this] { acquisition.GrantAutomaticContent(); });
        return {};
    }

private:
    PlayerProgressionDataManager& progression;
    PlayerProjectileDataManager& projectiles;
    PlayerVehicleDataManager& vehicles;
    ContentAcquisitionService& acquisition;
    Subscription following;
};

} // namespace KV
