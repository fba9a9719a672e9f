#pragma once

#include "engine/ui/Image.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Beside an image: its sprite's pivot, not its middle, stands in the middle of the element.
class SpritePivotOffset : public UiComponent, public IMeshEffect
{
public:
    void Edit(CanvasMesh& mesh) override;

private:
    BOOST_DESCRIBE_CLASS(SpritePivotOffset, (UiComponent), (), (), ())
};

/// Beside a graphic: leans it to the right by a share of its height, and its right side up by a share of its width.
class Skew : public UiComponent, public IMeshEffect
{
public:
    Vec2 skew;

    void Edit(CanvasMesh& mesh) override;

    static void Mark(Marks<Skew>& marks) { marks[&Skew::skew].Main(); }

private:
    BOOST_DESCRIBE_CLASS(Skew, (UiComponent), (skew), (), ())
};

} // namespace KV
