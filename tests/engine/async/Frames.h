#pragma once

#include "engine/async/Waits.h"

namespace Engine
{

/// Clock and frame loop, stepped by hand.
class Frames
{
public:
    Frames() { clock.SetStepped(true); }

    void Step(double seconds = 0.1)
    {
        clock.BeginFrame(Clock::ToTicks(seconds));
        loop.RunPosted();
        for (int phase = 0; phase < static_cast<int>(Phase::Count); phase++)
            loop.Run(static_cast<Phase>(phase));
    }

    Clock clock;
    FrameLoop loop;
};

} // namespace Engine
