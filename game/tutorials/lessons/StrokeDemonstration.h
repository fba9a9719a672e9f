#pragma once

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiComponent.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Shows a stroke of a finger, again and again: a hand slides along it and leaves a trail, rests, and lifts with a
/// ring.
///
///     "StrokeDemonstration": { "Stroke": "{Stroke}", "Hand": "Hand", "Trail": "Trail", "Ring": "Ring" }
class StrokeDemonstration : public UiComponent
{
public:
    void OnEnabled() override;
    void LateUpdate() override;

private:
    Vec2 stroke; // in heights of the canvas
    Ref<CanvasGroup> hand, trail, ring;
    double start = 0; // the player's time

    BOOST_DESCRIBE_CLASS(StrokeDemonstration, (UiComponent), (), (), (stroke, hand, trail, ring))
};

} // namespace KV
