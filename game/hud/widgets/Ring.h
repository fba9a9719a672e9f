#pragma once

#include "engine/ui/Graphic.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// A ring that is there to a share, clockwise from the top: time that runs out, or something that grows.
class Ring : public Graphic
{
public:
    float Share = 1;
    float Width = 20;

    Ring() { IsTouchTarget = false; }

    void Draw(CanvasMesh& mesh) override;

private:
    BOOST_DESCRIBE_CLASS(Ring, (Graphic), (Share, Width), (), ())
};

} // namespace KV
