/*
 * Measures three pieces of combat work in a real proving ground: a blast among vehicles, a shell's
 * search for armour it has passed, and a step of mines and fires. Each benchmark builds its own
 * Crowd, prepares the scene, and only then creates the HeapCount and enters the timed loop, so
 * that the preparation stays out of the figures. Two of them also check that the scene was what it
 * should be and report an error otherwise, since a quick result would then mean less work.
 */
#include "engine/async/Combine.h"
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "game/combat/hazards/BattleEffectsSystem.h"
#include "game/combat/hazards/FireAreaSystem.h"
#include "game/combat/hazards/ProjectileHazardConfigs.h"
#include "game/combat/hazards/ProjectileHazardSystem.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/combat/projectiles/flight/ProjectilePassThrough.h"
#include "game/common/pooling/PoolingSystem.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/proving/ProvingGround.h"
#include "tests/support/HeapCount.h"
#include "voxels/DestructibleVoxels.h"

#include <benchmark/benchmark.h>

using namespace KV;

namespace
{

/// Four armoured vehicles around a place, which nothing shoots at yet.
struct Crowd
{
    // The order matters: members are built from top to bottom and destroyed in reverse, so the
    // application is there before the stage and the ground and outlives both.
    Application Program;
    RehearsalStage Stage;
    std::shared_ptr<ProvingGround> Ground = std::make_shared<ProvingGround>();
    std::vector<Ref<GameEntityScope>> Vehicles;
    Vec3 Place;

    Crowd()
    {
        Ground->Enter("Flat");
        Place = Ground->StartOf("Flat").Position() + Vec3(0, 0.8f, 15);
        for (const Vec3 side : {Vec3(2, 0, 0), Vec3(-2, 0, 0), Vec3(0, 0, 2.5f), Vec3(0, 0, -2.5f)})
            Vehicles.emplace_back(Ground->AddTarget(Place + side, {}));
        Run(1);
    }

    // Steps of 0.02 seconds: Run(1) makes 50 of them and Run(0.1) makes 5.
    void Run(double seconds)
    {
        for (int i = 0; i < seconds * 50; i++)
            Program.Step(0.02);
    }

    // Begins a new combat action at each call and copies the vehicles into Targets, so later
    // changes to Vehicles don't reach a shot already made.
    ProjectileActivationContext Shoot()
    {
        return {.Owner = Ground->Tank(),
                .ProjectileConfig = Assets::Current().Load<ProjectileConfig>("Configs/Projectiles/Shell"),
                .ActionContext = Ground->Get<CombatActionTracker>().Begin(Ground->Tank()),
                .DamageAllocation = ProjectileDamageAllocation::CreateRoots(30, 1)[0],
                .Targets = std::make_shared<const std::vector<Ref<GameEntityScope>>>(Vehicles)};
    }
};

/// Everything but the cells, and what one sees and hears of a loss.
void BlastAmongFourVehicles(benchmark::State& state)
{
    Crowd crowd;
    for (const Ref<GameEntityScope>& vehicle : crowd.Vehicles)
    {
        std::vector<Cindrel::DestructibleVoxels*> parts;
        vehicle->Object().GetAllInChildren<Cindrel::DestructibleVoxels>(parts);
        for (Cindrel::DestructibleVoxels* part : parts)
            Destroy(*part);
    }
    auto& impacts = crowd.Ground->Get<ImpactEffectExecutor>();
    const CombatActionContext action = crowd.Shoot().ActionContext;
    // Without force and damage the blast neither pushes nor hurts anybody, so every iteration
    // meets the same four vehicles.
    const ProjectileDamageConfig settings{.HasSplashDamage = true, .Force = 0};
    // Five steps, so that whatever the removal of the cells leaves to later frames is not
    // measured.
    crowd.Run(0.1);
    const HeapCount heap(state);
    for (auto _ : state)
    {
        // The mask holds only the layer of the first vehicle, which the others must share to be
        // hit. Layer 3, for instance, would give 1 << 3 = 8.
        const auto blast = impacts.Execute({.Point = crowd.Place,
                                            .Normal = Axis::Up,
                                            .Direction = -Axis::Up,
                                            .HitMask = {1u << crowd.Vehicles[0]->Object().Layer()},
                                            .Settings = settings,
                                            .Damage = ImpactDamage(0),
                                            .Action = action});
        if (blast.AffectedEntities.size() != 4) state.SkipWithError("It has missed somebody.");
    }
}

BENCHMARK(BlastAmongFourVehicles)->Unit(benchmark::kMicrosecond);

/// A free shell looks for armour that it has pierced, near four vehicles (1) or none (0).
void StepThroughArmour(benchmark::State& state)
{
    Crowd crowd;
    // Must come before Shoot, which copies the list.
    if (!state.range(0)) crowd.Vehicles.clear();
    const ProjectileActivationContext shot = crowd.Shoot();
    const Ref shell =
        PoolingSystem::Pool(shot.ProjectileConfig->ProjectileResource.Load(), {.Position = crowd.Place + Axis::Up});
    ProjectilePassThrough passThrough(shot, crowd.Ground->Get<ImpactEffectExecutor>(), {});
    passThrough.Open(shell->Body());
    const HeapCount heap(state);
    // The same step is asked for again and again: 0.5 is the way that a speed of 25 covers in 0.02
    // seconds.
    for (auto _ : state)
        benchmark::DoNotOptimize(
            passThrough.FindPassed(shell->Body(), crowd.Place + Axis::Up, {0, 0, 0.5f}, {0, 0, 25}));
}

BENCHMARK(StepThroughArmour)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

/// Nobody is near.
void StepOfTwentyMinesAndFiveFires(benchmark::State& state)
{
    Crowd crowd;
    const auto mine = Assets::Current().Load<ProjectileConfig>("Configs/Projectiles/Mine");
    // The cast is used unchecked, so the mine's asset must carry this kind of contact. The
    // reference stays valid because mine keeps the config alive.
    const auto& settings = std::dynamic_pointer_cast<MineProjectileContactConfig>(mine->ContactBehavior)->Settings;
    const ProjectileActivationContext shot = crowd.Shoot();
    const auto at = [&](int i) {
        // Rows of five, two apart: mine 7 lies at x = 2 * 2 - 4 = 0 and z = 6 + 2 * 1 = 8. The
        // nearest row is 6 away, while the vehicles stand within 2.5.
        return crowd.Place + Vec3(static_cast<float>(i % 5) * 2 - 4, 0, static_cast<float>(6 + 2 * (i / 5)));
    };
    for (int i = 0; i < 20; i++)
        Forget(crowd.Ground->Get<ProjectileHazardSystem>().DeployMine(settings, shot, {.Position = at(i)}));
    // The mines were deployed without waiting, so 150 steps pass before the fires are added and
    // anything is measured.
    crowd.Run(3);
    FireAreaTerminalEffectConfig fire;
    fire.Radius = 1;
    for (int i = 0; i < 5; i++)
        crowd.Ground->Get<FireAreaSystem>().DeployFire(fire, {shot, {.Point = at(i) + Vec3(0, 0, 12)}, {}}, 1);
    auto& effects = crowd.Ground->Get<BattleEffectsSystem>();
    const HeapCount heap(state);
    // Only this system is ticked; the rest of the program stands still.
    for (auto _ : state)
        effects.FixedTick();
    // A mine that had gone off would make the later steps cheaper.
    if (SceneUtils::GetAllComponents<PersistentProjectileHazard>(crowd.Ground->Place()).size() != 20)
        state.SkipWithError("Some mines are gone.");
}

BENCHMARK(StepOfTwentyMinesAndFiveFires)->Unit(benchmark::kMicrosecond);

} // namespace
