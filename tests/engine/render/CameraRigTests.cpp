/*
 * Tests how a camera brain chooses among virtual cameras, blends between them and places the real
 * camera. The fixture makes three targets with a view for each, switched off at first; a test
 * shows one, steps the application by tenths of a second and compares the eye's place and a short
 * text naming the live views. The steps matter, because the brain's choice and the blending take
 * effect only there.
 */
#include "engine/host/Application.h"
#include "engine/render/camera/Camera.h"
#include "engine/render/camera/CameraBrain.h"
#include "engine/render/camera/CameraExtension.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class WideAngle : public CameraExtension
{
public:
    void Adjust(VirtualCamera&, CameraState& state, CameraStage stage, float) override
    {
        // Acts at the last stage alone, so it overrides whatever field of view the earlier stages
        // had.
        if (stage == CameraStage::Final) state.Lens.FieldOfView = 90;
    }
};

class CameraRigTests : public testing::Test
{
protected:
    Transform& CreateTarget(const std::string& name, Vec3 position)
    {
        Transform& target = scene.Create(name).GetTransform();
        target.SetPosition(position);
        return target;
    }

    /// Switched off, ten units before its target, without damping.
    VirtualCamera& CreateView(const std::string& name, Transform& target)
    {
        SceneObject& object = scene.Create(name);
        VirtualCamera& view = object.Add<VirtualCamera>();
        // Switched off at once, so that a view takes part only when a test shows it.
        view.SetEnabled(false);
        view.Follow = view.LookAt = target;
        view.Offset = {0, 0, -10};
        view.PlaceDamping = view.AimDamping = 0;
        return view;
    }

    void Show(VirtualCamera& view)
    {
        // Turns the other two off in the same pass, which leaves one candidate whatever the
        // priorities are.
        for (VirtualCamera* other : {&player, &projectile, &aftermath})
            other->SetEnabled(other == &view);
    }

    /// One letter for each view that has a part in the picture, and * while it blends.
    std::string Live() const
    {
        // The letters follow the order of the list, not of the blend: "PS*" is the same whether
        // the picture goes from player to shell or back.
        std::string live;
        for (const VirtualCamera* view : {&player, &projectile, &aftermath})
            if (brain.IsLive(*view)) live += view->Name().front();
        return brain.IsBlending() ? live + "*" : live;
    }

    std::string StepAndTell(int steps = 1)
    {
        for (int i = 0; i < steps; i++)
            application.Step(0.1);
        return Live();
    }

    Vec3 Eye() const { return brain.GetTransform().Position(); }

    Application application{{{"size", "100x100"}}};
    Scene scene = Scenes::Current().Create("Battle");
    // Members are made in the order they stand in: the brain needs the scene, the targets need the
    // scene, and the views need their targets. The references stay valid only as long as the scene
    // keeps the objects.
    CameraBrain& brain = [this]() -> CameraBrain& {
        SceneObject& object = scene.Create("Camera");
        object.Add<Camera>();
        return object.Add<CameraBrain>();
    }();
    Transform &tank = CreateTarget("Tank", {0, 0, 0}), &shell = CreateTarget("Shell", {0, 0, 0}),
              &crater = CreateTarget("Crater", {100, 0, 0});
    VirtualCamera &player = CreateView("Player", tank), &projectile = CreateView("Shell view", shell),
                  &aftermath = CreateView("Aftermath", crater);
};

TEST_F(CameraRigTests, FollowsAShotAndComesBack)
{
    Show(player);
    EXPECT_EQ(StepAndTell(), "P");
    EXPECT_EQ(Eye(), Vec3(0, 0, -10));

    Show(projectile);
    EXPECT_EQ(StepAndTell(), "PS*");
    tank.SetPosition({0, 2, 0}); // what is blended out goes on moving, though it is switched off
    shell.SetPosition({0, 2, 0});
    EXPECT_EQ(StepAndTell(), "PS*");
    // Both targets were raised by 2, so any mix of the two views gives 2, but only if the outgoing
    // one still follows its tank.
    EXPECT_NEAR(Eye().y, 2, 1e-5);
    // Half a second after the switch the blend still runs; two steps later, at 0.7 seconds, it is
    // over.
    EXPECT_EQ(StepAndTell(3), "PS*");
    EXPECT_EQ(StepAndTell(2), "S");

    shell.SetPosition({90, 0, 0});
    StepAndTell();
    Destroy(shell.Object());
    StepAndTell();
    EXPECT_EQ(Eye(), Vec3(90, 0, -10)); // a destroyed target leaves the view where it was

    Show(aftermath);
    EXPECT_EQ(StepAndTell(3), "SA*");
    const float between = Eye().x;
    // The views stand at 90 and 100. Strictly between them, with a margin of 1, means that the
    // picture is really on its way.
    EXPECT_GT(between, 91);
    EXPECT_LT(between, 99);
    Show(player); // in the middle of a blend: from what is on the screen
    EXPECT_EQ(StepAndTell(), "PSA*");
    // The new blend sets out from the eye's present place. A jump towards the player's view at 0
    // would fail here.
    EXPECT_GT(Eye().x, between - 5);
    EXPECT_EQ(StepAndTell(6), "P");

    Show(aftermath);
    // Without the cut this step would show a blend, with a * in the text.
    brain.Cut();
    EXPECT_EQ(StepAndTell(), "A");
    EXPECT_EQ(Eye(), Vec3(100, 0, -10));

    // A brain that is switched off neither chooses nor moves: even two seconds later the old view
    // is still live.
    brain.SetEnabled(false);
    Show(player);
    EXPECT_EQ(StepAndTell(20), "A");
    EXPECT_EQ(Eye(), Vec3(100, 0, -10));
}

TEST_F(CameraRigTests, ChoosesByPriorityAndThenTheNewest)
{
    // Without blending the choice shows in the very next step.
    brain.BlendSeconds = 0;
    player.SetEnabled(true);
    projectile.SetEnabled(true);
    // Both have the same priority, so the one switched on last wins.
    EXPECT_EQ(StepAndTell(), "S");
    player.Priority = 20;
    EXPECT_EQ(StepAndTell(), "P");
    // The one-second rule for Player takes effect, though the rule after it and BlendSeconds both
    // say zero: hence the * below.
    brain.Blends = {{"Player", "", 1}, {"", "", 0}};
    aftermath.Priority = 30;
    aftermath.SetEnabled(true);
    EXPECT_EQ(StepAndTell(), "PA*");
}

TEST_F(CameraRigTests, DampsOnlyWhatIsOnTheScreen)
{
    player.PlaceDamping = 1;
    // Moved before the view is shown. The first picture must be there at once, without gliding in
    // from 0.
    tank.SetPosition({50, 0, 0});
    Show(player);
    StepAndTell();
    EXPECT_EQ(Eye(), Vec3(50, 0, -10));
    tank.SetPosition({60, 0, 0});
    StepAndTell();
    // Now the view is on the screen, so after a tenth of a second it has covered only a part of
    // the 10 units; a second later it has nearly arrived.
    EXPECT_GT(Eye().x, 51);
    EXPECT_LT(Eye().x, 59);
    StepAndTell(10);
    EXPECT_NEAR(Eye().x, 60, 0.2);
}

TEST_F(CameraRigTests, OutlivesATargetThatIsNowhereForAMoment)
{
    player.PlaceDamping = player.AimDamping = 0.5f;
    Show(player);
    StepAndTell();
    // The eye must keep its last good place, and no NaN may stay behind in the damping, or the
    // view could never reach the 5 set below.
    tank.SetPosition({std::numeric_limits<float>::quiet_NaN(), 0, 0});
    StepAndTell();
    EXPECT_EQ(Eye(), Vec3(0, 0, -10));
    tank.SetPosition({5, 0, 0});
    StepAndTell(20);
    EXPECT_NEAR(Distance(Eye(), {5, 0, -10}), 0, 0.01);
    EXPECT_NEAR(brain.GetTransform().Forward().z, 1, 0.01);
}

TEST_F(CameraRigTests, KeepsItsTargetAtItsPlaceOnTheScreen)
{
    struct Case
    {
        Vec3 Offset;
        CameraAxes Axes;
        Vec2 Place;
        Vec3 ExpectedEye;
    };

    // The tank heads along +x. With Yaw the offset turns by 90 degrees, so (3, 2, -10) becomes
    // (-10, 2, -3). With Rotation it also tilts by 45 degrees: 10 units back are sqrt(50), about
    // 7.07, to the left and as much down.
    const Case cases[] = {{{0, 0, -10}, CameraAxes::World, {0.5f, 0.5f}, {0, 0, -10}},
                          {{0, 8, -10}, CameraAxes::World, {0.25f, 0.3f}, {0, 8, -10}},
                          {{3, 2, -10}, CameraAxes::Yaw, {0.9f, 0.8f}, {-10, 2, -3}},
                          {{0, 0, -10}, CameraAxes::Rotation, {0.5f, 0.2f}, {-std::sqrt(50.f), -std::sqrt(50.f), 0}}};
    tank.SetRotation(FromEuler({-45, 90, 0})); // to the right and up
    Camera& camera = brain.Output();
    player.Object().Add<WideAngle>();
    Show(player);
    for (const Case& expected : cases)
    {
        player.Offset = expected.Offset;
        player.Axes = expected.Axes;
        player.ScreenPlace = expected.Place;
        // The same angle that WideAngle writes at the end, so the view's own lens and the final
        // picture agree.
        player.Lens.FieldOfView = 90;
        StepAndTell();
        EXPECT_NEAR(Distance(Eye(), expected.ExpectedEye), 0, 1e-4);
        const Vec3 pixel = camera.WorldToScreen(tank.Position());
        // The window is 100 pixels wide and high, so a place of 0.25 is pixel 25.
        EXPECT_NEAR(pixel.x, expected.Place.x * 100, 0.1);
        EXPECT_NEAR(pixel.y, expected.Place.y * 100, 0.1);
        // Aiming past the target must turn the camera, never roll it.
        EXPECT_NEAR(camera.GetTransform().Right().y, 0, 1e-5);
        EXPECT_FLOAT_EQ(camera.FieldOfView, 90);
    }
}

TEST_F(CameraRigTests, StaysBehindWhoRearsUpOrRollsOver)
{
    player.Axes = CameraAxes::Yaw;
    Show(player);
    // Beyond 90 degrees of pitch the nose points backwards over the ground: at -100 its level part
    // is cos(100°), about -0.17. A heading taken from that alone would throw the camera round to
    // the front.
    for (const Vec3 lean : {Vec3(-80, 0, 0), Vec3(-100, 0, 0), Vec3(150, 0, 0), Vec3(0, 0, 100), Vec3(0, 0, -170)})
    {
        tank.SetRotation(AngleAxis(90, Axis::Up) * FromEuler(lean));
        StepAndTell();
        EXPECT_NEAR(Distance(Eye(), {-10, 0, 0}), 0, 1e-4) << lean.x << ", " << lean.z;
    }
}

TEST_F(CameraRigTests, KeepsTheHorizonLevelOnTheWay)
{
    player.Offset = {0, 10, -3};
    player.AimDamping = aftermath.AimDamping = 1;
    aftermath.Offset = {-12, 2, 5};
    Show(player);
    StepAndTell();
    Show(aftermath);
    // Eight steps of 0.1 seconds reach beyond the blend, and the crater moves on 4 units each
    // time, so blending and damped aiming are tested together.
    for (int i = 0; i < 8; i++)
    {
        crater.SetPosition({100, 0, static_cast<float>(i) * 4});
        StepAndTell();
        EXPECT_NEAR(brain.GetTransform().Right().y, 0, 1e-5);
        // A level right axis alone would also allow a picture standing on its head.
        EXPECT_GT(brain.GetTransform().Up().y, 0);
    }
}

TEST_F(CameraRigTests, ShakesSmoothlyAndTheSameAtTheSameTime)
{
    // The second numbers for X add up to 1 + 0.5 = 1.5, the bound that the largest swing is held
    // to below. Z has no noise and must stay 0.
    const NoiseChannel channels[] = {{.X = {2, 1}}, {.X = {7, 0.5f}, .Y = {1, 3}}};
    float largest = 0, last = NoiseProfile::Sample(channels, 0).x;
    for (float time = 0; time < 20; time += 0.01f)
    {
        const Vec3 now = NoiseProfile::Sample(channels, time);
        EXPECT_LT(std::abs(now.x - last), 0.2);
        EXPECT_EQ(now.z, 0);
        // The exchange hands out the former value while it stores the new one, so it must come
        // after the comparison with the last value above.
        largest = std::max(largest, std::abs(std::exchange(last, now.x)));
    }
    EXPECT_GT(largest, 0.7);
    EXPECT_LE(largest, 1.5);
    // The offset shifts the time of its axis: 3 + 1 and 4 + 0 are the same moment for X.
    EXPECT_EQ(NoiseProfile::Sample(channels, 3, {1, 2, 3}).x, NoiseProfile::Sample(channels, 4, {0, 2, 3}).x);
}

} // namespace
