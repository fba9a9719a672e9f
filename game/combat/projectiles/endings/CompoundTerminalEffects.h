/*
 * Describes effects that are built from other effects, together with the processors that run them.
 * The configurations hold the parts and their damage weights, and name the parts through Effects,
 * so that code which walks the dependencies can reach them. Each processor is tied to its
 * configuration class by the template argument of its base.
 */
#pragma once

#include "game/combat/projectiles/endings/DamageExplosionTerminalEffectConfig.h"
#include "game/combat/projectiles/endings/ProjectileTerminalEffectDispatcher.h"

namespace KV
{

// One part of a composite and its claim on the damage.
struct CompositeTerminalEffectEntry
{
    // Relative to the sum over the entries: 1 beside a 3 gets a quarter. 0 is allowed for an
    // effect that deals no damage, as long as another weight is positive.
    float DamageWeight = 1;
    std::shared_ptr<BaseProjectileTerminalEffectConfig> Effect;

    BOOST_DESCRIBE_CLASS(CompositeTerminalEffectEntry, (), (DamageWeight, Effect), (), ())
};

/// Several effects, each when the one before is over. They share the damage by weight.
class CompositeTerminalEffectConfig : public BaseProjectileTerminalEffectConfig, public IProjectileTerminalDependencies
{
public:
    // The order is the order in which they run.
    std::vector<CompositeTerminalEffectEntry> Entries;

    // None directly. Those that a nested effect launches are for that effect to name.
    std::vector<std::shared_ptr<ProjectileConfig>> Projectiles() const override { return {}; }

    std::vector<std::shared_ptr<BaseProjectileTerminalEffectConfig>> Effects() const override;
    void Check(ProjectileCheck& check) const override;

private:
    // A new field has to be listed here too, or code that goes through the described members will
    // not see it.
    BOOST_DESCRIBE_CLASS(CompositeTerminalEffectConfig, (BaseProjectileTerminalEffectConfig), (Entries), (), ())
};

/// Two blasts: the second one goes off further in, where the first has opened the way.
class TandemTerminalEffectConfig : public BaseProjectileTerminalEffectConfig, public IProjectileTerminalDependencies
{
public:
    using Charge = std::shared_ptr<DamageExplosionTerminalEffectConfig>;

    // At least 0.01, measured from the contact point.
    float SecondChargeDistance = 1; // metres along the flight
    float SecondChargeDelay = 0.15f;
    float FirstChargeWeight = 1, SecondChargeWeight = 3; // of the damage
    // Both charges exist from the start, and each configuration has its own pair, so changing one
    // leaves other configurations alone.
    Charge FirstCharge = std::make_shared<DamageExplosionTerminalEffectConfig>();
    Charge SecondCharge = std::make_shared<DamageExplosionTerminalEffectConfig>();

    std::vector<std::shared_ptr<ProjectileConfig>> Projectiles() const override { return {}; }

    std::vector<std::shared_ptr<BaseProjectileTerminalEffectConfig>> Effects() const override
    {
        // The pointers are converted to the base class but still share ownership of the same
        // charges.
        return {FirstCharge, SecondCharge};
    }

    void Check(ProjectileCheck& check) const override;

private:
    BOOST_DESCRIBE_CLASS(TandemTerminalEffectConfig, (BaseProjectileTerminalEffectConfig),
                         (SecondChargeDistance, SecondChargeDelay, FirstChargeWeight, SecondChargeWeight, FirstCharge,
                          SecondCharge),
                         (), ())
};

// Keeps no state of its own between runs: what a run needs lives in its coroutine.
class CompositeTerminalEffectProcessor : public ProjectileTerminalEffectProcessor<CompositeTerminalEffectConfig>
{
protected:
    Task<ProjectileTerminalResult> ProcessTypedAsync(std::shared_ptr<const CompositeTerminalEffectConfig> config,
                                                     ProjectileTerminalContext context,
                                                     ProjectileTerminalEffectDispatcher& nestedEffects,
                                                     Token token) override;
};

class TandemTerminalEffectProcessor : public ProjectileTerminalEffectProcessor<TandemTerminalEffectConfig>
{
protected:
    Task<ProjectileTerminalResult> ProcessTypedAsync(std::shared_ptr<const TandemTerminalEffectConfig> config,
                                                     ProjectileTerminalContext context,
                                                     ProjectileTerminalEffectDispatcher& nestedEffects,
                                                     Token token) override;
};

} // namespace KV
