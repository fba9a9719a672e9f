/*
 * Splits one signed yaw deflection into two readings that don't go below zero, so at most one side
 * is above it: -3 gives 3 on the left and 0 on the right, +3 the reverse.
 */
#include "game/hud/battle/WindIndicatorViewModel.h"

namespace KV
{

WindIndicatorViewModel::WindIndicatorViewModel(const IWindState& wind)
    : IsVisible(Map(wind.Current(), [](const WindSnapshot& now) { return now.IsFeatureActive && now.IsWindyLevel; })),
      LeftYawDegrees(
          Map(wind.Current(), [](const WindSnapshot& now) { return std::max(-now.SignedYawDeflectionDegrees, 0.0f); })),
      RightYawDegrees(
          Map(wind.Current(), [](const WindSnapshot& now) { return std::max(now.SignedYawDeflectionDegrees, 0.0f); })),
      MaximumYawDegrees(
          Map(wind.Current(), [](const WindSnapshot& now) { return std::max(now.MaximumYawDeflectionDegrees, 0.0f); }))
{}

} // namespace KV
