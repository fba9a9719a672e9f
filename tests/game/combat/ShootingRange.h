/*
 * Sets up a small level in which projectiles can be launched at targets, while the test scripts
 * their endings, their contacts and the player's input. ShootingRange builds a shell template and
 * a scope of services; AddTarget makes targets as children of that scope. Launch and
 * LaunchPhysical take a shell from the pool and start it with the activation data and services of
 * the range. Tests change Config, Damage, Player and Targets before a launch, because the
 * activation is put together at that moment.
 */
#pragma once

#include "engine/data/TypeRegistry.h"
#include "engine/inject/Builder.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/scene/SceneTypes.h"
#include "game/combat/entities/EntityDamageZone.h"
#include "game/combat/entities/EntityIdentityData.h"
#include "game/combat/entities/EntityTarget.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/impacts/CombatVoxelDamageExecutor.h"
#include "game/combat/impacts/ImpactEffectExecutor.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "game/combat/level/GameplayFlowConfig.h"
#include "game/combat/level/LevelBounds.h"
#include "game/combat/projectiles/behaviors/ProjectileBehaviorFactory.h"
#include "game/combat/projectiles/damage/ProjectileDamageAllocation.h"
#include "game/combat/projectiles/endings/ProjectileTerminalEffectDispatcher.h"
#include "game/combat/projectiles/flight/ProjectileFlight.h"
#include "game/common/pooling/PoolingSystem.h"
#include "tests/engine/physics/TestWorld.h"
#include "tests/support/Author.h"

namespace KV
{

// Carries no settings: its type alone ties a projectile's terminal effect to Bang.
class BangConfig : public BaseProjectileTerminalEffectConfig
{};

/// Notes where projectiles go off, and does what the test wants.
class Bang : public ProjectileTerminalEffectProcessor<BangConfig>
{
public:
    // Contexts in the order in which they were processed. They are noted before Effect runs, so an
    // effect that throws still leaves its entry.
    std::vector<ProjectileTerminalContext> Heard;
    // May stay empty, in which case the processor answers with a default result.
    std::function<Task<ProjectileTerminalResult>(Token token)> Effect;

protected:
    Task<ProjectileTerminalResult> ProcessTypedAsync(std::shared_ptr<const BangConfig>,
                                                     ProjectileTerminalContext context,
                                                     ProjectileTerminalEffectDispatcher&, Token token) override
    {
        Heard.push_back(std::move(context));
        return Effect ? Effect(token) : ProjectileTerminalResult();
    }
};

/// A contact behaviour that the test plays.
class ScriptedContactConfig : public BaseProjectileContactBehaviorConfig
{
public:
    // Must be set before the first contact, since calling an empty std::function throws. Analytic
    // and physical contacts both end up here, so a handler that cares about the difference has to
    // look at the contact.
    std::function<void(IProjectileRuntime& flight, const ProjectileContact& contact)> Handle;
};

class ScriptedContactFactory : public Living, public IProjectileContactBehaviorFactory
{
public:
    // Names the one config type that Create can take, as the cast there is not checked.
    std::type_index ConfigType() const override { return typeid(ScriptedContactConfig); }

    std::shared_ptr<IProjectileContactBehavior> Create(const BaseProjectileContactBehaviorConfig& config,
                                                       const ProjectileBehaviorContext& context) const override
    {
        // The behaviour keeps references to the config and the flight and copies neither, so both
        // must outlive it. In return, a Handle replaced later takes effect at the next contact.
        return std::make_shared<Behavior>(static_cast<const ScriptedContactConfig&>(config), context.Runtime);
    }

private:
    struct Behavior : IProjectileContactBehavior
    {
        Behavior(const ScriptedContactConfig& config, IProjectileRuntime& flight) : Config(config), Flight(flight) {}

        void HandleAnalyticContact(const ProjectileContact& contact) override { Config.Handle(Flight, contact); }

        void HandlePhysicalContact(const ProjectileContact& contact) override { Config.Handle(Flight, contact); }

        const ScriptedContactConfig& Config;
        IProjectileRuntime& Flight;
    };
};

// Stands in for the player's input: a test writes Input directly, and the next call of State
// returns a copy of it.
class Finger : public Living, public IProjectileInputController
{
public:
    // Hands out the observable itself, so a test can switch it and reach those who subscribed.
    Observable<bool>& IsActive() override { return isActive; }

    ProjectileInputState State() const override { return Input; }

    ProjectileInputState Input;

private:
    Observable<bool> isActive;
};

/// The services of a level that has a place for everybody.
class RangeLevel : public ScopeComponent
{
public:
    void Configure(Builder& builder) override
    {
        builder.Use(std::make_shared<GameplayFlowConfig>());
        // Passed by reference, not copied. The bounds have to sit on the same object as this
        // component before Configure runs, because the result of Get is dereferenced unchecked.
        builder.Use(std::ref(*Get<LevelBounds>()));
        builder.Add<CombatActionTracker>();
        builder.Add<CombatDamageBatch>();
        builder.Add<CombatVoxelDamageExecutor>();
        builder.Add<ImpactEffectExecutor>();
        // Registered under the interface as well as its scripted contact counterpart below, so
        // that they are found as one of the processors and factories rather than by their test
        // types.
        builder.Add<Bang>().As<IProjectileTerminalEffectProcessor>();
        builder.Add<ScriptedContactFactory>().As<IProjectileContactBehaviorFactory>();
        builder.Add<ProjectileTerminalEffectDispatcher>();
        builder.Add<ProjectileBehaviorFactory>();
        builder.Add<ProjectileServices>();
    }
};

/// An empty level of 200 m and plain shells, which weigh nothing while they are guided.
struct ShootingRange : TestWorld
{
    // Runs after all the members have been initialized, so Bounds and Level already exist here and
    // Model is still empty.
    ShootingRange()
    {
        RegisterSceneTypes(types);
        RegisterPhysicsTypes(types);
        types.Add<ProjectileController>();
        types.Add<EntityTarget>();
        types.Add<EntityDamageZone>();
        types.Add<EntityDamageZoneConfig>();
        types.Add<GameEntityScope>();
        PoolingSystem::SetRootScene(scene);
        SceneObject& shell = scene.Create("Shell");
        // Switched off before the components are added, as this object serves as a model to copy
        // and should not take part in the level itself.
        shell.SetActive(false);
        shell.Add<RigidBody>().SetSettings({.UseGravity = false, .Interpolate = true});
        shell.Add<SphereCollider>().SetRadius(0.15f);
        // The empty owner means that the template does not keep the shell alive; the scene does.
        Model = Template<ProjectileController>(std::shared_ptr<void>(), &shell.Add<ProjectileController>());
        Config->TerminalEffect = std::make_shared<BangConfig>();
        // Sets the field by its authored name, the way level data would.
        Author(Bounds, "size", Vec3(200));
    }

    /// Somebody with a point to aim at, and nothing to hit but what `dress` adds.
    GameEntityScope& AddTarget(Vec3 position, const std::function<void(SceneObject& model)>& dress = {})
    {
        // The model sleeps while it is dressed, so that nothing added by `dress` wakes before the
        // target is complete. `dress` runs before EntityTarget is added and can't count on finding
        // it.
        SceneObject& model = Make({});
        model.SetActive(false);
        if (dress) dress(model);
        // The aim point is the model's own origin, so shots aimed at the target go to `position`
        // unless `dress` moves things.
        Author(model.Add<EntityTarget>(), "aimPoint", Ref(model.GetTransform()));
        auto& target = CreateChildScope<GameEntityScope>(
            Level, Template<SceneObject>(std::shared_ptr<void>(), &model), [&](Builder& builder) {
                builder.Use(GameEntitySpawnRequest{.SpawnPose = {position, {}}});
                builder.Use(GameEntityStats{100});
                // Every target gets equal identity data. Tests tell targets apart by the returned
                // scopes.
                builder.Use(std::make_shared<EntityIdentityData>(1, false, ReadOnly<std::string>(),
                                                                 ReadOnly<std::shared_ptr<AvatarConfig>>(), 0));
            });
        // Wakes the target once its scope has been built, when its services are there to be used.
        target.Object().SetActive(true);
        // The target is not entered in Targets. A test that wants shells to know about it has to
        // add it there before launching.
        return target;
    }

    // Copies the list of targets, so later changes to Targets don't reach shells in flight. Config
    // and Damage are shared pointers to the same objects for every launch, unless the test
    // replaces them in between.
    ProjectileActivationContext MakeActivation() const
    {
        return {.ProjectileConfig = Config,
                .DamageAllocation = Damage,
                .Targets = std::make_shared<const std::vector<Ref<GameEntityScope>>>(Targets)};
    }

    std::shared_ptr<ProjectileFlight> Launch(const BallisticTrajectory& arc, const WindShotSnapshot& wind = {},
                                             const Token& token = {})
    {
        const ProjectileLaunchContext launch{MakeActivation(), *Player, arc, wind};
        // The shell starts at the origin of the arc and faces along the initial velocity.
        const Quaternion ahead = LookRotation(arc.InitialVelocity);
        return PoolingSystem::Pool(Model, {.Position = arc.Origin, .Rotation = ahead})
            ->Launch(launch, Level.Services().Get<ProjectileServices>(), token);
    }

    // Here the pose comes from the start data and not from an arc, and neither the player's input
    // nor a wind is passed on.
    std::shared_ptr<ProjectileFlight> LaunchPhysical(const ProjectilePhysicalStart& start, const Token& token = {})
    {
        return PoolingSystem::Pool(Model, {.Position = start.Position, .Rotation = start.Rotation})
            ->LaunchPhysical(MakeActivation(), start, Level.Services().Get<ProjectileServices>(), token);
    }

    TypeRegistry types;
    Template<ProjectileController> Model;
    std::shared_ptr<ProjectileConfig> Config = std::make_shared<ProjectileConfig>();
    std::shared_ptr<Finger> Player = std::make_shared<Finger>();
    std::vector<Ref<GameEntityScope>> Targets;
    // The first and only root of CreateRoots(100, 1). Successive launches share it, so a test that
    // needs separate allocations must assign a new one.
    ProjectileDamageAllocation::Pointer Damage = ProjectileDamageAllocation::CreateRoots(100, 1)[0];
    // Has to stay above Level: members are initialized in the order of declaration, and Level is
    // added to the object of the bounds.
    LevelBounds& Bounds = Make({}).Add<LevelBounds>();
    RangeLevel& Level = Bounds.Object().Add<RangeLevel>();
};

} // namespace KV
