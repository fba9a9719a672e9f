/*
 * Turns the visual root by noise in every late update between Play and Stop. The rotation it had
 * at creation is the base for the wobble and what Stop returns to.
 */
#include "game/combat/projectiles/flight/ProjectileRotationNoise.h"

#include "engine/core/Clock.h"
#include "engine/data/Marks.h"

namespace KV
{

void ProjectileRotationNoise::OnCreated()
{
    authoredRotation = VisualRoot->LocalRotation();
}

void ProjectileRotationNoise::Play()
{
    // A second Play while it runs changes nothing, so the noise neither jumps nor fades in again.
    if (std::exchange(isPlaying, true)) return;
    elapsedTime = 0;
    timeOffsets = ProjectileNoise::CreateTimeOffsets();
}

void ProjectileRotationNoise::Stop()
{
    isPlaying = false;
    if (VisualRoot) VisualRoot->SetLocalRotation(authoredRotation);
}

void ProjectileRotationNoise::LateUpdate()
{
    if (!isPlaying || !Profile) return;
    elapsedTime += static_cast<float>(Clock::Current().Delta());
    const Vec3 degrees = ProjectileNoise::Sample(Profile->OrientationNoise, elapsedTime, timeOffsets);
    // Built on the authored rotation and not on the current one, or the wobble would add up from
    // frame to frame.
    VisualRoot->SetLocalRotation(authoredRotation * FromEuler(degrees));
}

void ProjectileRotationNoise::Mark(Marks<ProjectileRotationNoise>& marks)
{
    marks[&ProjectileRotationNoise::VisualRoot].Required();
}

} // namespace KV
