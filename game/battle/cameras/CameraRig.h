#pragma once

#include "engine/core/Math.h"
#include "engine/render/camera/VirtualCamera.h"
#include "engine/scene/Transform.h"
#include "game/battle/cameras/CameraEffects.h"
#include "game/battle/cameras/IGameplayCameraController.h"

namespace KV
{

class GameCamera;

/// Two objects that copy a view's targets, or hold the last pose of what is gone. The virtual cameras know only them.
class CameraTargetProxy
{
public:
    /// A pose that a target keeps for the camera, whatever becomes of the target.
    struct FrozenPose
    {
        Ref<Transform> Target;
        Vec3 Position;
        Quaternion Rotation;
    };

    using FrozenPoses = std::vector<FrozenPose>;

    void Bind(GameplayCameraTargets targets) { sources = std::move(targets); }

    void Release() { sources = {}; }

    bool Follows(const Ref<Transform>& target) const { return sources.Follow == target || sources.LookAt == target; }

    void Synchronize(const FrozenPoses& frozen);

    /// Points the camera at the copies.
    void Serve(VirtualCamera& camera) const;

private:
    Ref<Transform> follow, lookAt;
    GameplayCameraTargets sources;

    BOOST_DESCRIBE_CLASS(CameraTargetProxy, (), (), (), (follow, lookAt))
};

/// The battle's five views, one virtual camera each.
class CameraRig : public Component, public IGameplayCameraController
{
public:
    void Construct(GameCamera& camera);

    Task<> ChangeModeAsync(GameplayCameraMode mode, GameplayCameraTargets targets, Token token) override;
    void FreezeEntityTargets(Ref<Transform> root, Ref<Transform> presentationAnchor) override;
    void ResumeEntityTargets(Ref<Transform> root, Ref<Transform> presentationAnchor) override;
    void FreezeTracking(Ref<Transform> target) override;

    void LateUpdate() override;

private:
    struct View
    {
        VirtualCamera& Camera;
        CameraTargetProxy& Proxy;
        bool ShowsEntity; // which may have a frozen pose
    };

    View ViewOf(GameplayCameraMode mode);
    void Freeze(const Ref<Transform>& target);
    void SynchronizeEntities();

    Ref<VirtualCamera> playerVehicleCamera, playerDeathCamera, opponentEntityCamera, projectileCamera,
        projectileAftermathCamera;
    Ref<CameraEffects> cameraEffects;
    CameraTargetProxy playerTargetProxy, opponentTargetProxy, projectileTargetProxy, projectileAftermathTargetProxy;

    Ref<GameCamera> gameCamera;
    CameraTargetProxy* activeProxy = nullptr;
    CameraTargetProxy::FrozenPoses frozenEntityTargets;

    BOOST_DESCRIBE_CLASS(CameraRig, (Component), (), (),
                         (playerVehicleCamera, playerDeathCamera, opponentEntityCamera, projectileCamera,
                          projectileAftermathCamera, cameraEffects, playerTargetProxy, opponentTargetProxy,
                          projectileTargetProxy, projectileAftermathTargetProxy))
};

} // namespace KV
