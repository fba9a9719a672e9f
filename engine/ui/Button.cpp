/*
 * Runs a command on a click, shrinks the element while it is held and, on a deliberate button,
 * holds back touches that come too early. Such a button measures its rest from `freed`, which
 * Update and OnSizeChanged move forward and IsRested compares with the touches. A click ends in
 * Press, which checks once more and then calls OnClick, the command and Clicked in this order.
 * Switch adds a knob that slides after its flag.
 */
#include "engine/ui/Button.h"

#include "engine/core/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/UIView.h"

namespace Engine
{

namespace
{

constexpr double PressSeconds = 0.08;
constexpr float KnobSpeed = 8; // ways a second

// Of a deliberate button.
constexpr double RestSeconds = 0.65; // time to look, as in Pointers::Pause
constexpr double HarmlessSeconds = 1;

std::int64_t Now()
{
    return Clock::Current().Ticks(Time::Unscaled);
}

bool IsOlder(std::int64_t moment, double seconds)
{
    return Now() - moment >= Clock::ToTicks(seconds);
}

bool AreGroupsInteractable(const SceneObject& element)
{
    for (const SceneObject* object = &element; object; object = object->Parent())
        if (const CanvasGroup* group = object->Get<CanvasGroup>(); group && group->IsActive() && !group->Interactable)
            return false;
    return true;
}

} // namespace

/// Its own flag, the command if there is one, and the groups around it.
bool Button::IsUsable() const
{
    return Interactable && (!Click.IsBound() || Click.CanExecute()) && AreGroupsInteractable(Object());
}

bool Button::IsInteractable() const
{
    return IsUsable() && IsRested();
}

// ---- Rest

/// Touches that follow each other mean what was ready before them. Those that began on its window, have clicked nothing
/// and go on can only mean this.
bool Button::IsRested() const
{
    if (!Deliberate || ((Harmless || invitation.IsHeld().Value()) && IsOlder(freed, HarmlessSeconds))) return true;
    const std::optional<TouchRow> row = Pointers::Current().RowAt(&Element());
    const std::int64_t now = Now(), rest = Clock::ToTicks(RestSeconds);
    // A row of touches is judged by its beginning. With freed at 10 s, a row begun at 10.7 s
    // passes; one begun at 10.3 s needs isMeant and then waits until 10.95 s.
    if (freed + rest <= (row ? row->Beginning : now)) return true;
    const bool isMeant =
        row && !row->LastClick && row->Beginning >= appeared && row->View.Get() == Object().GetInParents<UIView>();
    return isMeant && std::max(freed, row->Beginning) + rest <= now;
}

/// It may have grown under the finger, into the place of a neighbour who has gone.
void Button::OnSizeChanged()
{
    freed = Now();
}

void Button::Update()
{
    if (!Deliberate) return;
    const auto* view = Object().GetInParents<UIView>();
    // This asks IsUsable and not IsInteractable: the latter includes the rest, so freed would move
    // on with each frame and the rest would never end.
    if (!IsUsable() || (view && !view->TakesTouches())) freed = Now();
    isRefusing = isRefusing && !IsRested();
}

// ---- Clicks

void Button::Press()
{
    if (!IsActive() || !IsInteractable()) return;
    const Pin memory(*this, "Button::Press");
    OnClick();
    Click.Execute();
    Clicked.Raise();
}

void Button::OnCreated()
{
    slots.On(Click);
}

void Button::OnEnabled()
{
    UiComponent::OnEnabled();
    appeared = freed = Now();
    isRefusing = isHeldInVain = false;
    slots.Connect(*this);
}

void Button::OnDisabled()
{
    UiComponent::OnDisabled();
    slots.Disconnect();
    scaling.Cancel();
    // The tween is cancelled halfway, so the scale is put back at once. Emptying restScale lets
    // the next press measure afresh.
    if (restScale) Element().SetLocalScale(*std::exchange(restScale, {}));
}

void Button::OnParentChanged()
{
    slots.Connect(*this);
}

void Button::Visit(CanvasWalk& walk)
{
    // The walk already carries the state of the groups, which saves the climb through the parents.
    // A missing rest alone doesn't fade the button; that takes a touch made in vain.
    const bool isUsable = Interactable && (!Click.IsBound() || Click.CanExecute()) && walk.Now.IsInteractable;
    if (!isUsable || isHeldInVain || isRefusing) walk.Now.Alpha *= DisabledAlpha;
}

void Button::OnPointerDown(const PointerEvent&)
{
    if (IsInteractable()) return ScaleTo(PressedScale);
    isHeldInVain = Deliberate;
}

void Button::OnPointerUp(const PointerEvent&)
{
    if (restScale) ScaleTo(1);
    isHeldInVain = false;
}

bool Button::Refuses(const PointerEvent&)
{
    const bool isRefused = Deliberate && !IsInteractable();
    // An earlier refusal is kept here; Update ends it once the button has rested.
    isRefusing |= isRefused;
    return isRefused;
}

void Button::OnPointerClick(const PointerEvent&)
{
    Press();
}

void Button::ScaleTo(float scale)
{
    scaling.Cancel();
    // Kept from the first press until the spring back is over. A press at 0.97 on the way back
    // then still aims at 0.95 of the true scale, where measuring again would shrink the button a
    // little more each time.
    if (!restScale) restScale = Element().LocalScale();
    const Vec3 rest = *restScale;
    scaling = Animate(Element().LocalScale(), rest * scale, PressSeconds,
                      [button = Ref(*this), rest, isBack = scale == 1](Vec3 value) {
                          // The button may be gone before the tween is.
                          if (!button) return;
                          button->Element().SetLocalScale(value);
                          if (isBack && value == rest) button->restScale.reset();
                      });
}

// ---- Switch

void Switch::OnEnabled()
{
    Button::OnEnabled();
    Show(IsOn ? 1.f : 0.f);
}

void Switch::LateUpdate()
{
    const float wanted = IsOn ? 1.f : 0.f;
    if (shown == wanted) return;
    const float step = KnobSpeed * static_cast<float>(Clock::Current().UnscaledDelta());
    // The last step lands exactly on the wanted value, which the comparison above relies on to
    // stop. At 8 ways a second the whole way takes 0.125 s.
    Show(std::abs(wanted - shown) <= step ? wanted : shown + (wanted > shown ? step : -step));
}

void Switch::Show(float place)
{
    shown = place;
    // These follow the flag at once, while the knob is still on its way.
    if (On) On->SetActive(IsOn);
    if (Off) Off->SetActive(!IsOn);
    if (!Knob) return;
    Knob->SetAnchors({place, Knob->AnchorMin().y}, {place, Knob->AnchorMax().y});
    // The pivot moves with the anchors, so the knob is held by its left edge at 0 and by its right
    // edge at 1.
    Knob->SetPivot({place, Knob->Pivot().y});
}

} // namespace Engine
