/*
 * Checks what a shot leaves behind once it has ended: fire that burns over turns or seconds,
 * explosives that it sets off, and ice that holds a vehicle. Aftermath adds the fire, effects and
 * detonation systems to a ShootingRange and starts combat at turn 5. The tests then deploy an
 * effect, move on with Run and BeginTurn, and read health or durability. The number of the turn
 * matters, because neither fire nor ice loses anything in the turn in which it was made.
 */
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/combat/hazards/BattleEffectsSystem.h"
#include "game/combat/hazards/ExplosiveDetonationQueue.h"
#include "game/combat/hazards/FireAreaSystem.h"
#include "game/combat/hazards/FreezeTerminalEffect.h"
#include "game/combat/hazards/VehicleFreezeState.h"
#include "game/combat/shots/ShootingConfig.h"
#include "tests/game/combat/ShootingRange.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// A level in which a shot of 100 points may leave something behind.
struct Aftermath : ShootingRange
{
    Aftermath()
    {
        // The systems take part in combat only after these three calls: they learn the targets,
        // combat is switched on, and turn 5 begins, which is the turn the fires below are lit in.
        effects.Initialize(Targets);
        effects.SetCombatActive(true);
        effects.BeginTurn({}, 5);
    }

    ProjectileTerminalContext At(Vec3 point)
    {
        ProjectileActivationContext activation = MakeActivation();
        // Begins an action of its own for each context, so the damage that follows has an actor to
        // belong to.
        activation.ActionContext = level.Get<CombatActionTracker>().Begin(CombatActor{7, true});
        return {activation, {.Position = point, .Point = point, .Velocity = {0, -3, 0}, .Normal = Axis::Up}, {}};
    }

    GameEntityScope& AddVehicle(Vec3 position)
    {
        return AddTarget(position, [](SceneObject& model) { model.Add<BoxCollider>(); });
    }

    static int HealthOf(const GameEntityScope& entity)
    {
        return entity.Resolve<EntityHealth>().CurrentHealth().Value();
    }

    Scope& level = Level.Services().CreateChild([](Builder& builder) {
        const auto shooting = std::make_shared<ShootingConfig>();
        shooting->HitMask = LayerMask::All();
        builder.Use(shooting);
        builder.Add<FireAreaSystem>().As<ILastingEffects>();
        builder.Add<BattleEffectsSystem>();
        builder.Add<ExplosiveDetonationQueue>();
    });
    // Taken from level and so declared after it, because members are initialised in the order of
    // their declaration.
    BattleEffectsSystem& effects = level.Get<BattleEffectsSystem>();
};

TEST(LastingEffects, FireSharesItsDamageOverItsTime)
{
    using enum ProjectileEffectTimeMode;

    const struct
    {
        ProjectileEffectTimeMode Mode;
        float Duration;
        // The 100 points are spread over the duration. Over 3 turns each takes a third: 67, 34, 0.
        // Over 2.5 turns a full turn takes 40, and the last half turn the remaining 20: 60, 20, 0.
        // In real time over 2 s each second takes 50. The last zeros show that nothing more
        // happens afterwards.
        std::vector<int> Healths; // after each of the next turns, which begin a second apart
    } cases[] = {
        {TurnBased, 3, {67, 34, 0, 0}},
        {TurnBased, 2.5f, {60, 20, 0, 0}},
        {RealTime, 2, {50, 0, 0, 0}},
    };

    for (const auto& [mode, duration, healths] : cases)
    {
        Aftermath range;
        GameEntityScope& near = range.AddVehicle({1, 0, 0});
        GameEntityScope& alsoNear = range.AddVehicle({0, 0, -2});
        GameEntityScope& far = range.AddVehicle({0, 0, 9});
        FireAreaTerminalEffectConfig config;
        config.Mode = mode;
        config.Duration = duration;
        range.level.Get<FireAreaSystem>().DeployFire(config, range.At({}), 5);
        // Turn 5 is announced a second time, and as the fire was lit in it, nobody may be harmed
        // yet.
        range.effects.BeginTurn({}, 5);
        EXPECT_EQ(range.HealthOf(near), 100) << "It doesn't burn in the turn in which it was lit.";
        for (int turn = 6; const int health : healths)
        {
            // The second matters only to the real-time case; the turn-based ones burn when the
            // next turn begins.
            range.Run(1);
            range.effects.BeginTurn({}, turn++);
            EXPECT_NEAR(range.HealthOf(near), health, 1);
            // Each vehicle takes the full damage; it is not divided between those within reach.
            EXPECT_EQ(range.HealthOf(near), range.HealthOf(alsoNear));
        }
        EXPECT_EQ(range.HealthOf(far), 100);
        range.Run(0.1);
        EXPECT_TRUE(range.level.Get<FireAreaSystem>().IsEmpty());
    }
}

/// The battle may be over with the first of them.
TEST(LastingEffects, FireSetsOffAllThatItReachesInOneBlow)
{
    Aftermath range;
    std::vector<ExplosiveObject*> barrels;
    for (const float x : {-1.f, 0.f, 1.f})
        barrels.push_back(&range.MakeBox({x, 0, 0}, Vec3(0.5f)).Object().Add<ExplosiveObject>());
    // Follows the making of the barrels, so that they are in the scene that is handed over.
    range.level.Get<ExplosiveDetonationQueue>().Arm(range.scene);
    // Ends combat as soon as a batch of damage is completed. If the barrels went off in separate
    // batches, the first would stop the rest.
    const Subscription decided = range.Level.Services().Get<CombatDamageBatch>().Completed.Subscribe(
        [&] { range.effects.SetCombatActive(false); });
    // No time passes after this, so explosives go off when the fire is lit, whereas vehicles wait
    // for the next turn.
    range.level.Get<FireAreaSystem>().DeployFire({}, range.At({}), 5);
    for (const ExplosiveObject* barrel : barrels)
        EXPECT_FALSE(barrel->CanDetonate());
}

TEST(LastingEffects, IceMeltsAndBreaks)
{
    ShootingRange range;
    GameEntityScope& vehicle = range.AddTarget({});
    VehicleFreezeState ice(vehicle.Resolve<EntityHealth>());
    FreezeTerminalEffectConfig config;

    ice.Apply(config, 5, vehicle.Object());
    // The ice was made in turn 5, so the end of that turn melts nothing. The end of turn 6 takes a
    // third, 33.3 of 100.
    ice.CompleteTurn(5);
    EXPECT_EQ(ice.Durability().Value(), 100);
    ice.CompleteTurn(6);
    EXPECT_NEAR(ice.Durability().Value(), 66.7f, 0.1f);
    // A full attempt to move costs 35, hence 66.7 - 35 = 31.7.
    ice.ConsumeMovementAttempt(1);
    EXPECT_NEAR(ice.Durability().Value(), 31.7f, 0.1f);
    config.InitialStrength = 30;
    ice.Apply(config, 7, vehicle.Object());
    EXPECT_NEAR(ice.Durability().Value(), 31.7f, 0.1f) << "more ice makes it no weaker";
    // Costs 0.9 * 35 = 31.5 and leaves about 0.2, which still holds. The next tenth costs 3.5 and
    // breaks it.
    ice.ConsumeMovementAttempt(0.9f);
    EXPECT_TRUE(ice.IsFrozen());
    ice.ConsumeMovementAttempt(0.1f);
    EXPECT_FALSE(ice.IsFrozen());

    ice.Apply(config, 8, vehicle.Object());
    // More than the vehicle's 100 points of health, so its end must also end the ice, which was
    // given that health when it was built.
    vehicle.Resolve<EntityDamageSystem>().ApplyDamage(200, {});
    EXPECT_FALSE(ice.IsFrozen());
}

} // namespace
