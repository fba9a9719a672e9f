/*
 * Plays the steps of a script against the running game. Play begins the steps that are due, lets
 * the held button go when its time is up, and then moves the game on by one frame, itself or
 * through FollowStroke while a stroke is drawn. What Begin can't finish at once, a stroke, a hold
 * or a picture, stays in its field until it is done, and Play goes on until steps and fields are
 * used up.
 */
#include "tools/proving-ground/Hand.h"

#include "engine/host/Application.h"
#include "engine/render/Graphics.h"
#include "game/battle/aim/PlayerAimState.h"

#include <cstdio>

using namespace Engine;
using namespace KV;

namespace
{

constexpr double Frame = 1.0 / 60;
constexpr int OtherThumb = 1; // the first one draws

} // namespace

Hand::Hand(ProvingGround& ground, std::vector<Step> steps, std::filesystem::path pictures)
    : ground(ground), steps(std::move(steps)), pictures(std::move(pictures)), start(Clock::Current().Now())
{}

double Hand::Now() const
{
    return Clock::Current().Now() - start;
}

void Hand::Begin(const Step& step)
{
    if (step.Verb == "lane") ground.Enter(step.Name);
    // In the tank's own space, so the place depends on where the tank stands and faces at this
    // moment.
    if (step.Verb == "put") ground.Put(step.Name, ground.Tank().GetTransform().ToWorldPoint({0, 0, step.Distance}));
    if (step.Verb == "wind") ground.TurnWind(step.Degrees);
    if (step.Verb == "load") ground.Ammunition = step.Name;
    if (step.Verb == "picture") picture = step.Name;
    if (step.Verb == "show")
    {
        const VehicleAimAngles angles{step.Aim.y, step.Aim.x};
        const auto solution = ground.Get<VehicleAimSystem>().CreateSolution(angles);
        ground.Get<PlayerAimState>().SetReferenceAim({angles, {solution->Trajectory}, solution->Wind, 1});
    }
    if (step.Verb == "hold")
    {
        button = step.Name == "Forward" ? Vec2(0.13f, 0.22f) : Vec2(0.13f, 0.11f);
        SendTouch(TouchEvent::Kind::Down, button, OtherThumb);
        release = Now() + step.Duration;
    }
    if (step.Verb == "drag")
        stroke =
            Trial{DrawAsync(step.Drag), Now() + step.Drag.Duration, ground.Get<VehicleAimSystem>().CurrentAngles()};
}

/// Looks whether the barrel follows the finger in the same frame.
void Hand::FollowStroke()
{
    // Both are read before the step, so that the frame is judged by the stroke as it was when the
    // frame began.
    const bool moves = Now() < stroke->End, hasLifted = stroke->Drawing.IsDone();
    const VehicleAimAngles before = ground.Get<VehicleAimSystem>().CurrentAngles();
    Application::Current().Step(Frame);
    // The finger comes down in the first frame, and the first movement only shows that it slides.
    if (moves && ++stroke->Moves > 2 && ground.Get<VehicleAimSystem>().CurrentAngles() == before) stroke->LateFrames++;
    if (!hasLifted) return;
    Tell(*stroke);
    stroke.reset();
}

void Hand::Tell(const Trial& done) const
{
    const VehicleAimAngles after = ground.Get<VehicleAimSystem>().CurrentAngles();
    std::printf("%5.1f  stroke  pitch %5.1f to %5.1f, yaw %5.1f to %5.1f, %d frames late, %s\n", Now(),
                done.Before.Pitch, after.Pitch, done.Before.Yaw, after.Yaw, done.LateFrames,
                ground.Get<VehicleFireSystem>().CurrentShot() ? "fired" : "aimed only");
}

void Hand::Play()
{
    std::size_t next = 0;
    while (next < steps.size() || stroke || release || !picture.empty())
    {
        // One frame can begin several steps: those of the same moment, or those that came due
        // during a long frame.
        while (next < steps.size() && steps[next].At <= Now())
            Begin(steps[next++]);
        if (release && *release <= Now())
        {
            SendTouch(TouchEvent::Kind::Up, button, OtherThumb);
            release.reset();
        }
        if (stroke)
            FollowStroke();
        else
            Application::Current().Step(Frame);
        // Taken after the step, so that the picture shows what was begun in this frame. The
        // exchange empties the name; otherwise the loop would save in each frame and never end.
        if (!picture.empty()) CaptureFrame().Save(pictures / std::exchange(picture, {}));
    }
}
