/*
 * Drives the CameraRig prefab through its modes in a bare scene and checks where it looks and
 * stands among walls and roofs made of boxes. A test asks for a mode with Show, steps the
 * application until the blend has ended, and then reads the virtual camera's target through Seen
 * or the final picture through IsInPicture. The rig is observed after steps, so a moved tank or a
 * new box needs frames before a check means anything. The last test starts a real battle instead.
 */
#include "engine/async/Combine.h"
#include "engine/audio/SoundRecording.h"
#include "engine/data/Assets.h"
#include "engine/debug/DebugPanel.h"
#include "engine/host/Application.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/camera/Camera.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "game/battle/cameras/CameraRig.h"
#include "game/battle/cameras/FrameholdAspectRatioFitter.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/scenes/GameCamera.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/LevelScope.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/rehearsal/RehearsalStage.h"
#include "tests/game/app/PlayedGame.h"
#include "tests/support/Author.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace KV;

namespace
{

// The members are made in the order of their declaration: the application and the stage first,
// because the scene and the rig ask Scenes::Current and Assets::Current in their initialisers. The
// constructor's body then joins the rig to the camera and runs one frame.
class CameraRigTests : public testing::Test
{
protected:
    CameraRigTests()
    {
        rig->Construct(camera);
        application.Step(0.1);
    }

    Task<> Show(GameplayCameraMode mode, Transform& target, Token token = {})
    {
        // One transform fills both places of the targets, so a test moves a single object to move
        // everything the mode looks at.
        return rig->ChangeModeAsync(mode, {target, target}, token);
    }

    /// Where the mode's camera believes its target to be, after a frame.
    Vec3 Seen(GameplayCameraMode mode)
    {
        application.Step(0.1);
        // The virtual cameras are found as children of the rig by the name of the enum value, so a
        // child that is renamed in the prefab gives null here.
        return rig->GetTransform().Find(EnumName(mode))->Get<VirtualCamera>()->Follow->Position();
    }

    /// The view of the tank, when it has come to rest.
    void ShowTank(GameplayCameraMode mode = GameplayCameraMode::PlayerVehicle)
    {
        application.Finish(Show(mode, tank));
        // Finish ends with the blend; these two further seconds let the camera settle, so that the
        // checks don't catch it on its way.
        for (int frame = 0; frame < 20; frame++)
            application.Step(0.1);
    }

    SceneObject& Build(const std::string& name, Vec3 middle, Vec3 size)
    {
        SceneObject& thing = scene.Create(name);
        thing.GetTransform().SetPosition(middle);
        thing.Add<BoxCollider>().SetSize(size);
        return thing;
    }

    bool IsInPicture(Vec3 place) { return camera.Camera().Shows(place); }

    Application application;
    RehearsalStage stage;
    Scene scene = Scenes::Current().Create("Stage");
    Ref<CameraRig> rig = Instantiate(Assets::Current().Load<CameraRig>("Battle/CameraRig"), {.In = scene});
    KV::GameCamera& camera = scene.Create("Camera").Add<KV::GameCamera>();
    Transform& tank = scene.Create("Tank").GetTransform();
};

TEST_F(CameraRigTests, KeepsLookingWhereAnEntityDied)
{
    using enum GameplayCameraMode;
    application.Finish(Show(PlayerVehicle, tank));
    tank.SetPosition({1, 0, 0});
    EXPECT_EQ(Seen(PlayerVehicle), Vec3(1, 0, 0));

    rig->FreezeEntityTargets(tank, tank);
    tank.SetPosition({2, 0, 0});
    // Freezing a second time must not take the new place: the tank is at 2 by now, but the view
    // stays at 1, where it was first frozen.
    rig->FreezeEntityTargets(tank, tank);
    EXPECT_EQ(Seen(PlayerVehicle), Vec3(1, 0, 0));
    // A mode entered during the freeze gets the frozen place as well. The projectile view is no
    // entity view and still follows the tank to 2.
    application.Finish(Show(OpponentEntity, tank));
    EXPECT_EQ(Seen(OpponentEntity), Vec3(1, 0, 0));
    application.Finish(Show(Projectile, tank));
    EXPECT_EQ(Seen(Projectile), Vec3(2, 0, 0));

    rig->ResumeEntityTargets(tank, tank);
    EXPECT_EQ(Seen(PlayerVehicle), Vec3(2, 0, 0));
}

TEST_F(CameraRigTests, StaysWhereAShellHasEnded)
{
    using enum GameplayCameraMode;
    Transform& shell = scene.Create("Shell").GetTransform();
    application.Finish(Show(Projectile, shell));
    // The view follows the shell, so freezing the tank changes nothing, and the shell is still
    // followed to a height of 5.
    rig->FreezeTracking(tank);
    shell.SetPosition({0, 5, 0});
    EXPECT_EQ(Seen(Projectile), Vec3(0, 5, 0));
    rig->FreezeTracking(shell);
    shell.SetPosition({0, 9, 0});
    EXPECT_EQ(Seen(Projectile), Vec3(0, 5, 0));
    // The frozen place must not depend on the shell's transform, which is gone after this.
    Destroy(shell.Object());
    EXPECT_EQ(Seen(Projectile), Vec3(0, 5, 0));
}

/// It has turned round, and flies towards the camera, into a gap of a house from which nobody could look back.
TEST_F(CameraRigTests, StaysOutsideWhenAShellEndsInAHouse)
{
    // Together the boxes leave a niche in the front, from 4 to 6.5 in height and from 3 to 5 in
    // depth. The shell ends in it at a height of 5 and a depth of 4.
    Build("Upper floor", {0, 16.5f, -1}, {12, 20, 12});
    Build("Back", {0, 5.25f, -2}, {12, 2.5f, 10});
    Build("Lower floor", {0, -6, -1}, {12, 20, 12});
    Transform& shell = scene.Create("Shell").GetTransform();
    shell.SetPosition({0, 5, 12});
    application.Finish(Show(GameplayCameraMode::Projectile, shell));
    for (int frame = 0; frame < 60; frame++)
    {
        // It flies 0.4 a frame, or 20 a second, and reaches 4 at frame 20. The other frames give
        // the camera time to go wrong, and it must still end before the front of the house at 5.
        shell.SetPosition({0, 5, std::max(4.f, 12 - 0.4f * static_cast<float>(frame))});
        application.Step(0.02);
    }
    EXPECT_GT(camera.GetTransform().Position().z, 5);
}

TEST_F(CameraRigTests, LooksOverWallsAndBelowRoofs)
{
    using enum GameplayCameraMode;

    // With nothing in the way the eye stands at (0, 8, -10). The line to it from (0, 1, 0) passes
    // the pole at a height of 2.4 and the wall at 3.8, so both cross it, but only the wall may
    // move the camera. The house behind contains the eye itself.
    const struct
    {
        const char* Name;
        Vec3 Middle, Size;
        bool IsInTheWay;
    } things[] = {{"Pole", {0, 3, -2}, {0.1f, 6, 0.1f}, false},
                  {"Wall", {0, 3, -4}, {20, 6, 1}, true},
                  {"House behind", {0, 5, -12}, {12, 10, 10}, true},
                  {"Roof", {0, 5, 0}, {40, 1, 40}, true}};

    for (const auto& [name, middle, size, isInTheWay] : things)
    {
        SCOPED_TRACE(name);
        SceneObject& thing = Build(name, middle, size);
        // Going through another mode makes the opponent's view start afresh for each thing,
        // instead of keeping what it found for the one before.
        application.Finish(Show(PlayerVehicle, tank));
        application.Finish(Show(OpponentEntity, tank));
        const Vec3 eye = camera.GetTransform().Position(), seen(0, 1, 0);
        EXPECT_EQ(Distance(eye, {0, 8, -10}) > 0.1f, isInTheWay);
        // Having moved is not enough: from the point looked at, a ray must reach the eye without
        // meeting a collider.
        if (isInTheWay) EXPECT_FALSE(Physics::Current().RayCast(seen, eye - seen, Distance(seen, eye)));
        Destroy(thing);
        application.Step(0.1);
    }
}

TEST_F(CameraRigTests, ShowsBothSidesAlsoWhenItMustClimb)
{
    ShowTank();
    Build("Wall", {0, 3, -4}, {20, 6, 1}); // so suddenly that the camera jumps
    for (int frame = 0; frame < 100; frame++)
    {
        application.Step(0.02);
        // Checked in every frame, because the tank must not leave the picture even while the
        // camera is climbing.
        EXPECT_TRUE(IsInPicture(tank.Position())) << frame;
    }
    // Higher than the usual 8, since the wall reaches up to 6 close behind the tank; the point 40
    // ahead must still be in the picture from there.
    EXPECT_GT(camera.GetTransform().Position().y, 9);
    EXPECT_TRUE(IsInPicture({0, 1, 40}));
}

TEST_F(CameraRigTests, ShowsOpponentsAndAtWhomTheyAim)
{
    // The house fills the depth from -14 to -4 and so swallows the usual place of the eye at -10.
    Build("House", {0, 10, -9}, {40, 20, 10});
    ShowTank(GameplayCameraMode::OpponentEntity);
    EXPECT_TRUE(IsInPicture(tank.Position()));
    EXPECT_TRUE(IsInPicture({0, 1, 40}));

    Build("Wall", {0, 10, -3}, {40, 20, 1}); // so near that there is no room for both
    ShowTank(GameplayCameraMode::OpponentEntity);
    // The place at which the opponent aims is given up here; the tank itself is not.
    EXPECT_TRUE(IsInPicture(tank.Position()));
}

TEST_F(CameraRigTests, TurnsWithAPlayerWhoCannotBeSeen)
{
    // Roof and walls close a room around the tank, so no place outside has a free line to it.
    Build("Roof", {0, 3, 0}, {5, 1, 5});
    for (const float side : {-2.f, 2.f})
    {
        Build("Wall", {side, 1, 0}, {1, 5, 5});
        Build("Wall", {0, 1, side}, {5, 5, 1});
    }
    ShowTank();
    tank.SetRotation(FromEuler({0, 90, 0}));
    for (int frame = 0; frame < 40; frame++)
        application.Step(0.1);
    // After a quarter turn the way ahead runs along x, so this point shows that the view has
    // turned too.
    EXPECT_TRUE(IsInPicture({40, 1, 0}));
}

TEST_F(CameraRigTests, LooksCalmlyAndFromAfarPastWhoStandsBeforeAHouse)
{
    Build("House", {0, 10, -7.2f}, {40, 20, 10});
    ShowTank();
    const Transform& eye = camera.GetTransform();
    // The front of the house is only 2.2 behind the tank, yet the camera must not simply be pushed
    // up against its back.
    EXPECT_GT(Distance(eye.Position(), tank.Position()), 10);
    for (const float way : {10.f, 25.f, 60.f})
        EXPECT_TRUE(IsInPicture({0, 1, way})) << way;

    float fastest = 0; // degrees a second
    for (int frame = 0; frame < 100; frame++)
    {
        const Quaternion before = eye.Rotation();
        // One second to the side and one back, at 2 units a second, which leads the tank back to
        // where it began.
        const float speed = frame < 50 ? 2 : -2;
        tank.SetPosition(tank.Position() + Vec3(speed, 0, 0) * 0.02f);
        application.Step(0.02);
        fastest = std::max(fastest, Angle(before, eye.Rotation()) / 0.02f);
    }
    // At 0.02 seconds a frame this allows less than 1.8 degrees between two frames, so a jump of
    // the view fails.
    EXPECT_LT(fastest, 90);
}

TEST_F(CameraRigTests, TellsWhenAViewIsReached)
{
    using enum GameplayCameraMode;
    application.Finish(Show(PlayerVehicle, tank));
    const Task<> blend = Show(PlayerDeath, tank);
    application.Step(0.3);
    application.Step(0.2);
    // Half a second is not enough for this blend, so its task must still be open.
    EXPECT_FALSE(blend.IsDone());
    CancellationSource turn;
    const Task<> cut = Show(OpponentEntity, tank, turn.GetToken());
    turn.Cancel();
    EXPECT_TRUE(cut.IsCancelled());
    application.Finish(Show(PlayerDeath, tank));
    // The first task was overtaken by other modes and must not stay open for ever; whoever waits
    // for it would hang.
    EXPECT_TRUE(blend.IsDone());
    // A mode that doesn't exist is told through a failed task.
    EXPECT_TRUE(Show(static_cast<GameplayCameraMode>(9), tank).IsFailed());
}

TEST_F(CameraRigTests, HearsTheWindOnLongFlights)
{
    auto wind = std::make_shared<SoundEvent>("Wind");
    wind->Settings.Loop = true;
    wind->Variations.push_back(std::make_shared<SoundClip>(std::vector<std::int16_t>(4800, 9000), true));
    Author(*rig->Get<CameraEffects>(), "windSoundEvent", wind);

    const SoundRecording recording;
    Forget(Show(GameplayCameraMode::Projectile, tank));
    std::string heard; // half seconds with sound
    const auto fly = [&](float speed, int halfSeconds) {
        for (int i = 0; i < halfSeconds; i++)
        {
            // Only samples recorded after this mark are looked at, so each letter stands for its
            // own half second.
            const std::size_t before = recording.Samples().size();
            for (int frame = 0; frame < 10; frame++)
            {
                tank.SetPosition(tank.Position() + Vec3(0, 0, speed * 0.05f));
                application.Step(0.05);
            }
            heard +=
                std::ranges::any_of(recording.Samples().subspan(before), [](float s) { return s > 0.01f; }) ? 'x' : '.';
        }
    };
    fly(30, 8);
    fly(5, 5);
    // At speed 30 the wind is silent for three seconds and heard for the fourth. After slowing
    // down to 5 it goes on for one more second and then ends.
    EXPECT_EQ(heard, "......xxxx...");
}

TEST_F(CameraRigTests, ShowsTheAuthoredWidthOnNarrowScreens)
{
    // Hides the fixture's camera of the same name: the fitter is tried alone, without the rig.
    auto& camera = scene.Create("View").Add<VirtualCamera>();
    auto& fitter = camera.Object().Add<FrameholdAspectRatioFitter>();
    // At 9:16 the view is 60 degrees high, and wider pictures keep that. Narrower ones keep the
    // width instead: tan 30° * 0.5625 / 0.45 = 0.72, which is the tangent of half of 71.6. An
    // aspect of 0 can't be divided by and leaves the 45 as they were.
    const std::pair<float, float> cases[] = {{9.f / 16, 60}, {1, 60}, {0.45f, 71.6f}, {0, 45}};
    for (const auto& [aspect, degrees] : cases)
    {
        CameraState state{.Lens = {.FieldOfView = 45}, .Aspect = aspect};
        fitter.Adjust(camera, state, CameraStage::Final, 0);
        EXPECT_NEAR(state.Lens.FieldOfView, degrees, 0.05f);
    }
}

/// From the middle of the picture to the opponent, in degrees.
float OpponentAside()
{
    const Scene level = PlayedGame::Get<LevelLoader>().GetScene();
    const auto& camera = SceneUtils::TryGetRootComponent<LevelScope>(level)->Services().Get<KV::GameCamera>();
    const Transform &eye = camera.Camera().GetTransform(),
                    &opponent = CampaignWay::Roster().Opponents().front()->GetTransform();
    // Both directions are laid flat first, so only the turn to the side counts, not the height of
    // the camera or its tilt.
    return Angle(ProjectOnPlane(opponent.Position() - eye.Position(), Axis::Up),
                 ProjectOnPlane(eye.Forward(), Axis::Up));
}

TEST(BattleViews, ShowTheOpponentAlsoFromATankOnItsSide)
{
    PlayedGame game;
    game.BeginAndLoad();
    game.StartBattle();
    const GameEntityScope& player = *CampaignWay::Roster().Player();
    // Both rounds share one battle, so the living tank must come first: the second round destroys
    // it.
    for (const bool isAlive : {true, false})
    {
        player.Get<RigidBody>()->SetPose(player.GetTransform().Position() + Axis::Up, FromEuler({0, 130, 80}));
        if (!isAlive) DebugPanel::Current().Run("Gameplay/DestroyPlayer");
        game.Play(1);
        EXPECT_LT(OpponentAside(), 10) << (isAlive ? "driving" : "dead");
    }
}

} // namespace
