#pragma once

#include "engine/scene/ScopeComponent.h"
#include "game/combat/level/LevelBounds.h"
#include "game/combat/level/LevelConfigurator.h"
#include "game/common/AsyncOperationLocker.h"
#include "game/effects/LevelVoxelParticleCullingSystem.h"
#include "game/levels/ResolvedLevelSetup.h"

namespace KV
{

/// The container of a level, on a top object of its scene:
///
///     LevelEntryPoint                 makes what follows, and ends it
///     ├─ camera rig
///     ├─ a container for each vehicle
///     └─ the battle                   made anew when the player comes with another vehicle
class LevelScope : public ScopeComponent
{
public:
    void Configure(Builder& builder) override;

    /// For the loader: adds what is about to be played here.
    void ConfigureLoadedLevel(Builder& builder, const ResolvedLevelSetup& setup, AsyncOperationLocker& loadingLocker);

    static void Mark(Marks<LevelScope>& marks);

private:
    Ref<LevelConfigurator> spawnPoints;
    Ref<LevelBounds> levelBounds;
    Ref<VoxelParticleKillHeight> voxelParticleKillHeight;

    BOOST_DESCRIBE_CLASS(LevelScope, (ScopeComponent), (), (), (spawnPoints, levelBounds, voxelParticleKillHeight))
};

} // namespace KV
