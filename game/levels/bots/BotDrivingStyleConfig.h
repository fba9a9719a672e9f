#pragma once

#include "game/common/ConfigAsset.h"
#include "game/common/RangeValue.h"

namespace KV
{

/// How an opponent's thumb presses the drive buttons.
struct BotDrivingStyleSettings
{
    RangeValue NudgeCount{1, 3};          // short presses before it aims
    RangeValue NudgeDistance{0.5f, 2.5f}; // metres of each
    float ReverseChance = 0.35f;          // that the next press goes the other way
    RangeValue NudgePause{0.2f, 0.6f};
    RangeValue EvasionDelay{0.6f, 1.5f}; // seconds until it notices a shot
    RangeValue EvasionDistance{4, 10};   // metres of the one long press by which it dodges

    /// The first fault, in a sentence, or an empty text.
    std::string GetFault() const;
};
BOOST_DESCRIBE_STRUCT(BotDrivingStyleSettings, (),
                      (NudgeCount, NudgeDistance, ReverseChance, NudgePause, EvasionDelay, EvasionDistance))

class BotDrivingStyleConfig : public ConfigAsset, public BotDrivingStyleSettings
{
public:
    using ConfigAsset::ConfigAsset;

private:
    BOOST_DESCRIBE_CLASS(BotDrivingStyleConfig, (ConfigAsset, BotDrivingStyleSettings), (), (), ())
};

} // namespace KV
