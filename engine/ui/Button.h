#pragma once

#include "engine/async/Tween.h"
#include "engine/core/CountedLock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/UiComponent.h"
#include "engine/ui/binding/Slot.h"

namespace Engine
{

/// Turns a click on its element, or on anything below, into a command: `"Close/Button": "{Close}"`. It gives way while
/// a finger holds it, and fades while it can't be used. Switched off as a component it does nothing and looks as
/// before.
class Button : public UiComponent, public IPointerDownHandler, public IPointerUpHandler, public IPointerClickHandler
{
public:
    CommandSlot<> Click;
    Event<> Clicked; // after the command

    bool Interactable = true;

    /// For a click that can't be undone: it costs something, or begins a battle or an advert. Whoever taps on without
    /// looking doesn't get what has just come under his finger. A look takes 0.65 s:
    ///
    /// | somebody touches it | and gets it |
    /// | --- | --- |
    /// | with 0.65 s or more between his touches | once it has been usable for 0.65 s |
    /// | faster, and was tapping there before it came | not until he pauses; it is faded meanwhile |
    /// | faster, but began when it was there | with his first tap after 0.65 s |
    /// | and holds | when he lifts, if it had been usable for 0.65 s when he touched it |
    ///
    /// Whoever taps on after that gets it again with each tap. Where that would mean something else, make it unusable
    /// for a frame: then it counts as new, as it does after a change of its size.
    bool Deliberate = false;

    /// Nobody regrets what a deliberate one does: whoever taps on gets it, too, once it has been usable for a second.
    bool Harmless = false;
    float PressedScale = 0.95f;
    float DisabledAlpha = 0.5f;

    /// Whether a click would do something now.
    bool IsInteractable() const;

    /// Until the subscription ends, the player is asked for this very touch: nobody regrets it.
    Subscription Invite() { return invitation.Acquire(); }

    /// What a click does.
    void Press();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnParentChanged() override;
    void OnSizeChanged() override;
    void Update() override;
    void Visit(CanvasWalk& walk) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    bool Refuses(const PointerEvent& event) override;
    void OnPointerClick(const PointerEvent& event) override;

    static void Mark(Marks<Button>& marks) { marks[&Button::Click].Main(); }

protected:
    /// What else a click does, before the command.
    virtual void OnClick() {}

    Slots slots;

private:
    bool IsUsable() const;
    bool IsRested() const;
    void ScaleTo(float scale);

    // Of a deliberate one, in ticks of the screen's time.
    std::int64_t appeared = 0; // when it was enabled
    std::int64_t freed = 0;    // since when it could be pressed, in this size, but for its rest
    CountedLock invitation;
    bool isRefusing = false;       // since a touch that came too early
    bool isHeldInVain = false;     // by the finger that did
    std::optional<Vec3> restScale; // while it is pressed, or springs back
    Tween scaling;

    BOOST_DESCRIBE_CLASS(Button, (UiComponent),
                         (Click, Interactable, Deliberate, Harmless, PressedScale, DisabledAlpha, Press), (), ())
};

/// A button that stands for a flag, which the view model keeps:
///
///     "Switch": { "IsOn": "{IsMusicEnabled}", "Click": "{SwitchMusic}" }
class Switch : public Button
{
public:
    bool IsOn = false;
    Ref<SceneObject> On, Off; // shown in the one state and in the other
    Ref<RectTransform> Knob;  // moves to the left or to the right end of its parent

    void OnEnabled() override;
    void LateUpdate() override;

private:
    void Show(float place);

    float shown = 0; // 0 off, 1 on, between them on its way

    BOOST_DESCRIBE_CLASS(Switch, (Button), (IsOn, On, Off, Knob), (), ())
};

} // namespace Engine
