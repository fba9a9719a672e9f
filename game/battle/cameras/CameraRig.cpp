/*
 * Switches between virtual cameras and moves the proxy objects they follow and look at.
 * ChangeModeAsync binds the targets to the view's proxy, places it and enables that view's camera
 * alone; LateUpdate copies poses from then on. Frozen poses override live targets for the player
 * and opponent proxies, while the projectile ones ignore them. Construct must have set gameCamera
 * before a mode change.
 */
#include "game/battle/cameras/CameraRig.h"

#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "game/core/scenes/GameCamera.h"

#include <algorithm>

namespace KV
{

void CameraTargetProxy::Synchronize(const FrozenPoses& frozen)
{
    const auto copy = [&](const Ref<Transform>& source, const Ref<Transform>& proxy) {
        // A frozen pose wins over the live target; without either, the proxy keeps its last pose.
        // Heading, when set, replaces the rotation in both cases.
        const auto pose = std::ranges::find(frozen, source, &FrozenPose::Target);
        if (pose != frozen.end())
            proxy->SetPose(pose->Position, sources.Heading.value_or(pose->Rotation));
        else if (source)
            proxy->SetPose(source->Position(), sources.Heading.value_or(source->Rotation()));
    };
    copy(sources.Follow, follow);
    copy(sources.LookAt, lookAt);
}

void CameraTargetProxy::Serve(VirtualCamera& camera) const
{
    camera.Follow = follow;
    camera.LookAt = lookAt;
}

void CameraRig::Construct(GameCamera& camera)
{
    gameCamera = camera;
}

CameraRig::View CameraRig::ViewOf(GameplayCameraMode mode)
{
    switch (mode)
    {
    case GameplayCameraMode::PlayerVehicle:
        return {*playerVehicleCamera, playerTargetProxy, true};
    case GameplayCameraMode::OpponentEntity:
        return {*opponentEntityCamera, opponentTargetProxy, true};
    case GameplayCameraMode::Projectile:
        return {*projectileCamera, projectileTargetProxy, false};
    case GameplayCameraMode::PlayerDeath:
        return {*playerDeathCamera, playerTargetProxy, true};
    case GameplayCameraMode::ProjectileAftermath:
        return {*projectileAftermathCamera, projectileAftermathTargetProxy, false};
    }
    throw ArgumentOutOfRangeError("mode", std::to_string(static_cast<int>(mode)));
}

Task<> CameraRig::ChangeModeAsync(GameplayCameraMode mode, GameplayCameraTargets targets, Token token)
{
    const View view = ViewOf(mode);
    activeProxy = &view.Proxy;
    view.Proxy.Bind(std::move(targets));
    // Places the proxy before the camera is enabled, so that the view does not start from the pose
    // of an earlier target.
    view.Proxy.Synchronize(view.ShowsEntity ? frozenEntityTargets : CameraTargetProxy::FrozenPoses());
    view.Proxy.Serve(view.Camera);
    for (const Ref<VirtualCamera>& camera :
         {playerVehicleCamera, playerDeathCamera, opponentEntityCamera, projectileCamera, projectileAftermathCamera})
        camera->SetEnabled(camera.Get() == &view.Camera);
    if (cameraEffects) cameraEffects->OnModeChanged(mode, gameCamera->Brain());

    // The caller resumes normally only once the chosen camera is live and no blend is running.
    co_await WaitUntil([brain = Ref(gameCamera->Brain()),
                        camera = Ref(view.Camera)] { return brain->IsLive(*camera) && !brain->IsBlending(); },
                       token);
}

void CameraRig::LateUpdate()
{
    SynchronizeEntities();
    projectileTargetProxy.Synchronize({});
    projectileAftermathTargetProxy.Synchronize({});
}

void CameraRig::SynchronizeEntities()
{
    playerTargetProxy.Synchronize(frozenEntityTargets);
    opponentTargetProxy.Synchronize(frozenEntityTargets);
}

void CameraRig::FreezeEntityTargets(Ref<Transform> root, Ref<Transform> presentationAnchor)
{
    Freeze(root);
    Freeze(presentationAnchor);
    SynchronizeEntities();
}

void CameraRig::Freeze(const Ref<Transform>& target)
{
    // A target already frozen keeps its first pose, so freezing it again, or passing one object as
    // both root and anchor, adds nothing.
    if (target && std::ranges::find(frozenEntityTargets, target, &CameraTargetProxy::FrozenPose::Target) ==
                      frozenEntityTargets.end())
        frozenEntityTargets.push_back({target, target->Position(), target->Rotation()});
}

void CameraRig::ResumeEntityTargets(Ref<Transform> root, Ref<Transform> presentationAnchor)
{
    // Freezes are not counted: one resume releases a target however often it was frozen.
    std::erase_if(frozenEntityTargets, [&](const CameraTargetProxy::FrozenPose& pose) {
        return pose.Target == root || pose.Target == presentationAnchor;
    });
    SynchronizeEntities();
}

void CameraRig::FreezeTracking(Ref<Transform> target)
{
    if (!activeProxy || !activeProxy->Follows(target)) return;
    // Takes the live pose one last time, then drops both sources, so that later updates find
    // nothing to copy and the proxy holds still.
    activeProxy->Synchronize({});
    activeProxy->Release();
}

} // namespace KV
