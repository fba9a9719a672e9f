/*
 * Sets up a scene with the particle looks, lines and a trail, and plays a second of it for the
 * picture. The constructor only places things; Draw moves the shell and steps the running
 * Application, so particles and trail have a history by the time the frame is captured. ArcPlace
 * gives the path to both the lines and the shell, which is why the shell flies exactly along the
 * first arc.
 */
#pragma once

#include "engine/render/DebugDraw.h"
#include "engine/render/particles/LineRenderer.h"
#include "engine/render/particles/ParticleRenderer.h"
#include "engine/render/particles/TrailRenderer.h"
#include "tools/gallery/Stage.h"

#include <cmath>

namespace Gallery
{

/// All kinds of particles, three arcs of flight, and a shell with its trail.
class EffectsPage
{
public:
    EffectsPage()
    {
        stage.AddDaylight();
        stage.AddMesh("Ground", MakeBoxes("Ground", {{{-20, -1, -20}, {40, 1, 40}, Plain({120, 160, 90})}}));
        AddDebris();
        AddSmoke();
        AddSparks();
        for (int arc = 0; arc < 3; arc++)
            AddArc(stage, arc);
        // Starts where Draw puts it in its first frame, so the trail doesn't begin with a jump.
        shell = &stage.AddMesh("Shell",
                               MakeBoxes("Shell", {{{-0.2f, -0.2f, -0.2f}, {0.4f, 0.4f, 0.4f}, Plain({60, 60, 60})}}),
                               ArcPlace(0, 0));
        TrailRenderer& trail = shell->Add<TrailRenderer>();
        trail.Seconds = 0.6f;
        trail.Width = 0.4f;
        trail.Colors = Gradient::Between({1, 0.8f, 0.3f, 1}, {1, 0.2f, 0, 0});
        stage.LookAt({0, 9, -22}, {0, 3, 0});
    }

    /// One second of it.
    Picture Draw()
    {
        for (int frame = 0; frame < 60; frame++)
        {
            // Divided by 80 and not 60, so that the shell is still in the air at the end: the last
            // frame has 59 / 80, about 0.74 of the way. The trail's 0.6 seconds cover 0.45 of the
            // arc.
            shell->GetTransform().SetPosition(ArcPlace(0, static_cast<float>(frame) / 80));
            DebugDraw::Line({-8, 0.1f, -4}, {8, 0.1f, -4}, {1, 0, 0});
            Application::Current().Step(1.0 / 60);
        }
        return CaptureFrame();
    }

    /// From left to right, one higher than the other.
    static void AddArc(const Stage& stage, int arc)
    {
        LineRenderer& line = stage.scene.Create("Arc").Add<LineRenderer>();
        // Both ends are included, which makes 41 points for 40 pieces.
        for (int i = 0; i <= 40; i++)
            line.Points.push_back(ArcPlace(arc, static_cast<float>(i) / 40));
        line.Width = 0.15f;
        line.Colors = Gradient::Between({1, 1, 1, 1}, arc == 1 ? Color{0, 1, 0, 0.2f} : Color{1, 1, 1, 0.2f});
        line.Settings.SortingOrder = arc;
    }

    Stage stage;

private:
    ParticleSystem& AddSystem(std::string name, Vec3 position, ParticleLook look)
    {
        // Turned so that the system's forward axis points up.
        SceneObject& object = stage.scene.Create(std::move(name));
        object.GetTransform().SetPose(position, LookRotation(Axis::Up));
        object.Add<ParticleRenderer>().Look = look;
        return object.Add<ParticleSystem>();
    }

    void AddDebris()
    {
        ParticleSystem& debris = AddSystem("Debris", {-6, 0, 0}, ParticleLook::Cubes);
        // A single burst of 400 instead of a stream. They live for 3 seconds, so none has vanished
        // after the second that Draw plays.
        debris.EmissionEnabled = false;
        debris.Gravity = 9.8f;
        debris.StartLifetime = 3;
        debris.StartSpeed = {4, 12};
        debris.StartSize = {0.15f, 0.4f};
        debris.Spin = {-400, 400};
        debris.StartColor = {{{0, {0.7f, 0.3f, 0.2f}}, {1, {0.9f, 0.8f, 0.6f}}}, {}};
        debris.Emit(400);
    }

    void AddSmoke()
    {
        ParticleSystem& smoke = AddSystem("Smoke", {0, 0.5f, 0}, ParticleLook::Billboards);
        smoke.StartLifetime = 1.5f;
        smoke.StartSpeed = {2, 3};
        smoke.StartSize = {0.8f, 1.6f};
        smoke.RateOverTime = 40;
        smoke.SizeOverLife = {1, 1};
        // Puffs grow from half their starting size to double, while their opacity falls from 0.8
        // to nothing, so they don't pop out of sight.
        smoke.SizeOverLife.Curve = AnimationCurve::Straight({{0, 0.5f}, {1, 2}});
        smoke.StartColor = Gradient::Between({0.3f, 0.3f, 0.3f}, {0.6f, 0.6f, 0.6f});
        smoke.ColorOverLife = {{}, {{0, 0.8f}, {1, 0}}};
    }

    void AddSparks()
    {
        ParticleSystem& sparks = AddSystem("Sparks", {6, 0.5f, 0}, ParticleLook::Stretched);
        sparks.StartLifetime = 1;
        sparks.StartSpeed = {6, 10};
        sparks.StartSize = 0.08f;
        sparks.Gravity = 9.8f;
        // With a life of one second, about 200 sparks are in the air once the stream is steady.
        sparks.RateOverTime = 200;
        sparks.StartColor = Gradient::Between({1, 0.9f, 0.4f}, {1, 0.5f, 0.1f});
    }

    static Vec3 ArcPlace(int arc, float time)
    {
        // 4t(1 - t) is 0 at both ends and 1 in the middle, so `height` is the rise above the ends
        // at 1. Arc 0 peaks at 7, arc 2 at 11, and all run from x = -9 to 9.
        const float height = 6 + 2 * static_cast<float>(arc);
        return {-9 + 18 * time, 1 + height * 4 * time * (1 - time), 3};
    }

    SceneObject* shell;
};

} // namespace Gallery
