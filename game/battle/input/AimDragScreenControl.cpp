/*
 * Follows one finger from touch to release and turns its movement into aim steps. OnInput adopts a
 * new primary touch, and BeginPointer chooses a state by what lay under its starting point: free
 * screen aims at once, ordinary UI waits until the finger slides off, another on-screen control
 * blocks until release. The finger is let go in EndPointer after a lift or in CancelInput when
 * input breaks off. A slide off a button turns off its graphics as touch targets; they come back
 * in LateUpdate after a lift, but at once on a cancel.
 */
#include "game/battle/input/AimDragScreenControl.h"

#include "engine/host/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Graphic.h"

namespace KV
{

namespace
{

// Compared with squared lengths, so a step counts from a length of about 0.00001 on.
constexpr float LeastMovement = 1e-10f; // squared

} // namespace

Vec2 AimDragScreenControl::Slide()
{
    const Touch* touch = finger ? Input::Current().Screen().Find(*finger) : nullptr;
    // Measured from the start of the touch, not summed from steps: 270 up on a canvas 1080 high
    // gives 0.25.
    return touch ? (touch->Position - touch->StartPosition) / CanvasHeight() : Vec2();
}

void AimDragScreenControl::OnInput()
{
    if (!Application::Current().HasFocus()) return CancelInput();
    const Touchscreen& screen = Input::Current().Screen();
    if (!finger)
    {
        const Touch* touch = screen.Primary();
        if (touch && touch->IsNew()) BeginPointer(*touch);
        return;
    }
    const Touch* touch = screen.Find(*finger);
    if (!touch || touch->Phase == TouchPhase::Canceled) return CancelInput();
    // Two separate tests, because the first may switch the state to Aiming. UpdateAim then runs
    // with the same position, finds no movement and sends nothing more.
    if (inputState == InputState::PendingUI) UpdatePendingUI(touch->Position);
    if (inputState == InputState::Aiming) UpdateAim(touch->Position);
    // Comes last, so that the movement of a lifting finger is still sent before the release.
    if (!touch->IsHeld()) EndPointer();
}

void AimDragScreenControl::BeginPointer(const Touch& touch)
{
    finger = touch.Finger;
    previousScreenPosition = touch.Position;
    const bool isUnmoved = SquaredLength(touch.Position - touch.StartPosition) < LeastMovement;
    SceneObject* hit = nullptr;
    // Tests the starting point, so a fast finger belongs to what it came down on, even if it has
    // already left it.
    switch (GetUIHitType(touch.StartPosition, &hit))
    {
    case UIHitType::OnScreenControl:
        inputState = InputState::BlockedUntilRelease;
        break;
    case UIHitType::Free:
        // A finger that hasn't moved yet has its first jump still ahead, so that step is dropped.
        // One that has moved starts from where it is now.
        BeginAim(touch.Position, isUnmoved);
        break;
    case UIHitType::Ordinary:
        pendingPressTarget = hit;
        inputState = InputState::PendingUI;
        // Stays pending unless the finger has already slid onto free screen by the time it is
        // first seen.
        if (isUnmoved || GetUIHitType(touch.Position) != UIHitType::Free) break;
        SuppressPendingClick();
        BeginAim(touch.Position, false);
        break;
    }
}

AimDragScreenControl::UIHitType AimDragScreenControl::GetUIHitType(Vec2 screenPosition, SceneObject** hitObject)
{
    const std::vector<ElementHit> hits = Pointers::Current().HitTest(screenPosition);
    if (hits.empty()) return UIHitType::Free;
    SceneObject& object = hits.front().Element->Object();
    if (hitObject) *hitObject = &object;
    // Comes before the search for an OnScreenControl, since this object carries one itself and
    // must count as free.
    if (&object == &Object()) return UIHitType::Free;
    return object.GetInParents<OnScreenControl>(Inactive::Include) ? UIHitType::OnScreenControl : UIHitType::Ordinary;
}

void AimDragScreenControl::UpdatePendingUI(Vec2 screenPosition)
{
    // Stores the position even when the next line returns, so each call measures only its own
    // step.
    const Vec2 movement = screenPosition - std::exchange(previousScreenPosition, screenPosition);
    if (SquaredLength(movement) < LeastMovement || GetUIHitType(screenPosition) != UIHitType::Free) return;
    SuppressPendingClick();
    BeginAim(screenPosition, false);
}

void AimDragScreenControl::BeginAim(Vec2 screenPosition, bool dropsFirstDelta)
{
    inputState = InputState::Aiming;
    previousScreenPosition = screenPosition;
    ignoreNextAimDelta = dropsFirstDelta;
    Input::Current().Send(TouchControl, 1.f);
    Send(Vec2());
}

float AimDragScreenControl::CanvasHeight()
{
    Canvas* canvas = Object().GetInParents<Canvas>(Inactive::Include);
    // Without a canvas, lengths stay in screen units. Otherwise a reference height of 1080 at
    // scale 1.5 gives 1620.
    if (!canvas) return 1;
    return canvas->Root().ReferenceSize.y * canvas->ScaleFactor();
}

void AimDragScreenControl::UpdateAim(Vec2 screenPosition)
{
    const Vec2 delta = screenPosition - std::exchange(previousScreenPosition, screenPosition);
    // Returns before the flag below is used up, so a finger at rest doesn't spend the one step to
    // be ignored.
    if (SquaredLength(delta) < LeastMovement) return;
    if (!std::exchange(ignoreNextAimDelta, false)) Send(delta / CanvasHeight());
}

void AimDragScreenControl::EndPointer()
{
    // Must be read before the reset, which sets the state to Idle. A press that never became an
    // aim sends nothing.
    const bool wasAiming = inputState == InputState::Aiming;
    ResetPointerState();
    mustRestore = !suppressedGraphics.empty();
    if (!wasAiming) return;
    Send(Vec2());
    Input::Current().Send(TouchControl, 0.f);
}

void AimDragScreenControl::ResetPointerState()
{
    inputState = InputState::Idle;
    finger.reset();
    pendingPressTarget = {};
}

void AimDragScreenControl::CancelInput()
{
    ResetPointerState();
    Reset();
    Input::Current().Reset(TouchControl);
    RestoreSuppressedGraphics();
}

void AimDragScreenControl::SuppressPendingClick()
{
    SceneObject* handler = pendingPressTarget ? Pointers::ClickHandlerOf(*pendingPressTarget) : nullptr;
    if (!handler) return;
    std::vector<Graphic*> graphics;
    handler->GetAllInChildren<Graphic>(graphics, Inactive::Include);
    // Takes only graphics whose clicks reach this same handler, so a button nested inside it keeps
    // working. Those that were already off aren't remembered, and so aren't turned on later.
    for (Graphic* graphic : graphics)
        if (graphic->IsTouchTarget && Pointers::ClickHandlerOf(graphic->Object()) == handler)
        {
            graphic->IsTouchTarget = false;
            suppressedGraphics.push_back(*graphic);
        }
}

void AimDragScreenControl::RestoreSuppressedGraphics()
{
    // A graphic may have gone in the meantime, hence the test.
    for (const Ref<Graphic>& graphic : suppressedGraphics)
        if (graphic) graphic->IsTouchTarget = true;
    suppressedGraphics.clear();
    mustRestore = false;
}

void AimDragScreenControl::LateUpdate()
{
    if (mustRestore) RestoreSuppressedGraphics(); // the finger that lifted has been heard by all
}

void AimDragScreenControl::OnDisabled()
{
    CancelInput();
    OnScreenControl::OnDisabled();
}

} // namespace KV
