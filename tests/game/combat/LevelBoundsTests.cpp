/*
 * Asks LevelBounds how far a straight way goes before it leaves the box, with the box moved,
 * turned, scaled and given a negative side.
 */
#include "engine/host/Application.h"
#include "engine/scene/Scenes.h"
#include "game/combat/level/LevelBounds.h"
#include "tests/support/Author.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace KV;

namespace
{

TEST(LevelBounds, TellsWhereAWayLeavesTheTurnedBox)
{
    Application application;
    SceneObject& object = Scenes::Current().Active().Create("Bounds");
    object.GetTransform().SetPose({10, 0, 0}, AngleAxis(90, Axis::Up)); // its x is the world's -z
    object.GetTransform().SetLocalScale({7, 7, 7});
    auto& bounds = object.Add<LevelBounds>();
    // The sign and the scale of 7 don't count, so the box spans x 7 to 13, y -2 to 2 and z -10 to
    // 10. Going up, y = 2 is reached at (11, 2, 0), √5 from the start. Its surface counts as
    // inside.
    Author(bounds, "size", Vec3(20, -4, 6));

    const struct
    {
        const char* What;
        Vec3 From, To;
        std::optional<float> Exit;
    } cases[] = {
        {"stays inside", {10, 0, 0}, {13, 2, -10}, {}},       {"through a side", {10, 0, 0}, {16, 0, 0}, 3},
        {"through the far end", {10, 0, 0}, {10, 0, 20}, 10}, {"up first", {10, 0, 0}, {14, 8, 0}, std::sqrt(5.f)},
        {"from outside", {10, 3, 0}, {10, 0, 0}, 0},
    };

    for (const auto& [what, from, to, exit] : cases)
    {
        const std::optional<float> found = bounds.TryGetExitDistance(from, to);
        // Compared separately, since value_or below makes no exit look like one at 0.
        EXPECT_EQ(found.has_value(), exit.has_value()) << what;
        EXPECT_NEAR(found.value_or(0), exit.value_or(0), 0.001f) << what;
    }
}

} // namespace
