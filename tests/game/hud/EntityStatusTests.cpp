/*
 * Checks how health becomes a percentage for display.
 */
#include "game/hud/battle/EntityStatusViewModel.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

TEST(EntityStatus, ShowsAPercentToWhoeverIsAlive)
{
    // A share of 0.1 percent shows as 1 and 99.9 as 100, while a maximum of zero gives 0.
    for (const auto& [current, max, percents] :
         {std::tuple(1, 1000, 1.0f), {999, 1000, 100.0f}, {0, 1000, 0.0f}, {50, 200, 25.0f}, {5, 0, 0.0f}})
        EXPECT_EQ(EntityStatusViewModel::CalculateHealthPercents(current, max), percents) << current << " of " << max;
}

} // namespace
