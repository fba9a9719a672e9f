/*
 * Turns a tap on a flying projectile into a call on its runtime or its homing modifier. A factory,
 * found by the class of the configuration, makes one handler for one projectile from the context.
 * The handler takes what it needs from there when it is made, and Execute then runs at the tap.
 * The Check methods report configurations that the handlers could not work with.
 */
#include "game/combat/projectiles/behaviors/PrimaryActions.h"

#include "engine/core/Errors.h"
#include "game/combat/projectiles/ProjectileCheck.h"
#include "game/combat/projectiles/behaviors/IProjectilePrimaryActionHandler.h"
#include "game/combat/projectiles/flight/HomingFlightModifier.h"
#include "game/combat/projectiles/flight/ProjectileFlightPipeline.h"

namespace KV
{

namespace
{

class DetonateAction : public IProjectilePrimaryActionHandler
{
public:
    using Config = DetonateProjectilePrimaryActionConfig;

    DetonateAction(const Config&, const ProjectileBehaviorContext& context) : runtime(context.Runtime) {}

    void Execute() override { runtime.TryTriggerCurrentPoseTerminal(); }

private:
    IProjectileRuntime& runtime;
};

class ActivateHomingAction : public IProjectilePrimaryActionHandler
{
public:
    using Config = ActivateHomingProjectilePrimaryActionConfig;

    ActivateHomingAction(const Config&, const ProjectileBehaviorContext& context)
        : homing(context.FlightPipeline.Find<HomingFlightModifier>())
    {
        // Thrown while the handler is being made, so that Execute can use the pointer without a
        // test.
        if (!homing) throw InvalidOperationError("Homing primary action requires a homing flight modifier.");
    }

    void Execute() override { homing->Activate(); }

private:
    HomingFlightModifier* homing;
};

class TurboAction : public IProjectilePrimaryActionHandler
{
public:
    using Config = TurboProjectilePrimaryActionConfig;

    TurboAction(const Config& config, const ProjectileBehaviorContext& context)
        : runtime(context.Runtime), multiplier(config.SpeedMultiplier)
    {}

    // Once a redirect has succeeded, the runtime is not asked again. A refused one leaves isUsed
    // false, so the next tap may try anew. With a multiplier of 2, a speed of 20 becomes 40 and
    // stays there at the second tap.
    void Execute() override { isUsed = isUsed || runtime.TryRedirect(runtime.Velocity() * multiplier); }

private:
    IProjectileRuntime& runtime;
    const float multiplier;
    bool isUsed = false;
};

template <class Action>
class ActionFactory : public Living, public IProjectilePrimaryActionHandlerFactory
{
public:
    std::type_index ConfigType() const override { return typeid(typename Action::Config); }

    std::shared_ptr<IProjectilePrimaryActionHandler> Create(const BaseProjectilePrimaryActionConfig& config,
                                                            const ProjectileBehaviorContext& context) const override
    {
        // The cast is unchecked: it relies on the caller having picked this factory by ConfigType.
        return std::make_shared<Action>(static_cast<const Action::Config&>(config), context);
    }
};

} // namespace

void ActivateHomingProjectilePrimaryActionConfig::Check(ProjectileCheck& check) const
{
    if (CountModifiers<HomingFlightModifierConfig>(check.Projectile()) != 1)
        check.Fault("", "homing activation requires exactly one homing flight modifier.");
}

void TurboProjectilePrimaryActionConfig::Check(ProjectileCheck& check) const
{
    check.AtLeast("SpeedMultiplier", SpeedMultiplier, 1);
}

// A new action needs its own line here, a Config alias and a constructor that takes the
// configuration and the context.
void InstallPrimaryActions(Builder& level)
{
    level.Add<ActionFactory<DetonateAction>>().As<IProjectilePrimaryActionHandlerFactory>();
    level.Add<ActionFactory<ActivateHomingAction>>().As<IProjectilePrimaryActionHandlerFactory>();
    level.Add<ActionFactory<TurboAction>>().As<IProjectilePrimaryActionHandlerFactory>();
}

} // namespace KV
