/*
 * Turns moments of a battle into numbered pictures. Event handlers and the shot follower don't
 * draw; they only leave a name in `reached`, and Look, after the frame, makes a picture of it and
 * empties the name. Two moments within one frame thus yield one picture, under the later name. The
 * scenery is built once, while vehicles are dressed and subscriptions renewed for each battle
 * made.
 */
#include "tools/battle/Photographer.h"

#include "engine/data/Assets.h"
#include "engine/host/Folders.h"
#include "engine/input/Input.h"
#include "engine/physics/BoxCollider.h"
#include "engine/render/CameraBrain.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "game/battle/aim/PlayerAimState.h"
#include "game/core/scenes/GameCamera.h"
#include "game/rehearsal/Actors.h"
#include "voxels/VoxelMeshGenerationJob.h"

#include <fmt/format.h>

namespace KV
{

Photographer::Photographer(Rehearsal& rehearsal, std::filesystem::path folder)
    : rehearsal(rehearsal), folder(std::move(folder)), models(FindAssetFolders().back())
{
    BuildVillage();
    AddFingertip();
    stage.camera.SetEnabled(false); // drawing takes its time
    stage.camera.Object().Add<CameraBrain>();
    GameCamera& camera = stage.camera.Object().Add<GameCamera>();
    rig = Instantiate(Assets::Current().Load<CameraRig>("Battle/CameraRig"), {.In = stage.scene});
    rig->Construct(camera);
    // The rehearsal gets pointers to a rig and a camera that live on this photographer's stage, so
    // it must not use them once the photographer is gone.
    rehearsal.Camera = rig.Get();
    rehearsal.Eyes = &camera;
    rehearsal.PlayerVehicle = "Scout";
    // DressVehicles has to come first, because it empties `inBattle`; called later, it would drop
    // the subscriptions for aim and views added here.
    subscriptions.push_back(rehearsal.BattleMade.Subscribe([this] {
        DressVehicles();
        inBattle.push_back(
            this->rehearsal.Roster().Player()->Resolve<PlayerAimState>().ShotPreparationProgress().Subscribe(
                [this](float progress) {
                    if (progress >= 1) reached = "Aim";
                }));
        inBattle.push_back(this->rehearsal.Level().Get<WatchedCamera>().ViewReached.Subscribe(
            [this](GameplayCameraMode mode) { reached = EnumName(mode); }));
    }));
}

void Photographer::Look()
{
    // Comes before the check for a name, as it may set one itself. "Muzzle" or "Blast" then
    // replaces a view reached in the same frame.
    if (shot) FollowShot();
    if (reached.empty()) return;
    const Touch* finger = Input::Current().Screen().Primary();
    fingertip->Object().SetActive(finger);
    if (finger) fingertip->SetOffset(finger->Position);
    // The camera is on just for this one step of zero length, so the scene is drawn without moving
    // the battle's time on.
    stage.camera.SetEnabled(true);
    Application::Current().Step(0);
    // Taking the name also clears it, so that the next frame doesn't save the same moment again.
    // The count is padded to two digits, as in 07-Aim.png, which keeps up to 99 files in order.
    CaptureFrame().Save(folder / fmt::format("{:02}-{}.png", ++count, std::exchange(reached, {})));
    stage.camera.SetEnabled(false);
}

/// A mark on the screen where the finger is.
void Photographer::AddFingertip()
{
    SceneObject& sheet = stage.scene.Create("Finger");
    Canvas& canvas = sheet.Add<Canvas>();
    canvas.ReferenceSize = Vec2(static_cast<float>(Application::Current().Display().Width()), 0);
    SceneObject& mark = stage.scene.Create("Fingertip", sheet);
    Image& image = mark.Add<Image>();
    image.Color = {1, 1, 1, 0.5f};
    // Half of the side of 36, which makes the square a circle. With the pivot in its middle, the
    // circle is centred on the finger.
    image.Radius = 18;
    fingertip = image.Element();
    fingertip->SetPlace(RectPlace::BottomLeft);
    fingertip->SetPivot({0.5f, 0.5f});
    fingertip->SetSize({36, 36});
}

void Photographer::AddModel(const std::string& path, Vec3 position, float cellSize, float yaw)
{
    auto data = std::make_shared<MeshData>();
    // The job writes into the data that the mesh is then made from, so it has to run first.
    Cindrel::VoxelMeshGenerationJob{models.Build(path), data}.Execute();
    Transform& place = stage.AddMesh(path, std::make_shared<Mesh>(path, data), position).GetTransform();
    place.SetLocalScale(Vec3(cellSize));
    place.SetRotation(AngleAxis(yaw, Axis::Up));
}

/// Both sides stand on a meadow between hills and houses.
void Photographer::BuildVillage()
{
    stage.AddDaylight({30, 45, -25});
    // The box starts at height -1 and is 1 high, so its top lies at 0, where houses, tower and
    // trees are placed. The hills start at -3.5 and are partly sunk into it.
    stage.AddMesh("Meadow",
                  Gallery::MakeBoxes("Meadow", {{{-400, -1, -400}, {800, 1, 800}, Gallery::Plain({112, 143, 72})}}));
    AddModel("Models/GroundHills", {-12, -3.5f, 8}, 0.15f);
    AddModel("Models/GroundHillsEast", {4, -3.5f, 12}, 0.15f);
    AddModel("Models/House", {-16, 0, 26}, 0.12f);
    AddModel("Models/House", {14, 0, 34}, 0.12f, 180);
    AddModel("Models/Tower", {7, 0, 40}, 0.12f);
    for (const Vec3 tree : {Vec3(-9, 0, -4), Vec3(7, 0, 2), Vec3(-14, 0, 38), Vec3(12, 0, 22), Vec3(-5, 0, 44)})
        AddModel("Models/Tree", tree, 0.1f);
}

/// The player's vehicle has its own look.
void Photographer::DressVehicles()
{
    inBattle.clear();
    for (const Ref<GameEntityScope>& entity : rehearsal.Roster().Entities())
    {
        if (entity != rehearsal.Roster().Player()) DressOpponent(*entity);
        // This applies to the player as well as to opponents; entities without a fire system are
        // passed over. A new shot replaces one still being followed and starts its frame counts
        // afresh.
        if (auto* trigger = entity->TryResolve<VehicleFireSystem>())
            inBattle.push_back(trigger->ShotSequenceStarted.Subscribe(
                [this](const ShotOperation& operation) { shot = Shot{operation}; }));
    }
}

void Photographer::FollowShot()
{
    const ShotOperation& operation = shot->Operation;
    // The result may only be asked for once the tracking is done, so the order of the two
    // conditions matters.
    const bool hasEnded = operation.Tracking.IsDone() && operation.Tracking.Result().Ended.IsDone();
    if (++shot->Frames == 3) reached = "Muzzle";
    // The second count moves only after the end, so two more frames pass and the third gives the
    // blast. If a shot has ended by its first look, both counts reach 3 together and "Blast"
    // overwrites "Muzzle".
    if (!hasEnded || ++shot->FramesSinceEnd < 3) return;
    reached = "Blast";
    shot.reset();
}

/// Boxes as large as the colliders, and a barrel.
void Photographer::DressOpponent(const GameEntityScope& entity)
{
    constexpr Color32 Dark{96, 58, 50}, Light{196, 112, 88};
    std::vector<BoxCollider*> parts;
    entity.Object().GetAllInChildren<BoxCollider>(parts);
    // A collider gives its centre, a box wants its lowest corner: centre (0, 0.5, 0) and size (2,
    // 1, 3) give the corner (-1, 0, -1.5).
    for (BoxCollider* part : parts)
        Dress(part->Object(), part->Center() - part->Size() / 2, part->Size(),
              part->Object().Name() == "Turret" ? Light : Dark);
    // Each opponent must have this path in its hierarchy, as the result is used unchecked.
    Dress(entity.GetTransform().Find("Turret/Barrel")->Object(), {-0.08f, -0.08f, -0.05f}, {0.16f, 0.16f, 1.5f}, Light);
}

// The corner is in the part's own coordinates and the mesh goes onto the part itself, so the box
// moves and turns with it.
void Photographer::Dress(SceneObject& part, Vec3 corner, Vec3 size, Color32 color)
{
    part.Add<MeshFilter>().Mesh = Gallery::MakeBoxes("Part", {{corner, size, Gallery::Plain(color)}});
    part.Add<MeshRenderer>();
}

} // namespace KV
