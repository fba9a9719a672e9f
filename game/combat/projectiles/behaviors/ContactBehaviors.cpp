/*
 * Decides what a projectile does when it touches something, with one behavior for each config
 * class. A behavior acts on its flight through IProjectileRuntime: it lets the body fall free,
 * slides on, bounces, or triggers the end. Analytic contacts come from the flight along the arc,
 * physical ones from the free body. The two fuses start in OnPhysicalLaunch and wait in coroutines
 * under the runtime's cancellation token. The factories at the end make the behaviors and are
 * registered by InstallContactBehaviors.
 */
#include "game/combat/projectiles/behaviors/ContactBehaviors.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/physics/Collider.h"
#include "engine/scene/SceneObject.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/impacts/VehicleImpactReceiver.h"
#include "game/combat/projectiles/behaviors/ContactBehaviorConfigs.h"
#include "game/combat/projectiles/behaviors/IProjectileContactBehavior.h"
#include "game/combat/projectiles/flight/HomingFlightModifier.h"
#include "game/combat/projectiles/flight/ProjectileFlightPipeline.h"

namespace KV
{

namespace
{

// Turns a delay into a moment on the scaled clock; TicksIn(0) is the present.
std::int64_t TicksIn(float seconds)
{
    return Clock::Current().Ticks(Time::Scaled) + Clock::ToTicks(seconds);
}

/// The body goes on as the contact has found it.
bool FallFree(IProjectileRuntime& runtime, const ProjectileContact& contact)
{
    return runtime.TryEnterPhysicalFlight({.Position = contact.Position,
                                           .Rotation = contact.Rotation,
                                           .LinearVelocity = contact.Velocity,
                                           .AngularVelocity = contact.AngularVelocity,
                                           .InitialContactNormal = contact.Normal});
}

GameEntityScope* EntityOf(const ProjectileContact& contact)
{
    // The collider may sit deep inside an entity, so the search goes up through the parents. Null
    // stands for plain surroundings or no collider.
    return contact.OtherCollider ? contact.OtherCollider->Object().GetInParents<GameEntityScope>() : nullptr;
}

class TimedPhysicsContact : public Living, public IProjectileContactBehavior
{
public:
    using Config = TimedPhysicsContactBehaviorConfig;

    TimedPhysicsContact(const Config& config, const ProjectileBehaviorContext& context)
        : config(config), runtime(context.Runtime)
    {}

    // The fuse is not lit here but in OnPhysicalLaunch, so time spent on the arc does not count.
    void HandleAnalyticContact(const ProjectileContact& contact) override { FallFree(runtime, contact); }

    void HandlePhysicalContact(const ProjectileContact&) override {}

    void OnPhysicalLaunch(const ProjectilePhysicalStart&) override { Forget(BurnAsync(), this); }

private:
    Task<> BurnAsync()
    {
        const Token token = runtime.CancellationToken();
        co_await Delay(config.FuseDuration, token);
        // The end is claimed before the second wait. With a fuse of 3 and a detonation of 0.5, it
        // commits at 3 seconds and goes off at 3.5; if the claim is refused, it leaves the end
        // alone.
        if (!runtime.TryCommitTerminal()) co_return;
        if (config.DetonationDuration > 0) co_await Delay(config.DetonationDuration, token);
        runtime.TryTriggerCurrentPoseTerminal();
    }

    const Config& config;
    IProjectileRuntime& runtime;
};

class DualFuseContact : public Living, public IProjectileContactBehavior
{
public:
    using Config = DualFusePhysicsContactBehaviorConfig;

    DualFuseContact(const Config& config, const ProjectileBehaviorContext& context)
        : config(config), runtime(context.Runtime)
    {}

    void HandleAnalyticContact(const ProjectileContact& contact) override { FallFree(runtime, contact); }

    void OnPhysicalLaunch(const ProjectilePhysicalStart& start) override
    {
        // Has to come first: Touch can only bring the deadline forward, and BurnAsync would find
        // the initial 0 already past.
        deadline = TicksIn(config.SelfDestructDelay);
        // A start with a contact normal came out of a touch, which counts as the first one. A
        // normal of zero means that nothing was touched.
        if (SquaredLength(start.InitialContactNormal) > 1e-10f) Touch();
        Forget(BurnAsync(), this);
    }

    void HandlePhysicalContact(const ProjectileContact&) override { Touch(); }

private:
    void Touch()
    {
        if (std::exchange(hasTouched, true)) return;
        // Never later than before. With delays of 2 and 0.2, a touch at 0.5 seconds sets the end
        // to 0.7, but one at 1.9 leaves it at 2.
        deadline = std::min(deadline, TicksIn(config.ContactDetonationDelay));
    }

    Task<> BurnAsync()
    {
        // The condition reads the deadline anew, so a touch during the wait still shortens it.
        co_await WaitUntil([this] { return TicksIn(0) >= deadline; }, runtime.CancellationToken());
        if (runtime.TryCommitTerminal()) runtime.TryTriggerCurrentPoseTerminal();
    }

    const Config& config;
    IProjectileRuntime& runtime;
    std::int64_t deadline = 0; // in ticks of the battle's time
    bool hasTouched = false;
};

class HomingObstacleContact : public Living, public IProjectileContactBehavior
{
public:
    using Config = HomingObstacleContactBehaviorConfig;

    // The modifier is looked up just once, so it has to be in the pipeline before this behavior is
    // made.
    HomingObstacleContact(const Config& config, const ProjectileBehaviorContext& context)
        : config(config), runtime(context.Runtime), homing(context.FlightPipeline.Find<HomingFlightModifier>())
    {
        if (!homing) Log::Error("Homing obstacle contact behavior requires a homing flight modifier.");
    }

    void HandleAnalyticContact(const ProjectileContact& contact) override
    {
        // Only an obstacle that belongs to no entity is slid along, and only after homing has
        // begun; any other touch sets it off.
        if (!homing || !homing->IsActivated() || EntityOf(contact))
            runtime.TryTriggerContactTerminal(contact);
        else if (runtime.TryContinueAnalyticContact(contact) && !std::exchange(isSliding, true))
            Forget(SlideAsync(), this);
    }

    void HandlePhysicalContact(const ProjectileContact& contact) override
    {
        runtime.TryTriggerContactTerminal(contact);
    }

private:
    Task<> SlideAsync()
    {
        if (config.ObstacleDetonationDelay > 0)
            co_await Delay(config.ObstacleDetonationDelay, runtime.CancellationToken());
        runtime.TryTriggerCurrentPoseTerminal();
    }

    const Config& config;
    IProjectileRuntime& runtime;
    const HomingFlightModifier* homing; // null: it goes off at its first touch
    bool isSliding = false;
};

class RicochetContact : public IProjectileContactBehavior
{
public:
    using Config = RicochetProjectileContactConfig;

    RicochetContact(const Config& config, const ProjectileBehaviorContext& context)
        : config(config), runtime(context.Runtime)
    {}

    void HandleAnalyticContact(const ProjectileContact& contact) override { Bounce(contact); }

    void HandlePhysicalContact(const ProjectileContact& contact) override { Bounce(contact); }

private:
    static bool IsVehicle(const ProjectileContact& contact)
    {
        const GameEntityScope* entity = EntityOf(contact);
        // Whatever entity offers an IEntityImpactReceiver counts as a vehicle.
        return entity && entity->TryResolve<IEntityImpactReceiver>();
    }

    void Bounce(const ProjectileContact& contact)
    {
        constexpr float distance = 0.02f; // from the surface
        // Both kinds of contact share the flag, so the second touch ends it whichever way it
        // flies.
        if (hasBounced || (config.ExplodeOnVehicleHit && IsVehicle(contact)))
        {
            runtime.TryTriggerContactTerminal(contact);
            return;
        }
        // Set before the flight resumes, so that a contact raised by that already counts as the
        // second.
        hasBounced = true;
        // Mirrors the velocity at the surface, for which the normal must have length 1. With (10,
        // -10, 0) on a floor the dot product is -10, which gives (10, 10, 0), and a retention of
        // 0.8 leaves (8, 8, 0).
        const Vec3 reflected = contact.Velocity - contact.Normal * (2 * Dot(contact.Velocity, contact.Normal));
        // Starts a little off the surface, so as not to touch it again at once.
        runtime.TryResumeFlight(contact.Position + contact.Normal * distance, reflected * config.SpeedRetention);
    }

    const Config& config;
    IProjectileRuntime& runtime;
    bool hasBounced = false;
};

template <class Behavior>
class BehaviorFactory : public Living, public IProjectileContactBehaviorFactory
{
public:
    std::type_index ConfigType() const override { return typeid(typename Behavior::Config); }

    std::shared_ptr<IProjectileContactBehavior> Create(const BaseProjectileContactBehaviorConfig& config,
                                                       const ProjectileBehaviorContext& context) const override
    {
        // The cast is unchecked, so the caller has to pick the factory by ConfigType. The behavior
        // keeps a reference to the config, which must outlive it.
        return std::make_shared<Behavior>(static_cast<const Behavior::Config&>(config), context);
    }
};

} // namespace

// A new behavior needs its own line here to be found by its config class.
void InstallContactBehaviors(Builder& level)
{
    level.Add<BehaviorFactory<TimedPhysicsContact>>().As<IProjectileContactBehaviorFactory>();
    level.Add<BehaviorFactory<DualFuseContact>>().As<IProjectileContactBehaviorFactory>();
    level.Add<BehaviorFactory<HomingObstacleContact>>().As<IProjectileContactBehaviorFactory>();
    level.Add<BehaviorFactory<RicochetContact>>().As<IProjectileContactBehaviorFactory>();
}

} // namespace KV
