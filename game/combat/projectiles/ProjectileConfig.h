#pragma once

#include "engine/data/ResourceReference.h"
#include "engine/ui/Sprite.h"
#include "game/combat/projectiles/ProjectileController.h"
#include "game/common/ConfigAsset.h"
#include "game/common/pooling/PoolableParticles.h"

#include <cstdint>
#include <optional>

namespace KV
{

class ProjectileCheck;

enum class ShotEffectSpawnMode : std::uint8_t
{
    PerProjectile,
    PerShot
};
BOOST_DESCRIBE_ENUM(ShotEffectSpawnMode, PerProjectile, PerShot)

/// When bots use the action that players trigger with a tap.
enum class BotPrimaryActionTrigger
{
    AfterApex,
    AboveTarget,
    Never
};
BOOST_DESCRIBE_ENUM(BotPrimaryActionTrigger, AfterApex, AboveTarget, Never)

/// Goes off near a target.
struct ProjectileProximityFuseConfig
{
    bool Enabled = false;
    float Radius = 2;
    float ArmingDelay = 0.1f; // seconds

    BOOST_DESCRIBE_CLASS(ProjectileProximityFuseConfig, (), (Enabled, Radius, ArmingDelay), (), ())
};

/// What changes the damage of a whole shot.
struct ProjectileActionModifiersConfig
{
    /// Over the share of health that the shooter lacks, from 0 to 1. It never weakens a shot.
    AnimationCurve BerserkMultiplierByMissingHealth = AnimationCurve::Straight({{0, 1}, {1, 1}});
    float MaxBerserkMultiplier = 1;
    float BloodStakeHealthPercent = 0; // of the present health, paid for each shot
    float BloodStakeDamageMultiplier = 1;

    void Check(ProjectileCheck& check) const;
};
BOOST_DESCRIBE_STRUCT(ProjectileActionModifiersConfig, (),
                      (BerserkMultiplierByMissingHealth, MaxBerserkMultiplier, BloodStakeHealthPercent,
                       BloodStakeDamageMultiplier))

class IProjectileFlightModifier;

/// Changes the flight.
class BaseProjectileFlightModifierConfig
{
public:
    virtual ~BaseProjectileFlightModifierConfig() = default;
    virtual std::unique_ptr<IProjectileFlightModifier> CreateModifier() const = 0;

    virtual void Check(ProjectileCheck&) const {}

    BOOST_DESCRIBE_CLASS(BaseProjectileFlightModifierConfig, (), (), (), ())
};

/// What happens on contact.
class BaseProjectileContactBehaviorConfig
{
public:
    virtual ~BaseProjectileContactBehaviorConfig() = 0;

    virtual void Check(ProjectileCheck&) const {}

    /// Loads what it will need.
    virtual void Preload() const {}

    BOOST_DESCRIBE_CLASS(BaseProjectileContactBehaviorConfig, (), (), (), ())
};

inline BaseProjectileContactBehaviorConfig::~BaseProjectileContactBehaviorConfig() = default;

/// What a tap does during the flight.
class BaseProjectilePrimaryActionConfig
{
public:
    virtual ~BaseProjectilePrimaryActionConfig() = 0;

    virtual void Check(ProjectileCheck&) const {}

    BotPrimaryActionTrigger BotTrigger = BotPrimaryActionTrigger::AfterApex;
    float BotTriggerDistance = 3; // from the target, seen from above

    BOOST_DESCRIBE_CLASS(BaseProjectilePrimaryActionConfig, (), (BotTrigger, BotTriggerDistance), (), ())
};

inline BaseProjectilePrimaryActionConfig::~BaseProjectilePrimaryActionConfig() = default;

/// What it does when it ends.
class BaseProjectileTerminalEffectConfig
{
public:
    virtual ~BaseProjectileTerminalEffectConfig() = 0;

    virtual void Check(ProjectileCheck&) const {}

    BOOST_DESCRIBE_CLASS(BaseProjectileTerminalEffectConfig, (), (), (), ())
};

inline BaseProjectileTerminalEffectConfig::~BaseProjectileTerminalEffectConfig() = default;

class ProjectileConfig;

/// A terminal effect that brings forth other projectiles or effects.
class IProjectileTerminalDependencies
{
public:
    virtual ~IProjectileTerminalDependencies() = default;
    virtual std::vector<std::shared_ptr<ProjectileConfig>> Projectiles() const = 0;
    virtual std::vector<std::shared_ptr<BaseProjectileTerminalEffectConfig>> Effects() const = 0;
};

/// One kind of projectile: how a shot launches it, how it flies, and what it does on its way and at its end.
class ProjectileConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

    std::shared_ptr<Sprite> Icon;
    ResourceReference<ProjectileController> ProjectileResource;
    ResourceReference<PoolableParticles> ShotPrefabResource;                // at the muzzle
    ShotEffectSpawnMode ShotSpawnMode = ShotEffectSpawnMode::PerProjectile; // how often that is

    int ShotsCount = 3;                   // volleys of a shot
    float ShotInterval = 0.15f;           // seconds between them
    float FinalProjectileSpreadAngle = 0; // degrees, of the last projectile of a shot
    float OtherProjectilesSpreadAngle = 1;
    bool UseAftermathCamera = false; // shows the place where the final projectile went off

    float LaunchSpeed = 40;      // gives the arc its shape
    float FlightSpeed = 40;      // how fast it is flown
    float MaxFlightDuration = 0; // seconds; 0 is no limit
    bool PiercesArmor = true;
    std::optional<ProjectileProximityFuseConfig> ProximityFuse;
    std::optional<ProjectileActionModifiersConfig> ActionModifiers = ProjectileActionModifiersConfig();

    std::vector<std::shared_ptr<BaseProjectileFlightModifierConfig>> FlightModifiers;
    std::shared_ptr<BaseProjectileContactBehaviorConfig> ContactBehavior;
    std::shared_ptr<BaseProjectilePrimaryActionConfig> PrimaryAction;
    std::shared_ptr<BaseProjectileTerminalEffectConfig> TerminalEffect = MakeExplosion();

    bool DetonatesOnContact() const { return !ContactBehavior; }

    /// A line for each fault of the projectile and of all that it may bring forth; empty when it is sound.
    std::string GetValidationMessage() const;

    void Check(ProjectileCheck& check) const;

private:
    static std::shared_ptr<BaseProjectileTerminalEffectConfig> MakeExplosion();

    BOOST_DESCRIBE_CLASS(ProjectileConfig, (ConfigAsset),
                         (Icon, ProjectileResource, ShotPrefabResource, ShotSpawnMode, ShotsCount, ShotInterval,
                          FinalProjectileSpreadAngle, OtherProjectilesSpreadAngle, UseAftermathCamera, LaunchSpeed,
                          FlightSpeed, MaxFlightDuration, PiercesArmor, ProximityFuse, ActionModifiers, FlightModifiers,
                          ContactBehavior, PrimaryAction, TerminalEffect),
                         (), ())
};

/// The catalogue of all kinds.
class ProjectilesConfig : public ConfigsAsset<ProjectileConfig>
{
    BOOST_DESCRIBE_CLASS(ProjectilesConfig, (ConfigsAsset<ProjectileConfig>), (), (), ())
};

} // namespace KV
