#pragma once

#include "engine/core/AnimationCurve.h"
#include "engine/core/Ease.h"
#include "engine/data/CoreTypes.h"
#include "engine/ui/Graphic.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Draws an ease over its time, with room for what swings over, and moves a point along it again and again.
class EaseCurve : public Graphic
{
public:
    Engine::Ease Ease = Engine::Ease::Linear;
    AnimationCurve Curve; // for the ease Custom
    float Thickness = 5;
    float Seconds = 1.6f; // of one round, in which the point also rests at the end
    Ref<RectTransform> Point;

    void Draw(CanvasMesh& mesh) override;
    void Update() override;

private:
    /// In the element's space.
    Vec2 PlaceAt(float time) const;

    BOOST_DESCRIBE_CLASS(EaseCurve, (Graphic), (Ease, Curve, Thickness, Seconds, Point), (), ())
};

} // namespace KV
