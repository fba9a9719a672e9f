/*
 * Breaks a sound projectile config in one way at a time and compares the complete validation
 * message, with the path to each fault, and then looks for deferred damage in configs that lead to
 * further configs. MakeSound supplies the starting point, and LitterConfig stands for an effect
 * that has a child projectile. Configs and effects hold each other by shared pointers, so the
 * tests that tie them into a circle have to cut it again before they end.
 */
#include "engine/core/Errors.h"
#include "game/combat/hazards/DeferredDamage.h"
#include "game/combat/hazards/FireAreaTerminalEffect.h"
#include "game/combat/hazards/ProjectileHazardConfigs.h"
#include "game/combat/projectiles/ProjectileCheck.h"
#include "game/combat/projectiles/behaviors/ContactBehaviorConfigs.h"
#include "game/combat/projectiles/behaviors/PrimaryActions.h"
#include "game/combat/projectiles/endings/CompoundTerminalEffects.h"
#include "game/combat/projectiles/endings/SpawnProjectilesTerminalEffect.h"
#include "game/combat/projectiles/flight/FlightModifierConfigs.h"

#include <gtest/gtest.h>
#include <limits>

using namespace KV;

namespace
{

/// Throws out further projectiles.
class LitterConfig : public BaseProjectileTerminalEffectConfig
{
public:
    explicit LitterConfig(std::shared_ptr<ProjectileConfig> child) : child(std::move(child)) {}

    // Hands the child over under the name that appears in the path, as in
    // "Entries[0].Effect.Projectile", and leaves the descent and the search for cycles to the
    // check.
    void Check(ProjectileCheck& check) const override { check.Child("Projectile", child); }

private:
    const std::shared_ptr<ProjectileConfig> child;
};

// Sets only the resource; all else keeps its default and passes the check. The name is where the
// paths in the messages begin.
std::shared_ptr<ProjectileConfig> MakeSound(const char* name)
{
    const auto config = std::make_shared<ProjectileConfig>(name);
    config->ProjectileResource = ResourceReference<ProjectileController>("Projectiles/Shell");
    return config;
}

// A curve that stays at 1 and jumps to the value at 0.5. The infinite tangents make the jump and
// must not be reported as faults.
AnimationCurve Step(float value)
{
    constexpr float infinity = std::numeric_limits<float>::infinity();
    return AnimationCurve({{0, 1, 0, infinity}, {0.5f, value, infinity, 0}});
}

TEST(ProjectileCheck, SaysWhereAndWhatIsWrong)
{
    using Config = ProjectileConfig;
    // The cast holds only while the config still has the effect it was made with, so a case must
    // use this before it replaces TerminalEffect.
    const auto explosion = [](Config& config) -> DamageExplosionTerminalEffectConfig& {
        return static_cast<DamageExplosionTerminalEffectConfig&>(*config.TerminalEffect);
    };
    // The flag says whether homing starts with the launch. If it doesn't, something else must
    // start it, and the cases with false turn on that.
    const auto homing = [](bool onLaunch) {
        const auto modifier = std::make_shared<HomingFlightModifierConfig>();
        modifier->ActivateOnLaunch = onLaunch;
        return modifier;
    };
    const auto steering = std::make_shared<ManualSteeringFlightModifierConfig>();
    const auto composite = [](std::vector<CompositeTerminalEffectEntry> entries) {
        const auto effect = std::make_shared<CompositeTerminalEffectConfig>();
        effect->Entries = std::move(entries);
        return effect;
    };

    const struct
    {
        std::function<void(Config& config)> Break;
        // The expected message in full, one fault to a line and in the order found. Empty means
        // that the config is valid.
        std::string Lines;
    } cases[] = {
        {[](auto&) {}, ""},
        {[](auto& c) { c.ShotsCount = 0; }, "S.ShotsCount: must be at least 1."},
        {[](auto& c) { c.FinalProjectileSpreadAngle = 90; },
         "S.FinalProjectileSpreadAngle: must be finite and within 0…89.9."},
        {[](auto& c) { c.LaunchSpeed = std::nanf(""); }, "S.LaunchSpeed: must be finite and at least 0.01."},
        {[](auto& c) { c.ProximityFuse = {.Radius = 0}; }, ""},
        {[](auto& c) { c.ProximityFuse = {.Enabled = true, .Radius = 0}; },
         "S.ProximityFuse.Radius: must be finite and at least 0.01."},
        {[](auto& c) { c.ActionModifiers->BerserkMultiplierByMissingHealth = Step(3); }, ""},
        {[](auto& c) { c.ActionModifiers->BerserkMultiplierByMissingHealth = Step(0.5f); },
         "S.ActionModifiers.BerserkMultiplierByMissingHealth: keys must have finite times in 0–1 and values in the "
         "supported range."},
        {[&](auto& c) { explosion(c).DistanceFalloff = AnimationCurve({{0, 1, 0, 4}, {1, 0.5f, 0, 0}}); },
         "S.TerminalEffect.DistanceFalloff: the interpolated curve leaves the supported value range."},
        {[&](auto& c) { explosion(c).Damage.DamageRadius = -1; },
         "S.TerminalEffect.Damage.DamageRadius: must be finite and at least 0."},
        {[&](auto& c) { c.FlightModifiers = {homing(false)}; },
         "S.FlightModifiers[0]: tap-activated homing requires a homing activation primary action."},
        {[&](auto& c) {
             // The same modifier as in the case before, now with a primary action that can start
             // it, so the complaint is gone.
             c.FlightModifiers = {homing(false)};
             c.PrimaryAction = std::make_shared<ActivateHomingProjectilePrimaryActionConfig>();
         },
         ""},
        {[&](auto& c) { c.FlightModifiers = {steering, nullptr, steering}; },
         "S.FlightModifiers[1]: a modifier is missing.\n"
         "S.FlightModifiers: at most one homing and one manual steering modifier are supported."},
        {[](auto& c) { c.ContactBehavior = std::make_shared<HomingObstacleContactBehaviorConfig>(); },
         "S.ContactBehavior: homing obstacle contact requires exactly one homing flight modifier."},
        {[&](auto& c) { c.TerminalEffect = composite({}); },
         "S.TerminalEffect.Entries: at least one terminal effect is required."},
        {[&](auto& c) { c.TerminalEffect = composite({{0, c.TerminalEffect}}); },
         "S.TerminalEffect.Entries: damage weights must have a positive finite sum."},
        {[&](auto& c) {
             // The effect can contain itself only once it exists, so its entry is added
             // afterwards. The message stops at the first return to it and doesn't go round again.
             const auto inner = composite({});
             inner->Entries = {{1, inner}};
             c.TerminalEffect = inner;
         },
         "S.TerminalEffect.Entries[0].Effect: cyclic terminal effect dependency."},
        {[&](auto& c) {
             // One bomblet is reached by two ways. Its own fault, the ShotsCount, is told once, at
             // the first. The steering is a fault only because it is thrown out as a physical
             // child, so it is told for both places.
             const auto bomblet = MakeSound("Bomblet");
             bomblet->FlightModifiers = {steering};
             bomblet->ShotsCount = -1;
             c.TerminalEffect = composite(
                 {{1, std::make_shared<LitterConfig>(bomblet)}, {1, std::make_shared<LitterConfig>(bomblet)}});
         },
         "S.TerminalEffect.Entries[0].Effect.Projectile.FlightModifiers: physical children cannot use analytic "
         "steering.\n"
         "S.TerminalEffect.Entries[0].Effect.Projectile.ShotsCount: must be at least 1.\n"
         "S.TerminalEffect.Entries[1].Effect.Projectile.FlightModifiers: physical children cannot use analytic "
         "steering."},
    };

    for (const auto& [breakIt, lines] : cases)
    {
        // A fresh config for each case, so that no fault is carried into the next.
        const auto config = MakeSound("S");
        breakIt(*config);
        EXPECT_EQ(config->GetValidationMessage(), lines);
        // Both ways of asking must agree: an empty message means that ValidateProjectile returns,
        // any other that it throws.
        if (lines.empty())
            ValidateProjectile(*config);
        else
            EXPECT_THROW(ValidateProjectile(*config), InvalidOperationError);
        if (auto* effect = dynamic_cast<CompositeTerminalEffectConfig*>(config->TerminalEffect.get()))
            effect->Entries.clear(); // a cycle doesn't go by itself
    }

    const auto config = MakeSound("S");
    // The projectile brings forth itself. The message gives the way to the point of return and the
    // name of the config found there.
    config->TerminalEffect = std::make_shared<LitterConfig>(config);
    EXPECT_EQ(config->GetValidationMessage(),
              "S.TerminalEffect.Projectile: cyclic projectile dependency refers back to 'S'.");
    // The child pointer is const, so the circle of owners is cut here; otherwise the config would
    // keep itself alive.
    config->TerminalEffect.reset();
}

TEST(DeferredDamage, IsFoundInAllThatAProjectileBringsForth)
{
    const auto end = [](auto effect) {
        const auto config = MakeSound("S");
        config->TerminalEffect = std::move(effect);
        return config;
    };
    const auto throwing = [&](std::shared_ptr<ProjectileConfig> child) {
        const auto effect = std::make_shared<SpawnProjectilesTerminalEffectConfig>();
        effect->Projectile = std::move(child);
        return end(effect);
    };
    const auto both = [&](auto first, auto second) {
        const auto effect = std::make_shared<CompositeTerminalEffectConfig>();
        effect->Entries = {{1, std::move(first)}, {1, std::move(second)}};
        return end(effect);
    };
    const auto plain = MakeSound("S"), mine = MakeSound("S");
    mine->ContactBehavior = std::make_shared<MineProjectileContactConfig>();
    const auto fire = std::make_shared<FireAreaTerminalEffectConfig>();
    const auto circle = throwing(nullptr);
    // A config can't be handed to the effect it is about to own, so the effect starts without a
    // child and gets it through this reference, which closes the circle.
    auto& again = static_cast<SpawnProjectilesTerminalEffectConfig&>(*circle->TerminalEffect).Projectile;
    again = circle;

    const auto isLate = [](const auto& config) { return HasDeferredDamage(*config); };
    // Throwing out further projectiles isn't late damage in itself. The circle must give an answer
    // too, so the search has to notice where it has already been.
    EXPECT_FALSE(isLate(plain) || isLate(throwing(plain)) || isLate(circle));
    // Found in the contact behaviour, in the child of a child-throwing effect, and in the terminal
    // effect itself.
    EXPECT_TRUE(isLate(mine) && isLate(throwing(mine)) && isLate(end(fire)));
    EXPECT_TRUE(isLate(end(std::make_shared<StickyProjectileTerminalEffectConfig>())));
    // The first entry is harmless and the second is not, so the search may not stop after the
    // first.
    EXPECT_TRUE(isLate(both(throwing(plain)->TerminalEffect, fire)));
    // Cuts the circle while it still holds the effect that this reference points into.
    again.reset();
}

} // namespace
