/*
 * Moves an empty scene object along with the followed projectile and holds it where that stops.
 * The aftermath is answered once: true when the tracked node goes off and is worth showing, or
 * false when tracking is completed first.
 */
#include "game/combat/shots/ShotPresentation.h"

#include "engine/async/Waits.h"
#include "engine/scene/SceneObject.h"
#include "game/combat/wind/Horizon.h"

namespace KV
{

ShotPresentation::ShotPresentation(const Scene& scene, const BallisticTrajectory& aimed)
    : proxy(scene.Create("ShotTracking").GetTransform())
{
    const Vec3 up = UpAgainst(aimed.Gravity);
    // The rotation is set just here; later steps change the position alone.
    proxy->SetPose(aimed.Origin, LookRotation(LevelDirection(aimed.InitialVelocity, up), up));
    Engine::Poll(Phase::PreLateUpdate, *this);
}

void ShotPresentation::Follow(ShotNodeId node, const Ref<Transform>& projectile, bool showsItsAftermath)
{
    tracked = node;
    followed = projectile;
    showsAftermath = showsItsAftermath;
    Poll();
}

bool ShotPresentation::Poll()
{
    if (!proxy) return false;
    if (followed) proxy->SetPosition(followed->Position());
    return true;
}

void ShotPresentation::NotifyTerminalStarted(ShotNodeId node, Vec3 position)
{
    if (tracked != node) return;
    // Back to 0, which no node has, as their numbers begin at 1.
    tracked = {};
    FreezeAt(position);
    if (showsAftermath) aftermath.TrySetResult(true);
}

void ShotPresentation::FreezeTarget(const Transform& projectile, Vec3 position)
{
    // `tracked` stays, so the same projectile can still go off afterwards.
    if (followed.Get() == &projectile) FreezeAt(position);
}

void ShotPresentation::FreezeAt(Vec3 position)
{
    followed = {};
    if (proxy) proxy->SetPosition(position);
}

void ShotPresentation::CompleteTracking()
{
    followed = {};
    tracked = {};
    aftermath.TrySetResult(false);
}

void ShotPresentation::Dispose()
{
    // Comes first, so that nobody is left waiting for the aftermath.
    CompleteTracking();
    if (proxy) Destroy(proxy->Object());
}

} // namespace KV
