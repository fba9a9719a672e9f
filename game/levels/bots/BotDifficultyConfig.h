#pragma once

#include "game/battle/emoji/BotEmojiStyleConfig.h"
#include "game/levels/bots/BotAimStyleConfig.h"
#include "game/levels/bots/BotDrivingStyleConfig.h"
#include "game/levels/bots/BotProjectileSwitchConfig.h"
#include "game/meta/projectiles/PlayerAmmoConfig.h"

namespace KV
{

struct BotProjectileConfig
{
    std::shared_ptr<PlayerProjectileConfig> Projectile;
    float ShotWeight = 1;
};
BOOST_DESCRIBE_STRUCT(BotProjectileConfig, (), (Projectile, ShotWeight))

/// With how many kinds of projectiles an opponent comes.
struct BotProjectileCountConfig
{
    int Count = 1;
    float Weight = 1;
};
BOOST_DESCRIBE_STRUCT(BotProjectileCountConfig, (), (Count, Weight))

/// One way to miss: so many metres too short or too far, and so many to a side.
struct BotShotConfig
{
    float Weight = 1;
    RangeValue LongitudinalSpread, LateralSpread;

    /// Along and across the way to the target. Draws four times.
    Vec2 GetRandomOffset() const;

    std::string GetFault() const;
};
BOOST_DESCRIBE_STRUCT(BotShotConfig, (), (Weight, LongitudinalSpread, LateralSpread))

/// How an opponent misses from some shot of the battle on.
struct BotShotPhaseConfig
{
    int FromShot = 1; // counted from 1
    std::vector<BotShotConfig> ShotConfigs{{}};

    /// Draws once.
    const BotShotConfig& SelectShot() const;

    std::string GetFault() const;
};
BOOST_DESCRIBE_STRUCT(BotShotPhaseConfig, (), (FromShot, ShotConfigs))

template <class T>
struct Weighted
{
    std::shared_ptr<T> Style;
    float Weight = 1;

    BOOST_DESCRIBE_CLASS(Weighted, (), (Style, Weight), (), ())
};

using WeightedBotAimStyle = Weighted<BotAimStyleConfig>;
using WeightedBotDrivingStyle = Weighted<BotDrivingStyleConfig>;
using WeightedBotEmojiStyle = Weighted<BotEmojiStyleConfig>;

/// What the publisher may change of an opponent.
struct BotDifficultySettings
{
    static constexpr float MaxBotLandingWaitTimeout = 10;

    std::vector<BotProjectileCountConfig> ArsenalSizeOptions{
        {1, 60}, {2, 30}, {3, 10}}; // those that fit the vehicle count
    std::vector<BotShotPhaseConfig> ShotPhases{{}};
    float AngularSpeed = 45;                // degrees a second, without an aim style
    float AngularEpsilon = 0.5f;            // degrees that don't matter
    RangeValue WindCorrection{1, 1};        // share of the wind that it reckons with, new for each shot
    RangeValue ShotDelay;                   // seconds between aim and shot
    float BotLandingWaitTimeout = 10;       // seconds at most until its vehicle stands
    float OwnTurnMovementChance = 0;        // that it drives before it aims
    float PlayerShotMovementChance = 0;     // that it dodges
    RangeValue MovementDistance{3, 8};      // metres
    RangeValue SpreadDistanceRange{10, 50}; // metres to the target, from no spread to all of it
    float DirectFireDistance = 0; // nearer than that it takes the strongest projectile that goes off on contact
    std::vector<WeightedBotAimStyle> AimStyles;         // one for the whole battle; none turns evenly
    std::vector<WeightedBotDrivingStyle> DrivingStyles; // one for the whole battle; none drives in one go

    /// The first fault, in a sentence, or an empty text.
    std::string GetFault() const;

    /// How much of the spread counts at this distance.
    float GetSpreadMultiplier(float distance) const;

    /// The one that a shot of the battle belongs to, counted from 1.
    const BotShotPhaseConfig& GetShotPhase(int shotNumber) const;

    float LandingWaitTimeout() const { return std::clamp(BotLandingWaitTimeout, 0.0f, MaxBotLandingWaitTimeout); }
};
BOOST_DESCRIBE_STRUCT(BotDifficultySettings, (),
                      (ArsenalSizeOptions, ShotPhases, AngularSpeed, AngularEpsilon, WindCorrection, ShotDelay,
                       BotLandingWaitTimeout, OwnTurnMovementChance, PlayerShotMovementChance, MovementDistance,
                       SpreadDistanceRange, DirectFireDistance, AimStyles, DrivingStyles))

/// How well an opponent plays, and with what.
class BotDifficultyConfig : public ConfigAsset, public BotDifficultySettings
{
public:
    using ConfigAsset::ConfigAsset;

    std::vector<BotProjectileConfig> ExplicitProjectiles;        // all that it has; none leaves that to the stage
    std::shared_ptr<BotProjectileSwitchConfig> ProjectileSwitch; // none makes no difference between projectiles

    std::vector<WeightedBotEmojiStyle> EmojiStyles; // one for the whole battle; none is silent

    bool UsesAutomaticArsenal() const { return ExplicitProjectiles.empty(); }

    std::string GetFault() const;

    /// The first fault of what it carries. What a vehicle has no slot for stays at home.
    std::string GetArsenalFault() const;

    /// Why the opponent couldn't play with these instead of its own, or an empty text.
    std::string GetSettingsFault(const BotDifficultySettings& settings) const;

    /// From the publisher. False, with an error in the log, when the opponent couldn't play with them.
    bool ApplySettings(const BotDifficultySettings& settings);

private:
    BOOST_DESCRIBE_CLASS(BotDifficultyConfig, (ConfigAsset, BotDifficultySettings),
                         (ExplicitProjectiles, ProjectileSwitch, EmojiStyles), (), ())
};

} // namespace KV
