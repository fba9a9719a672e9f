#include "tools/proving-ground/Hand.h"

#include "engine/host/Application.h"
#include "engine/render/Graphics.h"
#include "game/battle/aim/PlayerAimState.h"

#include <cstdio>

using namespace Engine;
using namespace KV::Skarnhold;

namespace
{

constexpr double Frame = 1.0 / 60;
constexpr int Thumb = 0, OtherThumb = 1;

} // namespace

Hand::Hand(ProvingGround& ground, std::vector<Step> steps, std::filesystem::path pictures)
    : ground(ground), steps(std::move(steps)), pictures(std::move(pictures)), start(Clock::Current().Now())
{}

double Hand::Now() const
{
    return Clock::Current().Now() - start;
}

void Hand::Send(TouchEvent::Kind kind, Vec2 place, int finger) const
{
    const Settings& settings = Application::Current().Settings();
    Application::Current().Send(TouchEvent{kind, finger, place.x * static_cast<float>(settings.Number("width", 540)),
                                           place.y * static_cast<float>(settings.Number("height", 960))});
}

void Hand::Begin(const Step& step)
{
    if (step.Verb == "lane") ground.Enter(step.Name);
    if (step.Verb == "picture") picture = step.Name;
    if (step.Verb == "show")
    {
        const VehicleAimAngles angles{step.From.y, step.From.x};
        const auto solution = ground.Get<VehicleAimSystem>().CreateSolution(angles);
        ground.Get<PlayerAimState>().SetReferenceAim({angles, {solution->Trajectory}, solution->Wind, 1});
    }
    if (step.Verb == "hold")
    {
        button = step.Name == "Forward" ? Vec2(0.13f, 0.22f) : Vec2(0.13f, 0.11f);
        Send(TouchEvent::Kind::Down, button, OtherThumb);
        release = Now() + step.Duration;
    }
    if (step.Verb == "drag")
    {
        stroke = Stroke{.What = step, .Began = Now(), .Before = ground.Get<VehicleAimSystem>().CurrentAngles()};
        Send(TouchEvent::Kind::Down, step.From, Thumb);
    }
}

/// Moves the finger before the frame, and looks after it whether the barrel has followed.
void Hand::Drag()
{
    const double time = Now() - stroke->Began;
    const Vec2 place =
        Lerp(stroke->What.From, stroke->What.To, static_cast<float>(time / std::max(stroke->What.Duration, Frame)));
    const bool lifts = time >= stroke->What.Lift.value_or(stroke->What.Duration);
    const bool moves = time > 0 && time < stroke->What.Duration;
    if (time > 0) Send(lifts ? TouchEvent::Kind::Up : TouchEvent::Kind::Moved, place, Thumb);
    const VehicleAimAngles before = ground.Get<VehicleAimSystem>().CurrentAngles();
    Application::Current().Step(Frame);
    // The first movement only shows that the finger slides.
    if (moves && ++stroke->Moves > 1 && ground.Get<VehicleAimSystem>().CurrentAngles() == before) stroke->LateFrames++;
    if (!lifts) return;
    Tell(*stroke);
    stroke.reset();
}

void Hand::Tell(const Stroke& done) const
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
        while (next < steps.size() && steps[next].At <= Now())
            Begin(steps[next++]);
        if (release && *release <= Now())
        {
            Send(TouchEvent::Kind::Up, button, OtherThumb);
            release.reset();
        }
        if (stroke)
            Drag();
        else
            Application::Current().Step(Frame);
        if (!picture.empty()) CaptureFrame().Save(pictures / std::exchange(picture, {}));
    }
}
