/*
 * Sets up an application, a stage and a proving ground, and lets a test drive the tank by keys or
 * touches; Open has to come first, since it makes the ground that Body reads.
 */
#pragma once

#include "engine/host/Application.h"
#include "engine/physics/RigidBody.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/proving/ProvingGround.h"

#include <gtest/gtest.h>

namespace KV
{

/// A tank on the proving ground, and a hand on its screen.
class ProvingTests : public testing::Test
{
protected:
    static constexpr double Frame = 1.0 / 50;
    static constexpr Vec2 Free{300, 250}, ForwardButton{70, 210};

    ProvingGround& Open(std::string_view lane, float windDegrees = 0)
    {
        ground = std::make_shared<ProvingGround>(windDegrees);
        ground->Enter(lane);
        Wait(0.5);
        return *ground;
    }

    void Wait(double seconds)
    {
        // A broken frame counts as a whole one: 0.03 seconds are two frames.
        for (int i = 0; i < seconds / Frame; i++)
            application.Step(Frame);
    }

    void Touch(TouchEvent::Kind kind, Vec2 place)
    {
        application.Send(TouchEvent{kind, 0, place.x, place.y});
        application.Step(Frame);
    }

    /// Goes there in ten frames.
    void Slide(Vec2 from, Vec2 to)
    {
        // Starts at a tenth of the way and sends moves only, so the test itself must press and
        // lift the finger.
        for (int i = 1; i <= 10; i++)
            Touch(TouchEvent::Kind::Moved, Lerp(from, to, static_cast<float>(i) / 10));
    }

    void Drive(float throttle)
    {
        // Sends both keys each time, so that turning from forward to back lets go of W, and zero
        // lets go of both.
        for (const auto& [key, isDown] : {std::pair("W", throttle > 0), {"S", throttle < 0}})
            application.Send(KeyEvent{.Key = key, .IsDown = isDown});
    }

    RigidBody& Body() const { return *ground->Tank().Get<RigidBody>(); }

    Application application{{{"size", "540x960"}}};
    RehearsalStage stage;
    std::shared_ptr<ProvingGround> ground;
};

} // namespace KV
