#pragma once

#include "engine/audio/Sounds.h"
#include "engine/data/TypeOf.h"
#include "engine/render/camera/CameraBrain.h"
#include "game/battle/cameras/IGameplayCameraController.h"

namespace KV
{

/// Lets the wind be heard while the camera races after a shell.
class CameraEffects : public Component
{
public:
    void OnModeChanged(GameplayCameraMode mode, CameraBrain& brain);

    void OnEnabled() override;
    void OnDisabled() override;

    static void Mark(Marks<CameraEffects>& marks);

private:
    void Stop();
    void OnCameraMoved(CameraBrain& brain);
    void SetWind(bool isOn);

    float windSoundActivationDelay = 3;      // seconds after the change to the shell's view
    float windSoundWorldSpeedThreshold = 10; // metres a second
    std::shared_ptr<SoundEvent> windSoundEvent;
    float windFadeInDuration = 0.5f, windFadeOutDuration = 0.5f;

    Ref<CameraBrain> monitoredBrain;
    Vec3 previousWorldPosition;
    float projectileCameraElapsedTime = 0;
    PlayingSound wind;
    bool isWindOn = false;
    Subscription moved;

    BOOST_DESCRIBE_CLASS(CameraEffects, (Component), (), (),
                         (windSoundActivationDelay, windSoundWorldSpeedThreshold, windSoundEvent, windFadeInDuration,
                          windFadeOutDuration))
};

} // namespace KV
