#pragma once

#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

#include <memory>
#include <vector>

namespace KV
{

// What becomes of a finger's motion before it moves the aim. Lengths are in heights of the canvas, angles in degrees,
// times in seconds.

class IPlayerAimProcessingConfig
{
public:
    virtual ~IPlayerAimProcessingConfig() = 0;
    bool operator==(const IPlayerAimProcessingConfig&) const = default;

    BOOST_DESCRIBE_CLASS(IPlayerAimProcessingConfig, (), (), (), ())
};

inline IPlayerAimProcessingConfig::~IPlayerAimProcessingConfig() = default;

/// Motion passes as it is.
class PlayerAimDirectConfig : public IPlayerAimProcessingConfig
{
public:
    BOOST_DESCRIBE_CLASS(PlayerAimDirectConfig, (IPlayerAimProcessingConfig), (), (), ())
};

/// Takes the trembling out of slow motion and lets fast motion pass with little delay.
class PlayerAimOneEuroConfig : public IPlayerAimProcessingConfig
{
public:
    float MinCutoff = 8;             // lower: calmer, but later
    float Beta = 20;                 // how much speed opens the filter
    float DerivativeCutoff = 4;      // of the measured speed
    float IdleResetDuration = 0.05f; // a pause that drops what the filter still holds back

    bool operator==(const PlayerAimOneEuroConfig&) const = default;

    BOOST_DESCRIBE_CLASS(PlayerAimOneEuroConfig, (IPlayerAimProcessingConfig),
                         (MinCutoff, Beta, DerivativeCutoff, IdleResetDuration), (), ())
};

/// Weakens the smaller axis of a nearly straight stroke.
class PlayerAimAdaptiveSoftAxisConfig : public IPlayerAimProcessingConfig
{
public:
    float HistoryLength = 0.04f;           // the path that is remembered
    float DirectionLength = 0.006f;        // the part of it that tells the direction
    float FullAssistanceAngle = 8;         // off the axis; up to here it helps fully
    float FreeMovementAngle = 25;          // from here on not at all
    float SecondaryAxisMultiplier = 0.35f; // what full help leaves of the smaller axis
    float FullAssistanceBendAngle = 2;     // between the halves of the path
    float FreeMovementBendAngle = 8;
    float IdleResetDuration = 0.05f;

    bool operator==(const PlayerAimAdaptiveSoftAxisConfig&) const = default;

    BOOST_DESCRIBE_CLASS(PlayerAimAdaptiveSoftAxisConfig, (IPlayerAimProcessingConfig),
                         (HistoryLength, DirectionLength, FullAssistanceAngle, FreeMovementAngle,
                          SecondaryAxisMultiplier, FullAssistanceBendAngle, FreeMovementBendAngle, IdleResetDuration),
                         (), ())
};

/// Holds a straight stroke on one axis until it turns away.
class PlayerAimDirectionalRailsConfig : public IPlayerAimProcessingConfig
{
public:
    float HistoryLength = 0.04f;
    float DirectionLength = 0.006f; // also the path before a rail is taken
    float EnterAngle = 10;
    float ExitAngle = 25;
    float MaxEntryBendAngle = 2;
    float ExitBendAngle = 8;
    float IdleResetDuration = 0.05f;

    bool operator==(const PlayerAimDirectionalRailsConfig&) const = default;

    BOOST_DESCRIBE_CLASS(PlayerAimDirectionalRailsConfig, (IPlayerAimProcessingConfig),
                         (HistoryLength, DirectionLength, EnterAngle, ExitAngle, MaxEntryBendAngle, ExitBendAngle,
                          IdleResetDuration),
                         (), ())
};

/// Decides at the beginning of a stroke whether it keeps to an axis, and anew when it turns back.
class PlayerAimStrokeRailsConfig : public IPlayerAimProcessingConfig
{
public:
    float DecisionLength = 0.02f;
    float EnterAngle = 25;
    float GutterWidth = 0.025f; // how far beside the rail the finger may go
    float GutterAngle = 12;     // how that widens along the way
    float IdleResetDuration = 0.1f;

    bool operator==(const PlayerAimStrokeRailsConfig&) const = default;

    BOOST_DESCRIBE_CLASS(PlayerAimStrokeRailsConfig, (IPlayerAimProcessingConfig),
                         (DecisionLength, EnterAngle, GutterWidth, GutterAngle, IdleResetDuration), (), ())
};

/// Several steps, one after another. Each kind may appear once, chains not at all.
class PlayerAimProcessingChainConfig : public IPlayerAimProcessingConfig
{
public:
    std::vector<std::shared_ptr<IPlayerAimProcessingConfig>> Steps{std::make_shared<PlayerAimOneEuroConfig>(),
                                                                   std::make_shared<PlayerAimAdaptiveSoftAxisConfig>()};

    BOOST_DESCRIBE_CLASS(PlayerAimProcessingChainConfig, (IPlayerAimProcessingConfig), (Steps), (), ())
};

} // namespace KV
