/*
 * Turns sideways swipes into a yaw angle and sends it out through the UpdatePreviewRotation slot.
 * The drag events only set isDragging and add up dragged; LateUpdate uses up that sum and picks
 * between following the finger, spinning on and easing back to 0.
 */
#include "game/hangar/vehicles/HangarRotationInputBinder.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

namespace KV
{

void HangarRotationInputBinder::Mark(Marks<HangarRotationInputBinder>& marks)
{
    marks[&HangarRotationInputBinder::InertiaDamping].AtLeast(0);
}

void HangarRotationInputBinder::OnCreated()
{
    slots.On(UpdatePreviewRotation);
    slots.On(ResetPreviewRotation, [this] { Reset(); });
}

void HangarRotationInputBinder::OnEnabled()
{
    UiComponent::OnEnabled();
    slots.Connect(*this);
    Reset();
}

void HangarRotationInputBinder::OnDisabled()
{
    isDragging = false;
    slots.Disconnect();
    UiComponent::OnDisabled();
}

void HangarRotationInputBinder::Reset()
{
    isDragging = false;
    dragged = yaw = speed = slowing = returnSpeed = cooldown = 0;
    UpdatePreviewRotation.Execute(Quaternion());
}

/// The same way on the screen turns it by the same angle, however long the frames are.
void HangarRotationInputBinder::OnDrag(const PointerEvent& event)
{
    const float width = Object().GetInParents<Canvas>()->Root().PixelRect().Size().x;
    // With the defaults, a swipe over a quarter of the width adds 0.25 * 100 * 100 / 60, about 42
    // degrees, against the sign of Delta.x.
    dragged -= event.Delta.x / width * SensitivityX * RotationSpeed / 60;
}

/// A finger that is held still stops it.
void HangarRotationInputBinder::LateUpdate()
{
    const auto seconds = static_cast<float>(Clock::Current().UnscaledDelta());
    // The speed is a step divided by seconds, so a frame without length is left out; what was
    // dragged waits for the next one.
    if (seconds <= 0) return;
    const bool isTouched = isDragging || dragged != 0; // it may have left in this very frame
    const float before = yaw;
    const float step = isTouched ? std::exchange(dragged, 0.f) : speed * seconds;
    speed = isTouched ? step / seconds : SmoothDamp(speed, 0, slowing, InertiaDamping, seconds);
    // A fast spin refills the wait, so the way back starts ResetCooldown seconds after the spin
    // has slowed down, not after the release.
    if (isTouched || std::abs(speed) > ResetSpeedThreshold) cooldown = ResetCooldown;
    cooldown -= seconds;
    yaw = cooldown < 0 ? SmoothDampAngle(yaw, 0, returnSpeed, InertiaDamping, seconds) : yaw + step;
    if (yaw != before) UpdatePreviewRotation.Execute(FromEuler({0, yaw, 0}));
}

} // namespace KV
