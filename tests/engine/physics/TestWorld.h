/*
 * Gives physics tests an application with a scene to fill. Make places an object, MakeBox and Drop
 * build on it, and Run moves time on in fixed steps.
 */
#pragma once

#include "engine/host/Application.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/SphereCollider.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"

#include <cmath>

/// A program with nothing in it but what the test puts there.
struct TestWorld
{
    // Declared before the scene, whose initializer already asks the running application's scenes.
    Engine::Application application;
    Engine::Scene scene = Engine::Scenes::Current().Active();

    Engine::SceneObject& Make(Engine::Vec3 position)
    {
        Engine::SceneObject& object = scene.Create("Thing");
        object.GetTransform().SetPosition(position);
        return object;
    }

    Engine::BoxCollider& MakeBox(Engine::Vec3 position, Engine::Vec3 size)
    {
        Engine::BoxCollider& box = Make(position).Add<Engine::BoxCollider>();
        box.SetSize(size);
        return box;
    }

    Engine::RigidBody& Drop(Engine::Vec3 position, bool isBall, float size)
    {
        // The size is a box's edge but a ball's diameter, hence the half below.
        if (!isBall) return MakeBox(position, Engine::Vec3(size)).Object().Add<Engine::RigidBody>();
        Engine::SceneObject& object = Make(position);
        object.Add<Engine::SphereCollider>().SetRadius(size / 2);
        return object.Add<Engine::RigidBody>();
    }

    void Run(double seconds)
    {
        // Rounds to whole steps: 0.04 * 50 gives 2, and less than 0.01 gives none.
        for (int i = 0; i < std::lround(seconds * 50); i++)
            application.Step(0.02);
    }
};
