/*
 * Drives the whole aim processing pipeline with synthetic finger strokes and compares how far the
 * barrel turns. Chain owns the config, the handlers, the processor and the acceleration, and its
 * Stroke method cuts one path into frames, feeds each delta through both stages and sums the
 * result in degrees. The tests pick a kind of processing by replacing Config.AimProcessing between
 * strokes. Processor and acceleration carry state from frame to frame, so Stroke resets both at
 * its end and one Chain can serve many strokes.
 */
#include "engine/core/Log.h"
#include "game/battle/aim/processing/PlayerAimAcceleration.h"
#include "game/battle/aim/processing/PlayerAimAdaptiveSoftAxisHandler.h"
#include "game/battle/aim/processing/PlayerAimDirectHandler.h"
#include "game/battle/aim/processing/PlayerAimDirectionalRailsHandler.h"
#include "game/battle/aim/processing/PlayerAimInputProcessor.h"
#include "game/battle/aim/processing/PlayerAimOneEuroHandler.h"
#include "game/battle/aim/processing/PlayerAimStrokeRailsHandler.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

// The processor is built from the config and from pointers to the handlers beside it, so those
// members must stay declared before it. A copied Chain would still hand out pointers to the
// handlers of the first one.
struct Chain
{
    ShootingConfig Config;
    PlayerAimDirectHandler Direct;
    PlayerAimAdaptiveSoftAxisHandler SoftAxis;
    PlayerAimDirectionalRailsHandler Rails;
    PlayerAimStrokeRailsHandler StrokeRails;
    PlayerAimOneEuroHandler OneEuro;
    PlayerAimInputProcessor Processor{
        Config,
        All<IPlayerAimProcessingHandler>(
            {static_cast<IPlayerAimProcessingHandler*>(&Direct), static_cast<IPlayerAimProcessingHandler*>(&SoftAxis),
             static_cast<IPlayerAimProcessingHandler*>(&Rails), static_cast<IPlayerAimProcessingHandler*>(&StrokeRails),
             static_cast<IPlayerAimProcessingHandler*>(&OneEuro)})};
    PlayerAimAcceleration Acceleration{Config};

    /// What the stroke turns the barrel by, in degrees to the right and up. The finger rests at the end.
    Vec2 Stroke(Vec2 way, int framesPerSecond, double bend = 0)
    {
        const float frame = 1.f / static_cast<float>(framesPerSecond);
        // A stroke lasts 0.3 seconds at whatever rate: 9 frames at 30, 18 at 60, 72 at 240. A rate
        // that isn't a multiple of 10 would be cut short by the integer division.
        const int frames = framesPerSecond * 3 / 10;
        const auto place = [&](int i) {
            const float t = static_cast<float>(i) / static_cast<float>(frames);
            // The second term pushes the path sideways and is zero at t = 0 and t = 1, so a bent
            // stroke ends where a straight one does. With a bend of 0.5 the middle lies 0.5 * 0.25
            // = 0.125 of the stroke's length off the line.
            return way * t + Vec2(-way.y, way.x) * static_cast<float>(bend) * t * (1 - t);
        };
        Vec2 turned;
        for (int i = 1; i <= frames; i++)
        {
            const Vec2 delta = place(i) - place(i - 1);
            // The multiplier is taken from the raw delta and not from the processed one, so it is
            // the same for each kind of processing.
            turned += Processor.Process(delta, frame) * Acceleration.EvaluateMultiplier(delta, frame);
        }
        Processor.Reset();
        Acceleration.Reset();
        return turned * Vec2(Config.YawSensitivity, Config.PitchSensitivity);
    }
};

TEST(AimProcessing, GivesTheSameAimAtEachFrameRate)
{
    // No config at all is a case of its own beside the direct and the chained processing.
    const std::shared_ptr<IPlayerAimProcessingConfig> kinds[] = {nullptr, std::make_shared<PlayerAimDirectConfig>(),
                                                                 std::make_shared<PlayerAimProcessingChainConfig>()};
    Chain chain;
    for (const auto& kind : kinds)
        for (const double bend : {0.0, 0.5})
        {
            chain.Config.AimProcessing = kind;
            const Vec2 usual = chain.Stroke({0.03f, 0.12f}, 60, bend);
            // The stroke at 60 frames is the yardstick. Bent strokes get more room, 1.2 degrees
            // instead of 0.8.
            for (const int rate : {30, 120, 240})
                EXPECT_LT(Distance(chain.Stroke({0.03f, 0.12f}, rate, bend), usual), bend == 0 ? 0.8f : 1.2f) << rate;
        }
}

/// However long it has been there.
TEST(AimProcessing, AimsAlikeWithAFingerThatRestedBefore)
{
    Chain chain;
    chain.Config.AimProcessing = std::make_shared<PlayerAimProcessingChainConfig>();
    const Vec2 usual = chain.Stroke({0.03f, 0.12f}, 60);
    for (int frames = 1; frames < 5; frames++)
    {
        // These empty deltas go in without a reset, so whatever state they leave behind is still
        // there when the stroke begins. The result must be equal to the last bit.
        for (int i = 0; i < frames; i++)
            chain.Processor.Process({}, 1.f / 60);
        EXPECT_EQ(chain.Stroke({0.03f, 0.12f}, 60), usual) << frames;
    }
}

TEST(AimProcessing, KeepsTheYawOfAThumbThatGoesUp)
{
    const struct
    {
        std::shared_ptr<IPlayerAimProcessingConfig> Kind;
        float Least, Most; // of the yaw that a free stroke would have
    } cases[] = {
        {std::make_shared<PlayerAimDirectConfig>(), 1, 1},
        {std::make_shared<PlayerAimProcessingChainConfig>(), 0.3f, 0.7f},
        {std::make_shared<PlayerAimDirectionalRailsConfig>(), 0, 0.2f},
        {std::make_shared<PlayerAimStrokeRailsConfig>(), 0, 0},
    };

    Chain chain;
    chain.Config.AimProcessing = nullptr;
    // The stroke leans about 7 degrees off the vertical, since 0.015 / 0.12 is an eighth. Dividing
    // by this free turn cancels sensitivity and acceleration, and what remains is the share of yaw
    // that the processing lets through.
    const Vec2 free = chain.Stroke({0.015f, 0.12f}, 60);
    for (const auto& c : cases)
    {
        chain.Config.AimProcessing = c.Kind;
        const Vec2 turned = chain.Stroke({0.015f, 0.12f}, 60);
        // Most differs in each case and so serves as the label of a failure.
        EXPECT_GE(turned.x / free.x, c.Least - 0.001f) << c.Most;
        EXPECT_LE(turned.x / free.x, c.Most + 0.001f) << c.Most;
        EXPECT_NEAR(turned.y, free.y, 0.08f * free.y) << c.Most;
    }
}

TEST(AimProcessing, SkipsStepsThatCantRun)
{
    Chain chain;
    const auto steps = std::make_shared<PlayerAimProcessingChainConfig>();
    steps->Steps = {nullptr, std::make_shared<PlayerAimDirectConfig>(), std::make_shared<PlayerAimDirectConfig>(),
                    std::make_shared<PlayerAimProcessingChainConfig>()};
    chain.Config.AimProcessing = steps;
    const LogCapture log;
    // Three frames but two log entries: each warning comes once and not per frame, and the null
    // step is passed over silently. The one direct step that remains returns the delta unchanged.
    for (int i = 0; i < 3; i++)
        EXPECT_EQ(chain.Processor.Process({0.1f, 0.2f}, 0.02f), Vec2(0.1f, 0.2f));
    EXPECT_EQ(log.Entries().size(), 2u);
    EXPECT_TRUE(log.Contains("Aim processing step PlayerAimDirectConfig is repeated. The repeated step is skipped."));
    EXPECT_TRUE(log.Contains("Nested aim processing chains are not supported. The step is skipped."));
}

} // namespace
