#pragma once

#include "game/combat/wind/WindEffectController.h"
#include "game/combat/wind/WindRuntimeChannel.h"
#include "game/common/RangeValue.h"
#include "game/core/restrictions/IRestriction.h"

namespace KV
{

/// How the wind behaves in a level. Its raw strength wanders within a range; what blows is at least the smallest
/// strength, to the side on which the raw one is. Degrees; negative blows to the left.
struct WindWeatherConfig
{
    RangeValue StrengthDegrees;
    float MinimumStrengthMagnitudeDegrees = 0;
    RangeValue StrengthChangeDegrees{0, 180}; // least and most at one change
    float Weight = 1;                         // how often this weather is drawn
    float StrengthChangeProbability = 0;      // at each turn of the player but the first

    /// The largest strength that the range has on each side on which it blows at all.
    static float SupportedMagnitude(float least, float most);

    static void Mark(Marks<WindWeatherConfig>& marks);
    BOOST_DESCRIBE_CLASS(WindWeatherConfig, (),
                         (StrengthDegrees, MinimumStrengthMagnitudeDegrees, StrengthChangeDegrees, Weight,
                          StrengthChangeProbability),
                         (), ())
};

using WindWeathers = std::vector<std::shared_ptr<WindWeatherConfig>>;

/// The wind of all levels, or of one.
struct WindSettings
{
    Restrictions ActivityRestrictions{std::make_shared<BoolRestriction>()}; // there is wind where all of them pass
    float WindyLevelProbability = 0;
    std::shared_ptr<WindEffectController> EffectPrefab; // a template, placed in each level
    std::shared_ptr<WindRuntimeChannel> RuntimeChannel;
    float MaximumYawDeflectionDegrees = 20;
    float ReferenceDeflectionDistance = 1; // where one must aim off by just the strength; beyond it by more
    bool ApplyWindToTrajectoryPreview = true;
    WindWeathers Weathers{std::make_shared<WindWeatherConfig>()};

    static void Mark(Marks<WindSettings>& marks);
    BOOST_DESCRIBE_CLASS(WindSettings, (),
                         (ActivityRestrictions, WindyLevelProbability, EffectPrefab, RuntimeChannel,
                          MaximumYawDeflectionDegrees, ReferenceDeflectionDistance, ApplyWindToTrajectoryPreview,
                          Weathers),
                         (), ())
};

/// The wind of all levels. Each level copies it when it is chosen; only the flag of the preview shows at once.
class WindConfig : public Asset, public WindSettings
{
public:
    using Asset::Asset;

    /// What can't work as it was meant; empty when all is well.
    std::string GetFault() const;

private:
    BOOST_DESCRIBE_CLASS(WindConfig, (Asset, WindSettings), (), (), ())
};

/// The wind of one level, which may have its own chance and weathers.
class EffectiveWindSettings : public Living, public WindSettings
{
public:
    explicit EffectiveWindSettings(const WindSettings& global) : WindSettings(global) {}

    EffectiveWindSettings(const WindSettings& global, bool overrideWindSettings, float windyLevelProbability,
                          const WindWeathers& windWeathers)
        : WindSettings(global)
    {
        if (!overrideWindSettings) return;
        WindyLevelProbability = windyLevelProbability;
        Weathers = windWeathers;
    }
};

} // namespace KV
