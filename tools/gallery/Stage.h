#pragma once

#include "engine/async/Combine.h"
#include "engine/host/Application.h"
#include "engine/render/Environment.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/SunShadow.h"
#include "engine/render/camera/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"
#include "tools/gallery/Shapes.h"

#include <chrono>

namespace Gallery
{

/// What a frame takes in milliseconds: the best of ten, read back to the last pixel.
inline double MeasureFrame()
{
    double best = 1e9;
    for (int i = 0; i < 10; i++)
    {
        const auto start = std::chrono::steady_clock::now();
        Application::Current().Step(0);
        CaptureFrame();
        const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
        best = std::min(best, taken.count());
    }
    return best;
}

/// A scene with a camera and, if asked for, the light of a sunny day: the ground on which all pages are built.
class Stage
{
public:
    Stage() : scene(Scenes::Current().Create("Stage")), camera(scene.Create("Camera").Add<Camera>())
    {
        Scenes::Current().SetActive(scene);
    }

    ~Stage()
    {
        Forget(Scenes::Current().Unload(scene));
        Application::Current().Step(0);
    }

    Stage(const Stage&) = delete;
    Stage& operator=(const Stage&) = delete;

    /// The sun looks at the middle of the world.
    Environment& AddDaylight(Vec3 sunPosition = {20, 40, -30})
    {
        SceneObject& sun = scene.Create("Sun");
        sun.GetTransform().SetPose(sunPosition, LookRotation(-sunPosition));
        Environment& environment = scene.Create("Environment").Add<Environment>();
        environment.Sun = sun.Add<Light>();
        SunShadow& shadow = sun.Add<SunShadow>();
        shadow.Size = 60;
        shadow.Distance = 120;
        return environment;
    }

    SceneObject& AddMesh(std::string name, std::shared_ptr<Mesh> mesh, Vec3 position = {})
    {
        SceneObject& object = scene.Create(std::move(name));
        object.GetTransform().SetPosition(position);
        object.Add<MeshFilter>().Mesh = std::move(mesh);
        object.Add<MeshRenderer>();
        return object;
    }

    void LookAt(Vec3 from, Vec3 at) { camera.GetTransform().SetPose(from, LookRotation(at - from)); }

    Picture Draw(double seconds = 0.02)
    {
        Application::Current().Step(seconds);
        return CaptureFrame();
    }

    Scene scene;
    Camera& camera;
};

} // namespace Gallery
