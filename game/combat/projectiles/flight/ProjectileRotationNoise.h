#pragma once

#include "engine/scene/Transform.h"
#include "game/combat/projectiles/flight/ProjectileNoise.h"

namespace KV
{

/// Lets a projectile's look wobble, from Play to Stop: its events call them.
class ProjectileRotationNoise : public Component
{
public:
    std::shared_ptr<NoiseProfile> Profile;
    Ref<Transform> VisualRoot; // what wobbles

    void Play();
    void Stop();

    void OnCreated() override;

    void OnDisabled() override { Stop(); }

    void LateUpdate() override;

    static void Mark(Marks<ProjectileRotationNoise>& marks);

private:
    Quaternion authoredRotation;
    Vec3 timeOffsets;
    float elapsedTime = 0;
    bool isPlaying = false;

    BOOST_DESCRIBE_CLASS(ProjectileRotationNoise, (Component), (Profile, VisualRoot, Play, Stop), (), ())
};

} // namespace KV
