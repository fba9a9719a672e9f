/*
 * Runs terminal effects that consist of other effects, by sending each part back through the
 * dispatcher. Both processors reserve the damage for their parts before the first one starts, so
 * no part can use up what belongs to a later one. Each part gets a copy of the context with its
 * own share, and the entities it affected are merged into one result. The Check methods make sure
 * that the weights can be shared out.
 */
#include "game/combat/projectiles/endings/CompoundTerminalEffects.h"

#include "engine/async/Waits.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/projectiles/ProjectileCheck.h"
#include "game/combat/projectiles/damage/ProjectileDamageAllocation.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

void AddNew(std::vector<Ref<GameEntityScope>>& entities, const std::vector<Ref<GameEntityScope>>& more)
{
    // Somebody hit by several parts is listed once, at the place of the first hit.
    for (const Ref<GameEntityScope>& entity : more)
        if (!Contains(entities, entity)) entities.push_back(entity);
}

/// The second charge goes off inside, where it touches nobody.
ProjectileTerminalContext GetSecondCharge(const ProjectileTerminalContext& first, float distance,
                                          std::shared_ptr<ProjectileDamageAllocation> share)
{
    const ProjectileContact& hit = first.Contact;
    // At a speed of 0.01 or less the velocity gives no direction. The charge then goes in against
    // the surface normal.
    const bool isMoving = SquaredLength(hit.Velocity) > 1e-4f;
    const Vec3 direction = isMoving ? NormalizeOrZero(hit.Velocity) : -hit.Normal;
    const Vec3 place = hit.Point + direction * distance;
    // The activation is copied so that the new share does not replace the one in the first
    // charge's context.
    ProjectileActivationContext activation = first.Activation;
    activation.DamageAllocation = std::move(share);
    return {std::move(activation),
            {.Position = place,
             .Point = place,
             .Rotation = hit.Rotation,
             .Velocity = hit.Velocity,
             .Normal = hit.Normal,
             .Direction = direction},
            first.Flight};
}

} // namespace

std::vector<std::shared_ptr<BaseProjectileTerminalEffectConfig>> CompositeTerminalEffectConfig::Effects() const
{
    std::vector<std::shared_ptr<BaseProjectileTerminalEffectConfig>> effects;
    for (const CompositeTerminalEffectEntry& entry : Entries)
        effects.push_back(entry.Effect);
    return effects;
}

void CompositeTerminalEffectConfig::Check(ProjectileCheck& check) const
{
    // Returns here, as an empty list would also fail the check of the sum below.
    if (Entries.empty()) return check.Fault("Entries", "at least one terminal effect is required.");
    double sum = 0;
    for (std::size_t i = 0; i < Entries.size(); i++)
    {
        // Gives the fault its place in the list, such as Entries[1].Effect for the second entry.
        const std::string place = fmt::format("Entries[{}]", i);
        check.AtLeast(place + ".DamageWeight", Entries[i].DamageWeight, 0);
        check.Effect(place + ".Effect", Entries[i].Effect);
        sum += Entries[i].DamageWeight;
    }
    check.Weights("Entries", sum, "damage weights must have a positive finite sum.");
}

void TandemTerminalEffectConfig::Check(ProjectileCheck& check) const
{
    check.AtLeast("SecondChargeDistance", SecondChargeDistance, 0.01f);
    check.AtLeast("SecondChargeDelay", SecondChargeDelay, 0);
    check.AtLeast("FirstChargeWeight", FirstChargeWeight, 0);
    check.AtLeast("SecondChargeWeight", SecondChargeWeight, 0);
    // Added as doubles, because two large finite floats could overflow to infinity as a float.
    check.Weights("", static_cast<double>(FirstChargeWeight) + SecondChargeWeight,
                  "charge weights must have a positive finite sum.");
    check.Effect("FirstCharge", FirstCharge);
    check.Effect("SecondCharge", SecondCharge);
}

Task<ProjectileTerminalResult>
CompositeTerminalEffectProcessor::ProcessTypedAsync(std::shared_ptr<const CompositeTerminalEffectConfig> config,
                                                    ProjectileTerminalContext context,
                                                    ProjectileTerminalEffectDispatcher& nestedEffects, Token token)
{
    std::vector<double> weights;
    for (const CompositeTerminalEffectEntry& entry : config->Entries)
        weights.push_back(entry.DamageWeight);
    // One share for each entry, in the same order, which the loop below relies on. Weights 1, 1
    // and 2 split 40 damage into 10, 10 and 20.
    const auto shares = context.Activation.DamageAllocation->ReserveShares(weights);

    ProjectileTerminalResult all;
    for (std::size_t i = 0; i < shares.size(); i++)
    {
        token.ThrowIfCancelled();
        const ProjectileTerminalResult result = co_await nestedEffects.ProcessAsync(
            config->Entries[i].Effect, context.WithDamageAllocation(shares[i]), token);
        // ProcessAsync may return before the effect has run its course. Without this wait the next
        // entry would start too early.
        co_await result.Completion;
        AddNew(all.AffectedEntities, result.AffectedEntities);
    }
    // A cancellation during the last entry also ends in an exception, not in a result.
    token.ThrowIfCancelled();
    co_return all;
}

Task<ProjectileTerminalResult>
TandemTerminalEffectProcessor::ProcessTypedAsync(std::shared_ptr<const TandemTerminalEffectConfig> config,
                                                 ProjectileTerminalContext context,
                                                 ProjectileTerminalEffectDispatcher& nestedEffects, Token token)
{
    const double weights[] = {config->FirstChargeWeight, config->SecondChargeWeight};
    // By default 40 damage becomes 10 for the first charge and 30 for the second.
    const auto shares = context.Activation.DamageAllocation->ReserveShares(weights);
    ProjectileTerminalResult both =
        co_await nestedEffects.ProcessAsync(config->FirstCharge, context.WithDamageAllocation(shares[0]), token);
    // The delay counts from the return of the first charge's ProcessAsync.
    co_await Delay(config->SecondChargeDelay, token);

    // The place is reckoned from the original contact, so nothing that moves during the delay can
    // shift it.
    const ProjectileTerminalResult second = co_await nestedEffects.ProcessAsync(
        config->SecondCharge, GetSecondCharge(context, config->SecondChargeDistance, shares[1]), token);
    AddNew(both.AffectedEntities, second.AffectedEntities);
    both.Completion = second.Completion;
    co_return both;
}

} // namespace KV
