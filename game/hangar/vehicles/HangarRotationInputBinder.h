#pragma once

#include "engine/ui/PointerEvent.h"
#include "engine/ui/UiComponent.h"
#include "engine/ui/binding/Slot.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Lets a finger turn a vehicle: it follows the finger, spins on after a flick, and eases back to its front when nobody
/// has touched it for a while.
class HangarRotationInputBinder : public UiComponent, public IDragHandler
{
public:
    CommandSlot<Quaternion> UpdatePreviewRotation;
    EventSlot<> ResetPreviewRotation;

    float SensitivityX = 100, RotationSpeed = 100; // together 60 times the degrees of a swipe over the whole screen
    float InertiaDamping = 5;                      // seconds in which a spin ends, and the way back
    float ResetCooldown = 5;                       // seconds until it turns back
    float ResetSpeedThreshold = 1;                 // degrees in a second: a faster spin counts as a touch

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void LateUpdate() override;

    void OnDragBegin(const PointerEvent&) override { isDragging = true; }

    void OnDrag(const PointerEvent& event) override;

    void OnDragEnd(const PointerEvent&) override { isDragging = false; }

    static void Mark(Marks<HangarRotationInputBinder>& marks);

private:
    void Reset();

    Slots slots;
    bool isDragging = false;
    float dragged = 0;                  // degrees in this frame
    float yaw = 0, speed = 0;           // degrees, and degrees in a second
    float slowing = 0, returnSpeed = 0; // of the two motions that ease out
    float cooldown = 0;

    BOOST_DESCRIBE_CLASS(HangarRotationInputBinder, (UiComponent),
                         (UpdatePreviewRotation, ResetPreviewRotation, SensitivityX, RotationSpeed, InertiaDamping,
                          ResetCooldown, ResetSpeedThreshold),
                         (), ())
};

} // namespace KV
