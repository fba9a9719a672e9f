/*
 * Plays a shell's flight between two towers and switches between three virtual cameras as it goes.
 * Each call of Play enables one camera, places the shell and draws one frame, while the brain on
 * the stage's camera carries the view from one to the next. Calls have to come in order of time, a
 * thirtieth of a second apart.
 */
#pragma once

#include "engine/render/camera/CameraBrain.h"
#include "engine/render/particles/TrailRenderer.h"
#include "tools/gallery/Stage.h"

#include <string>

namespace Gallery
{

/// A shot from one tower at another, seen through the cameras of a battle: behind the shooter, behind the shell, over
/// the crater, and back.
class ShotPage
{
public:
    // The brain is added to the stage's camera, so the stage has to be declared before it.
    ShotPage() : brain(stage.camera.Object().Add<CameraBrain>())
    {
        stage.AddDaylight();
        stage.AddMesh("Ground", MakeBoxes("Ground", {{{-60, -1, -10}, {120, 1, 120}, Plain({120, 160, 90})}}));
        const auto tower = MakeBoxes("Tower", {{{-1.5f, 0, -1.5f}, {3, 6, 3}, Plain({180, 120, 90})}});
        shooter = &stage.AddMesh("Shooter", tower).GetTransform();
        crater = &stage.AddMesh("Target", tower, {20, 0, 80}).GetTransform();
        SceneObject& object = stage.AddMesh(
            "Shell", MakeBoxes("Shell", {{{-0.3f, -0.3f, -0.3f}, {0.6f, 0.6f, 0.6f}, Plain({60, 60, 60})}}));
        object.Add<TrailRenderer>().Width = 0.3f;
        shell = &object.GetTransform();
        player = AddView("Player", *shooter, *shooter, {0, 10, -14});
        flight = AddView("Flight", *shell, *shell, {0, 2, -9});
        aftermath = AddView("Aftermath", *crater, *crater, {-12, 14, -12});
        aftermath->Noise = std::make_shared<NoiseProfile>("Quake");
        aftermath->Noise->OrientationNoise = {{.X = {3, 1}, .Y = {2, 1}}};
    }

    /// The moment `time` of five seconds, one after the other.
    Picture Play(float time)
    {
        // Player until 1, flight until 3, aftermath until 4, then player again; each limit belongs
        // to the later view.
        const VirtualCamera* wanted = time < 1 ? player : time < 3 ? flight : time < 4 ? aftermath : player;
        for (VirtualCamera* view : {player, flight, aftermath})
            view->SetEnabled(view == wanted);
        // Stays 0 until second 1 and 1 from second 3, the same span as the flight view.
        const float way = Clamp01((time - 1) / 2);
        // A straight line plus an arc that is 0 at both ends and 25 in the middle: at second 2 the
        // shell is at (10, 31, 39). It stops at 78, half a metre before the target's face at 78.5.
        shell->SetPosition(Lerp(Vec3(0, 7, 0), Vec3(20, 5, 78), way) + Vec3(0, 100 * way * (1 - way), 0));
        return stage.Draw(1.0 / 30);
    }

    /// The views that have a part in the picture.
    std::string Live() const
    {
        // During a blend more than one view is live, which gives text such as "Player + Flight".
        std::string live;
        for (const VirtualCamera* view : {player, flight, aftermath})
            if (brain.IsLive(*view)) live += (live.empty() ? "" : " + ") + view->Name();
        return live;
    }

    Stage stage;

private:
    VirtualCamera* AddView(std::string name, Transform& follow, Transform& lookAt, Vec3 offset)
    {
        VirtualCamera& view = stage.scene.Create(std::move(name)).Add<VirtualCamera>();
        view.Follow = follow;
        view.LookAt = lookAt;
        view.Offset = offset;
        view.ScreenPlace = {0.5f, 0.4f};
        return &view;
    }

    CameraBrain& brain;
    Transform *shooter, *crater, *shell;
    VirtualCamera *player, *flight, *aftermath;
};

} // namespace Gallery
