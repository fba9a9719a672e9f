#pragma once

#include "game/common/ConfigAsset.h"
#include "game/common/RangeValue.h"

namespace KV
{

/// How an opponent's hand drags the barrel to its aim.
struct BotAimStyleSettings
{
    RangeValue ReactionDelay{0.3f, 1};      // seconds for a look at the field
    RangeValue StrokeCount{2, 4};           // the last one included
    RangeValue StrokeCoverage{0.6f, 1.15f}; // share of the way that is left; more than 1 goes too far
    RangeValue StrokeError{0.05f, 0.25f};   // sideways, as a share of the stroke; less with each one
    float SingleAxisChance = 0.4f;          // that a stroke only turns or only lifts
    RangeValue StrokeDuration{0.12f, 0.35f};
    RangeValue StrokePause{0.2f, 0.7f};
    float MaxAimDuration = 8; // seconds, after which only the last stroke is left

    /// The first fault, in a sentence, or an empty text.
    std::string GetFault() const;
};
BOOST_DESCRIBE_STRUCT(BotAimStyleSettings, (),
                      (ReactionDelay, StrokeCount, StrokeCoverage, StrokeError, SingleAxisChance, StrokeDuration,
                       StrokePause, MaxAimDuration))

class BotAimStyleConfig : public ConfigAsset, public BotAimStyleSettings
{
public:
    using ConfigAsset::ConfigAsset;

private:
    BOOST_DESCRIBE_CLASS(BotAimStyleConfig, (ConfigAsset, BotAimStyleSettings), (), (), ())
};

} // namespace KV
