#pragma once

#include "engine/ui/RectTransform.h"
#include "game/battle/cameras/CameraRig.h"
#include "game/rehearsal/Rehearsal.h"
#include "tools/gallery/Stage.h"
#include "voxels/recipes/ModelBuilder.h"

#include <filesystem>

namespace KV
{

/// Builds a small village around a rehearsal, looks at it through the real camera rig, and takes a picture of each view
/// that is reached and of each shot that a finger has prepared.
class Photographer
{
public:
    Photographer(Rehearsal& rehearsal, std::filesystem::path folder);

    /// After each frame.
    void Look();

private:
    void BuildVillage();
    void AddModel(const std::string& path, Vec3 position, float cellSize, float yaw = 0);
    void DressVehicles();
    static void DressOpponent(const GameEntityScope& entity);
    void AddFingertip();
    static void Dress(SceneObject& part, Vec3 corner, Vec3 size, Color32 color);

    Rehearsal& rehearsal;
    std::filesystem::path folder;
    Gallery::Stage stage;
    Cindrel::ModelBuilder models;
    Ref<CameraRig> rig;
    Ref<RectTransform> fingertip;
    std::vector<Subscription> subscriptions, inBattle;
    std::string reached; // a view of which there is no picture yet
    int count = 0;
};

} // namespace KV
