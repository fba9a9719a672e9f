#pragma once

#include "engine/render/Picture.h"
#include "game/battle/cameras/CameraRig.h"
#include "game/rehearsal/proving/Arsenal.h"

#include <filesystem>

/// Pictures a kind of projectile: the whole range from the side, with the way of all that has flown, a mark on it for
/// each quarter of a second and a ring where it went off; and what the player saw in flight, at the blast and in the
/// end.
class Sheets
{
public:
    Sheets(KV::ProvingGround& ground, std::filesystem::path folder);

    /// Gives the line of figures.
    std::string Save(const std::string& kind);

private:
    void Follow(const KV::ArsenalTrial& trial);
    void LookAtAftermath(const KV::ArsenalTrial& trial);
    Engine::Picture LookFromTheSide(const KV::ArsenalTrial& trial);
    Engine::Picture Capture();
    void Draw(std::vector<Engine::Vec3> points, float width, Engine::Color32 color);

    KV::ProvingGround& ground;
    const std::filesystem::path folder;
    Engine::Ref<KV::GameCamera> camera;
    Engine::Ref<Engine::SceneObject> buttons;
    Engine::Ref<KV::CameraRig> rig;
    std::vector<Engine::Ref<Engine::SceneObject>> lines;
    bool isFollowing = false, hasLanded = false;
};
