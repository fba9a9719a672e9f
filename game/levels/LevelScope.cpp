/*
 * Fills the container of a level in two parts. Configure adds what the scene itself holds and the
 * systems that every level has; ConfigureLoadedLevel adds what depends on the chosen setup, and
 * lets the setup's mode add its own share last.
 */
#include "game/levels/LevelScope.h"

#include "game/combat/InstallCombat.h"
#include "game/combat/wind/WindSystem.h"
#include "game/levels/LevelEntryPoint.h"
#include "game/levels/OpponentEntityFactory.h"
#include "game/levels/PlayerVehicleFactory.h"
#include "game/levels/opponents/OpponentEntitySetupFactory.h"

namespace KV
{

void LevelScope::Configure(Builder& builder)
{
    builder.Use(std::ref(*spawnPoints));
    builder.Use(std::ref(*levelBounds));
    builder.Use(std::ref(*voxelParticleKillHeight));
    builder.Add<LevelVoxelParticleCullingSystem>();
    InstallCombat(builder);
    builder.Add<PlayerVehicleFactory>();
    builder.Add<OpponentEntityFactory>();
    builder.Add<OpponentEntitySetupFactory>();
    builder.Add<WindSystem>().As<IWindState, IWindTurnController>();
    builder.Add<LevelEntryPoint>();
}

void LevelScope::ConfigureLoadedLevel(Builder& builder, const ResolvedLevelSetup& setup,
                                      AsyncOperationLocker& loadingLocker)
{
    // The container gets its own copy of the setup, but the locker below goes in by reference: it
    // is the caller's, and must outlive the container.
    builder.Use(auto(setup));
    builder.Use(setup.LevelConfig);
    builder.Use(setup.WindSettings);
    AddCopy<WindEffectController>(builder, setup.WindSettings->EffectPrefab, Object());
    builder.Use(std::ref(loadingLocker));
    setup.Mode->ConfigureLevel(builder);
}

void LevelScope::Mark(Marks<LevelScope>& marks)
{
    // Configure dereferences all three.
    marks[&LevelScope::spawnPoints].Required();
    marks[&LevelScope::levelBounds].Required();
    marks[&LevelScope::voxelParticleKillHeight].Required();
}

} // namespace KV
