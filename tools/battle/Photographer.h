#pragma once

#include "engine/data/Localization.h"
#include "engine/ui/RectTransform.h"
#include "game/battle/cameras/CameraRig.h"
#include "game/combat/shots/ShotOperation.h"
#include "game/rehearsal/Rehearsal.h"
#include "tools/gallery/Stage.h"
#include "voxels/recipes/ModelBuilder.h"

#include <filesystem>

namespace KV
{

/// Builds a small village around a rehearsal, looks at it through the real camera rig, and takes a picture of each view
/// that is reached, of each shot that a finger has prepared, and of each flash and blast.
class Photographer
{
public:
    Photographer(Rehearsal& rehearsal, std::filesystem::path folder);

    /// After each frame.
    void Look();

private:
    struct Shot
    {
        ShotOperation Operation;
        int Frames = 0, FramesSinceEnd = 0;
    };

    void BuildVillage();
    void AddModel(const std::string& path, Vec3 position, float cellSize, float yaw = 0);
    void DressVehicles();
    static void DressOpponent(const GameEntityScope& entity);
    void FollowShot();
    void AddFingertip();
    static void Dress(SceneObject& part, Vec3 corner, Vec3 size, Color32 color);

    Rehearsal& rehearsal;
    std::filesystem::path folder;
    Gallery::Stage stage;
    Localization texts{Assets::Current()};
    Cindrel::ModelBuilder models;
    Ref<CameraRig> rig;
    Ref<RectTransform> fingertip;
    std::vector<Subscription> subscriptions, inBattle;
    std::string reached; // a view of which there is no picture yet
    int count = 0;
    std::optional<Shot> shot; // of which there is no picture of the end yet
};

} // namespace KV
