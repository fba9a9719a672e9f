#pragma once

#include "engine/inject/Builder.h"
#include "game/common/UsingEngine.h"

#include <boost/describe/enum.hpp>

namespace KV
{

enum class LevelModeType
{
    Mission,
    Pvp
};
BOOST_DESCRIBE_ENUM(LevelModeType, Mission, Pvp)

/// How a level is played: what it brings along besides what all levels have.
class ILevelMode
{
public:
    virtual ~ILevelMode() = default;

    virtual LevelModeType Type() const = 0;

    /// For as long as the level is there: its rules, its participants, the way to its battle and from there.
    virtual void ConfigureLevel(Builder& level) = 0;

    /// For one battle. Another vehicle before the start makes a new one.
    virtual void ConfigureGameplay(Builder& battle) = 0;
};

} // namespace KV
