/*
 * Describes the document that changes bot difficulties and styles, and declares the loader that
 * carries it into a RemoteConfig and back. BOOST_DESCRIBE_STRUCT lists the members of each struct
 * for reflection, and Mark says which of them must be there or must not be null, so a new member
 * has to be added to the first and often to the second. Optional members of an entry mean "leave
 * it as it is" when absent. The plain ones share name and type with the setting they change, which
 * is how the loader pairs them.
 */
#pragma once

#include "game/core/remote/RemoteConfigLoader.h"
#include "game/levels/RemoteConfig.h"

namespace KV
{

// The publisher's document about opponents. It names difficulties and styles by their keys in Configs/Remote.

struct RemoteBotWeightedKey
{
    std::string Key;
    // Mark requires it, so the 0 does not stand in for a missing weight.
    float Weight = 0;

    static void Mark(Marks<RemoteBotWeightedKey>& marks);
};
BOOST_DESCRIBE_STRUCT(RemoteBotWeightedKey, (), (Key, Weight))

struct RemoteBotArsenalSizeOption
{
    // Becomes the Count of a BotProjectileCountConfig. The names differ, so the loader copies it
    // by hand.
    int WeaponTypesCount = 0;
    float Weight = 0;

    static void Mark(Marks<RemoteBotArsenalSizeOption>& marks);
};
BOOST_DESCRIBE_STRUCT(RemoteBotArsenalSizeOption, (), (WeaponTypesCount, Weight))

struct RemoteBotShotVariant
{
    float Weight = 0;
    RangeValue LongitudinalSpread, LateralSpread;

    static void Mark(Marks<RemoteBotShotVariant>& marks);
};
BOOST_DESCRIBE_STRUCT(RemoteBotShotVariant, (), (Weight, LongitudinalSpread, LateralSpread))

struct RemoteBotShotPhase
{
    int FromShot = 0;
    std::vector<RemoteBotShotVariant> ShotConfigs;

    static void Mark(Marks<RemoteBotShotPhase>& marks);
};
BOOST_DESCRIBE_STRUCT(RemoteBotShotPhase, (), (FromShot, ShotConfigs))

struct RemoteBotDifficultyEntry
{
    std::string Key;
    // A given list replaces the old one completely; a single element cannot be changed alone.
    std::optional<std::vector<RemoteBotArsenalSizeOption>> ArsenalSizeOptions;
    std::optional<std::vector<RemoteBotShotPhase>> ShotPhases;
    std::optional<float> AngularSpeed, AngularEpsilon;
    std::optional<RangeValue> WindCorrection, ShotDelay;
    std::optional<float> BotLandingWaitTimeout, OwnTurnMovementChance, PlayerShotMovementChance;
    std::optional<RangeValue> MovementDistance, SpreadDistanceRange;
    // Left out of the exported document when the setting is zero or less.
    std::optional<float> DirectFireDistance;
    // Keys of styles in the registry. A style entry can change such a style but cannot add one.
    std::optional<std::vector<RemoteBotWeightedKey>> AimStyleWeights, DrivingStyleWeights;

    static void Mark(Marks<RemoteBotDifficultyEntry>& marks);
};
BOOST_DESCRIBE_STRUCT(RemoteBotDifficultyEntry, (),
                      (Key, ArsenalSizeOptions, ShotPhases, AngularSpeed, AngularEpsilon, WindCorrection, ShotDelay,
                       BotLandingWaitTimeout, OwnTurnMovementChance, PlayerShotMovementChance, MovementDistance,
                       SpreadDistanceRange, DirectFireDistance, AimStyleWeights, DrivingStyleWeights))

struct RemoteBotAimStyleEntry
{
    std::string Key;
    std::optional<RangeValue> ReactionDelay, StrokeCount, StrokeCoverage, StrokeError;
    std::optional<float> SingleAxisChance;
    std::optional<RangeValue> StrokeDuration, StrokePause;
    std::optional<float> MaxAimDuration;

    static void Mark(Marks<RemoteBotAimStyleEntry>& marks);
};
BOOST_DESCRIBE_STRUCT(RemoteBotAimStyleEntry, (),
                      (Key, ReactionDelay, StrokeCount, StrokeCoverage, StrokeError, SingleAxisChance, StrokeDuration,
                       StrokePause, MaxAimDuration))

struct RemoteBotDrivingStyleEntry
{
    std::string Key;
    std::optional<RangeValue> NudgeCount, NudgeDistance;
    std::optional<float> ReverseChance;
    std::optional<RangeValue> NudgePause, EvasionDelay, EvasionDistance;

    static void Mark(Marks<RemoteBotDrivingStyleEntry>& marks);
};
BOOST_DESCRIBE_STRUCT(RemoteBotDrivingStyleEntry, (),
                      (Key, NudgeCount, NudgeDistance, ReverseChance, NudgePause, EvasionDelay, EvasionDistance))

struct RemoteBotDifficultyConfigData
{
    std::vector<RemoteBotDifficultyEntry> Entries;
    // Absent means that no style changes.
    std::optional<std::vector<RemoteBotAimStyleEntry>> AimStyles;
    std::optional<std::vector<RemoteBotDrivingStyleEntry>> DrivingStyles;

    static void Mark(Marks<RemoteBotDifficultyConfigData>& marks);
};
BOOST_DESCRIBE_STRUCT(RemoteBotDifficultyConfigData, (), (Entries, AimStyles, DrivingStyles))

/// Changes opponents from afar. A document with a single fault changes nothing, and the log names the place.
class RemoteBotDifficultyConfigLoader : public RemoteConfigLoader<RemoteBotDifficultyConfigData>
{
public:
    explicit RemoteBotDifficultyConfigLoader(const RemoteConfig& registry);

    std::string DataSource() const override { return Documents().BotDifficulty; }

protected:
    RemoteBotDifficultyConfigData GetDefaultConfig() const override;
    void LoadRemoteData(const RemoteBotDifficultyConfigData& data) override;

private:
    // Throws at the first fault of the registry itself, before any entry is looked at.
    void CheckRegistry() const;
    // Writes only into the settings it is given, which are a copy while loading. The path serves
    // the messages about faults.
    void LayOver(BotDifficultySettings& settings, const RemoteBotDifficultyEntry& entry, const std::string& path) const;

    // Not owned, so it has to outlive the loader. It is const, yet loading changes the
    // configurations to which it points.
    const RemoteConfig& registry;
};

} // namespace KV
