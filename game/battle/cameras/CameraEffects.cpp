/*
 * Switches a wind sound on and off by the speed of the camera, measured from its position between
 * updates. OnModeChanged starts the watch for the projectile view and ends it for other modes;
 * OnCameraMoved measures while monitoredBrain is set. Disabling ends both sound and watch, and
 * enabling again does not resume the watch: that takes another mode change.
 */
#include "game/battle/cameras/CameraEffects.h"

#include "engine/core/Clock.h"
#include "engine/render/camera/Camera.h"
#include "engine/scene/Transform.h"

namespace KV
{

void CameraEffects::Mark(Marks<CameraEffects>& marks)
{
    marks[&CameraEffects::windSoundActivationDelay].AtLeast(0);
    marks[&CameraEffects::windSoundWorldSpeedThreshold].AtLeast(0);
}

void CameraEffects::OnEnabled()
{
    moved = CameraBrain::Updated.Subscribe([this](CameraBrain& brain) { OnCameraMoved(brain); });
}

void CameraEffects::OnDisabled()
{
    moved.Reset();
    Stop();
}

void CameraEffects::OnModeChanged(GameplayCameraMode mode, CameraBrain& brain)
{
    Stop();
    if (mode != GameplayCameraMode::Projectile) return;
    monitoredBrain = brain;
    previousWorldPosition = brain.Output().GetTransform().Position();
}

void CameraEffects::Stop()
{
    monitoredBrain = {};
    projectileCameraElapsedTime = 0;
    SetWind(false);
}

void CameraEffects::OnCameraMoved(CameraBrain& brain)
{
    if (monitoredBrain.Get() != &brain) return;
    const Vec3 position = brain.Output().GetTransform().Position();
    // The new position is stored even when the delay returns early below, so the first speed
    // tested covers one update, not the whole delay.
    const Vec3 way = position - std::exchange(previousWorldPosition, position);
    const auto seconds = static_cast<float>(Clock::Current().Delta());
    if (!(seconds > 0)) return;
    projectileCameraElapsedTime += seconds;
    if (projectileCameraElapsedTime < windSoundActivationDelay) return;
    const float speed = Length(way) / seconds;
    // A speed exactly at the threshold leaves the wind as it is.
    if (speed != windSoundWorldSpeedThreshold) SetWind(speed > windSoundWorldSpeedThreshold);
}

void CameraEffects::SetWind(bool isOn)
{
    if (std::exchange(isWindOn, isOn) == isOn) return;
    if (isOn)
        wind = Sounds::Current().PlayUi(windSoundEvent.get(),
                                        {.FadeIn = windFadeInDuration, .FadeOut = windFadeOutDuration});
    else
        wind.Stop();
}

} // namespace KV
