#pragma once

#include "engine/ui/Image.h"

namespace Engine
{

/// Shows a value as the length of another element: health, progress, fuel.
class Slider : public UiComponent
{
public:
    float Value = 0;
    float Min = 0, Max = 1;
    FillFrom Direction = FillFrom::Left;
    Ref<RectTransform> Fill; // filled as an image, or stretched

    /// Where the value lies between the ends, from 0 to 1.
    float NormalizedValue() const { return InverseLerp(Min, Max, Value); }

    void OnEnabled() override;
    void LateUpdate() override;

    static void Mark(Marks<Slider>& marks) { marks[&Slider::Value].Main(); }

protected:
    /// Shows a share of an element: by its Image when there is one with a sprite, otherwise by its anchors.
    void SetFill(RectTransform& element, float share) const;

private:
    BOOST_DESCRIBE_CLASS(Slider, (UiComponent), (Value, Min, Max, Direction, Fill), (), ())
};

} // namespace Engine
