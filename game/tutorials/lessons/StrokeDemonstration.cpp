/*
 * Runs a demonstration of 1.9 seconds in a loop. OnEnabled restarts the clock and calls LateUpdate
 * at once, and LateUpdate derives the whole pose from the time alone, so nothing carries over
 * between frames.
 */
#include "game/tutorials/lessons/StrokeDemonstration.h"

#include "engine/core/Clock.h"
#include "engine/core/Ease.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

namespace KV
{

void StrokeDemonstration::OnEnabled()
{
    UiComponent::OnEnabled();
    start = Clock::Current().UnscaledNow();
    LateUpdate();
}

void StrokeDemonstration::LateUpdate()
{
    constexpr float slide = 0.9f, rest = 0.4f, pause = 0.6f, trailWidth = 44; // seconds and units
    Canvas* canvas = Object().GetInParents<Canvas>();
    if (!canvas || !hand || !trail || !ring) return;
    const double elapsed = Clock::Current().UnscaledNow() - start;
    const auto time = static_cast<float>(std::fmod(elapsed, slide + rest + pause));
    // Stays 0 while the hand slides and rests, then grows to 1. At 1.6 s it is (1.6 - 1.3) / 0.6 =
    // 0.5: the hand is half faded and the ring's scale is 0.9.
    const float lifted = Clamp01((time - slide - rest) / pause);

    const Vec2 way = stroke * canvas->Root().ReferenceSize.y * Evaluate(Ease::InOutQuad, Clamp01(time / slide));
    hand->Element().SetOffset(way);
    hand->Alpha = 1 - lifted;
    ring->Element().SetOffset(way);
    ring->Element().SetLocalScale(Vec3(0.3f + 1.2f * lifted));
    ring->Alpha = lifted > 0 ? 1 - lifted : 0;
    trail->Element().SetSize({trailWidth, Length(way) + trailWidth});
    // The trail lies along its own y axis, so a stroke straight up needs no turn and one to the
    // right turns it by -90 degrees.
    trail->Element().SetLocalRotation(FromEuler({0, 0, ToDegrees(std::atan2(-way.x, way.y))}));
    trail->Alpha = 1 - lifted;
}

} // namespace KV
