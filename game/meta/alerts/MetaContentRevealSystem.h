#pragma once

#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/meta/acquisition/ContentAcquisitionService.h"

namespace KV
{

/// Shows the player each projectile as something new when its gates open, before he owns it.
class MetaContentRevealSystem : public Living, public IGameEntryPointLoadable
{
public:
    MetaContentRevealSystem(MetaProgressionConfigProvider& settings, PlayerProjectileDataManager& projectiles,
                            ContentAcquisitionService& acquisition)
        : settings(settings), projectiles(projectiles), acquisition(acquisition)
    {}

    void Refresh();

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    int Priority() const override { return 150; } // what is free is the player's by now, and no news

    Task<> OnEntryPointLoading() override;

private:
    bool IsGateOpen(const std::string& id) const;

    MetaProgressionConfigProvider& settings;
    PlayerProjectileDataManager& projectiles;
    ContentAcquisitionService& acquisition;
    Subscription following;
};

} // namespace KV
