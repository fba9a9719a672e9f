#pragma once

#include "engine/async/CompletionSource.h"
#include "engine/async/FrameLoop.h"
#include "engine/scene/Transform.h"
#include "game/combat/shots/BallisticTrajectory.h"
#include "game/combat/shots/ShotOperation.h"

namespace KV
{

/// What the camera follows during a shot: an empty object that keeps to the last projectile of the last volley and
/// stays where that ends. It always looks along the aimed arc, seen from above.
class ShotPresentation : public Living, private Polled
{
public:
    ShotPresentation(const Scene& scene, const BallisticTrajectory& aimed);

    const Ref<Transform>& Target() const { return proxy; }

    /// True when the projectile goes off and its place is worth a look; false when there is nothing more to see.
    Task<bool> AftermathStarted() const { return aftermath.GetTask(); }

    /// From now on it keeps to this projectile.
    void Follow(ShotNodeId node, const Ref<Transform>& projectile, bool showsAftermath);

    /// A projectile of the shot goes off.
    void NotifyTerminalStarted(ShotNodeId node, Vec3 position);

    /// A projectile of the shot has stopped. Others than the one that is followed don't count.
    void FreezeTarget(const Transform& projectile, Vec3 position);

    /// There is nothing more to see. The object stays until `Dispose`.
    void CompleteTracking();

    void Dispose();

private:
    bool Poll() override;
    void FreezeAt(Vec3 position);

    Ref<Transform> proxy, followed;
    ShotNodeId tracked; // until it goes off
    bool showsAftermath = false;
    CompletionSource<bool> aftermath;
};

} // namespace KV
