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
constexpr double HarmlessSeconds = 1;
constexpr double LongRowSeconds = 0.65; // two quick taps are shorter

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

bool Button::IsRested() const
{
    if (!Deliberate || IsMeant()) return true;
    // Whoever goes on tapping has touched it before the pause is over, or has clicked what was here before.
    const std::optional<std::int64_t> click = Pointers::Current().LastClickAt(&Object());
    return IsOlder(freed, TouchRow::Pause) && !IsRefusing() && (!click || freed < *click);
}

/// A touch came too early, and others have followed it without a pause.
bool Button::IsRefusing() const
{
    if (!refused) return false;
    const std::optional<TouchRow> row = Pointers::Current().RowAt(&Object());
    return row && row->Beginning == *refused;
}

/// Whether a finger that goes on tapping wants this.
bool Button::IsMeant() const
{
    if ((Harmless || invitations > 0) && IsOlder(freed, HarmlessSeconds)) return true;
    const std::optional<TouchRow> row = Pointers::Current().RowAt(&Object());
    return row && row->Target == Ref(Object()) && row->Beginning >= appeared &&
           IsOlder(row->Beginning, LongRowSeconds) && IsOlder(freed, TouchRow::Pause);
}

void Button::Update()
{
    if (!Deliberate) return;
    const auto* view = Object().GetInParents<UIView>();
    if (!IsUsable() || (view && !view->TakesTouches())) freed = Now();
}

Subscription Button::Invite()
{
    invitations++;
    return Subscription([button = Ref(*this)] {
        if (button) button->invitations--;
    });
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
    isHeldInVain = false;
    slots.Connect(*this);
}

void Button::OnDisabled()
{
    UiComponent::OnDisabled();
    slots.Disconnect();
    scaling.Cancel();
    if (restScale) Element().SetLocalScale(*std::exchange(restScale, {}));
}

void Button::OnParentChanged()
{
    slots.Connect(*this);
}

void Button::Visit(CanvasWalk& walk)
{
    const bool isUsable = Interactable && (!Click.IsBound() || Click.CanExecute()) && walk.Now.IsInteractable;
    if (!isUsable || isHeldInVain || (IsRefusing() && !IsRested())) walk.Now.Alpha *= DisabledAlpha;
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
    if (!Deliberate || IsInteractable()) return false;
    refused = Pointers::Current().RowAt(&Object())->Beginning;
    return true;
}

void Button::OnPointerClick(const PointerEvent&)
{
    Press();
}

void Button::ScaleTo(float scale)
{
    scaling.Cancel();
    if (!restScale) restScale = Element().LocalScale();
    const Vec3 rest = *restScale;
    scaling = Animate(Element().LocalScale(), rest * scale, PressSeconds,
                      [button = Ref(*this), rest, isBack = scale == 1](Vec3 value) {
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
    Show(std::abs(wanted - shown) <= step ? wanted : shown + (wanted > shown ? step : -step));
}

void Switch::Show(float place)
{
    shown = place;
    if (On) On->SetActive(IsOn);
    if (Off) Off->SetActive(!IsOn);
    if (!Knob) return;
    Knob->SetAnchors({place, Knob->AnchorMin().y}, {place, Knob->AnchorMax().y});
    Knob->SetPivot({place, Knob->Pivot().y});
}

} // namespace Engine
