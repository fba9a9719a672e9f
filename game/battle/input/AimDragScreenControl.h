#pragma once

#include "engine/input/OnScreenControl.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointers.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Lets the first finger aim wherever the screen is free. It feeds two controls: `Control` with each step of the drag,
/// in heights of the canvas, and `TouchControl` with 1 while the finger is down.
///
/// A finger that began on a button aims as soon as it slides off, and then doesn't click. One that began on a drive
/// button, or was down before this was there or the player looked at the program, does nothing until it lifts.
class AimDragScreenControl : public OnScreenControl
{
public:
    std::string TouchControl;

    /// How far the finger is from where it came down, in heights of the canvas. None when there is no finger.
    Vec2 Slide();

    void OnInput() override;
    void LateUpdate() override;
    void OnDisabled() override;

private:
    enum class InputState
    {
        Idle,
        PendingUI,
        BlockedUntilRelease,
        Aiming
    };

    enum class UIHitType
    {
        Free,
        Ordinary,
        OnScreenControl
    };

    UIHitType GetUIHitType(Vec2 screenPosition, SceneObject** hitObject = nullptr);
    void BeginPointer(const Touch& touch);
    void UpdatePendingUI(Vec2 screenPosition);
    void BeginAim(Vec2 screenPosition, bool dropsFirstDelta);
    void UpdateAim(Vec2 screenPosition);
    void EndPointer();
    void CancelInput();
    void ResetPointerState();
    void SuppressPendingClick();
    void RestoreSuppressedGraphics();
    float CanvasHeight();

    InputState inputState = InputState::Idle;
    std::optional<int> finger;
    Vec2 previousScreenPosition;
    bool ignoreNextAimDelta = false; // the jump with which a finger begins to slide
    Ref<SceneObject> pendingPressTarget;
    std::vector<Ref<Graphic>> suppressedGraphics; // don't take touches for now
    bool mustRestore = false;

    BOOST_DESCRIBE_CLASS(AimDragScreenControl, (OnScreenControl), (TouchControl), (), ())
};

} // namespace KV
