/*
 * Moves a camera around a billboard and reads back its rotation and scale after a step. The
 * billboard turns its forward axis to the camera and scales with a tenth of the distance, 2 at 20
 * and 3 at 30, which keeps its apparent size.
 */
#include "engine/host/Application.h"
#include "engine/inject/Builder.h"
#include "engine/render/camera/Camera.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"
#include "game/common/WireboxProvider.h"
#include "game/core/scenes/GameCamera.h"
#include "game/core/scenes/WorldSpaceBillboard.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

TEST(Billboard, FacesTheCameraAndKeepsItsSizeOnTheScreen)
{
    Application application;
    const Scene scene = Scenes::Current().Active();
    Transform& blind = scene.Create("Blind").Add<WorldSpaceBillboard>().GetTransform();

    SceneObject& eye = scene.Create("Camera");
    eye.Add<Camera>();
    eye.Add<CameraBrain>();
    GameCamera& camera = eye.Add<GameCamera>();
    Scope& services = application.Services().CreateChild([&](Builder& builder) { builder.Use(std::ref(camera)); });
    // Has to come before the sign is made: the billboard above was made without a container and
    // keeps its scale.
    WireboxProvider::SetRootContainer(services);
    camera.GetTransform().SetPosition({0, 0, 20});
    Transform& sign = scene.Create("Sign").Add<WorldSpaceBillboard>().GetTransform();
    application.Step(0.1);
    EXPECT_NEAR(Length(sign.Forward() - Axis::Forward), 0, 1e-5f);
    EXPECT_EQ(sign.LocalScale(), Vec3(2));
    EXPECT_EQ(blind.LocalScale(), Vec3(1)) << "there was no camera when it was made";

    camera.GetTransform().SetPosition({30, 0, 0});
    application.Step(0.1);
    EXPECT_NEAR(Length(sign.Forward() - Axis::Right), 0, 1e-5f);
    // From its own position there is no direction to face, so the last rotation and scale stay.
    camera.GetTransform().SetPosition({});
    application.Step(0.1);
    EXPECT_NEAR(Length(sign.Forward() - Axis::Right), 0, 1e-5f);
    EXPECT_EQ(sign.LocalScale(), Vec3(3));
}

} // namespace
