#include "tools/battle/Photographer.h"

#include "engine/data/Assets.h"
#include "engine/host/Folders.h"
#include "engine/physics/BoxCollider.h"
#include "engine/render/CameraBrain.h"
#include "engine/scene/Template.h"
#include "game/core/GameCamera.h"
#include "game/rehearsal/Actors.h"
#include "voxels/VoxelMeshGenerationJob.h"

#include <fmt/format.h>

namespace KV::Skarnhold
{

Photographer::Photographer(Rehearsal& rehearsal, std::filesystem::path folder)
    : rehearsal(rehearsal), folder(std::move(folder)), models(FindAssetFolders().front())
{
    BuildVillage();
    stage.camera.SetEnabled(false); // drawing takes its time
    stage.camera.Object().Add<CameraBrain>();
    GameCamera& camera = stage.camera.Object().Add<GameCamera>();
    rig = Instantiate(Assets::Current().Load<CameraRig>("Battle/CameraRig"), {.In = stage.scene});
    rig->Construct(camera);
    rehearsal.Camera = rig.Get();
    subscriptions.push_back(rehearsal.BattleMade.Subscribe([this] {
        DressVehicles();
        inBattle.push_back(this->rehearsal.Level().Get<WatchedCamera>().ViewReached.Subscribe(
            [this](GameplayCameraMode mode) { reached = EnumName(mode); }));
    }));
}

void Photographer::Look()
{
    if (reached.empty()) return;
    stage.camera.SetEnabled(true);
    Application::Current().Step(0);
    CaptureFrame().Save(folder / fmt::format("{:02}-{}.png", ++count, std::exchange(reached, {})));
    stage.camera.SetEnabled(false);
}

void Photographer::AddModel(const std::string& path, Vec3 position, float cellSize, float yaw)
{
    auto data = std::make_shared<MeshData>();
    Cindrel::VoxelMeshGenerationJob{models.Build(path), data}.Execute();
    Transform& place = stage.AddMesh(path, std::make_shared<Mesh>(path, data), position).GetTransform();
    place.SetLocalScale(Vec3(cellSize));
    place.SetRotation(AngleAxis(yaw, Axis::Up));
}

/// Both sides stand on a meadow between hills and houses.
void Photographer::BuildVillage()
{
    stage.AddDaylight({30, 45, -25});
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

/// Boxes as large as the colliders, and a barrel.
void Photographer::DressVehicles()
{
    inBattle.clear();
    for (const Ref<GameEntityScope>& entity : rehearsal.Roster().Entities())
    {
        const bool isPlayer = entity == rehearsal.Roster().Player();
        const Color32 dark = isPlayer ? Color32{66, 88, 62} : Color32{96, 58, 50};
        const Color32 light = isPlayer ? Color32{142, 172, 110} : Color32{196, 112, 88};
        std::vector<BoxCollider*> parts;
        entity->Object().GetAllInChildren<BoxCollider>(parts);
        for (BoxCollider* part : parts)
        {
            const bool isTurret = part->Object().Name() == "Turret";
            std::vector<Gallery::ColoredBox> boxes{
                {part->Center() - part->Size() / 2, part->Size(), Gallery::Plain(isTurret ? light : dark)}};
            if (isTurret) boxes.push_back({{-0.08f, 0.15f, 0.5f}, {0.16f, 0.16f, 1.4f}, Gallery::Plain(light)});
            part->Object().Add<MeshFilter>().Mesh = Gallery::MakeBoxes("Part", boxes);
            part->Object().Add<MeshRenderer>();
        }
        if (auto* trigger = entity->TryResolve<VehicleFireSystem>())
            inBattle.push_back(trigger->ShotSequenceStarted.Subscribe([this](const ShotOperation& shot) {
                if (shot.Tracking.IsDone()) DressShell(shot.Tracking.Result().Target->Object());
            }));
    }
}

void Photographer::DressShell(SceneObject& shell)
{
    shell.Add<MeshFilter>().Mesh =
        Gallery::MakeBoxes("Shell", {{Vec3(-0.2f), Vec3(0.4f), Gallery::Plain({240, 190, 70})}});
    shell.Add<MeshRenderer>();
}

} // namespace KV::Skarnhold
