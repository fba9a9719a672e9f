#pragma once

#include "engine/async/FrameLoop.h"
#include "engine/audio/SoundEvent.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TweenAnimation.h"
#include "engine/ui/binding/Binder.h"
#include "game/common/UsingEngine.h"

#include <optional>
#include <vector>

namespace KV
{

/// Where something was touched, and the region in which something may be put beside it; pixels from the bottom left.
struct ScreenAnchor
{
    Rect Target, Area;

    bool operator==(const ScreenAnchor&) const = default;
};
BOOST_DESCRIBE_STRUCT(ScreenAnchor, (), (Target, Area))

/// Tells a command where the button beside it lies on the screen:
///
///     "Button": {}, "ButtonAnchorBinder": { "OnClick": "{ShowActions}" }
class ButtonAnchorBinder : public Binder
{
public:
    CommandSlot<ScreenAnchor> onClick;
    VariableSlot<bool> interactable; // in place of what the command says

    void OnCreated() override;

    static void Mark(Marks<ButtonAnchorBinder>& marks) { marks.Needs<Button>(); }

protected:
    void DeclareBindings() override;

private:
    ScreenAnchor FindAnchor() const;

    Subscription clicked;

    BOOST_DESCRIBE_CLASS(ButtonAnchorBinder, (Binder), (onClick, interactable), (), ())
};

/// Puts its element above or below such a place, on the side that faces the middle of the region if there is room, with
/// a pointer that aims at it. It follows when things scroll.
class ScreenAnchorPlacementBinder : public Binder
{
public:
    VariableSlot<ScreenAnchor> anchor;
    Ref<RectTransform> topPointer, bottomPointer; // children; the one towards the place is shown
    float targetInset = 30;                       // how far pointers reach into the place
    float edgeMargin = 30;                        // to the edges of the parent
    float pointerSideMargin = 50;                 // from a pointer's middle to the sides of the element
    bool prefersAbove = false;                    // wherever there is room, so that no hand covers it

    void LateUpdate() override;

protected:
    void DeclareBindings() override;

private:
    void Place(const Rect& target, const Rect& area);

    BOOST_DESCRIBE_CLASS(ScreenAnchorPlacementBinder, (Binder),
                         (anchor, topPointer, bottomPointer, targetInset, edgeMargin, pointerSideMargin, prefersAbove),
                         (), ())
};

/// Executes a command when a finger goes down outside its element, to close what lies open.
class OutsidePointerPressBinder : public Binder
{
public:
    CommandSlot<> outsidePointerPress;
    std::vector<Ref<RectTransform>> additionalInsideRects;

    void Update() override;

protected:
    void DeclareBindings() override { On(outsidePointerPress); }

private:
    BOOST_DESCRIBE_CLASS(OutsidePointerPressBinder, (Binder), (outsidePointerPress, additionalInsideRects), (), ())
};

/// Shows a hint for a moment, or until a finger goes down beside it, or what it points at is scrolled away.
class TransientHintBinder : public Binder
{
public:
    EventSlot<> show;
    Ref<RectTransform> hint;
    Ref<ScrollView> scroll; // in which it points at something
    float duration = 1.5f;  // seconds
    std::shared_ptr<SoundEvent> sound;
    Ref<TweenAnimation> showTween;

    void Update() override;
    void OnDisabled() override;

protected:
    void DeclareBindings() override;

private:
    void Show();
    void Hide();

    std::optional<Moment> end; // while it is seen
    std::int64_t frame = -1;   // in which it came: the touch that asked for it doesn't end it
    Vec2 offset;               // of the scroll view at that time

    BOOST_DESCRIBE_CLASS(TransientHintBinder, (Binder), (show, hint, scroll, duration, sound, showTween), (), ())
};

/// Slides its element under the child of that index in another one, as the mark of a row of tabs does. It begins in its
/// place, and stays where it is while there is no such child.
class ChildAlignmentBinder : public Binder
{
public:
    VariableSlot<int> childIndex;
    Ref<RectTransform> container;
    float edgeMargin = 0; // to the sides of the element's parent
    float moveSpeed = 0;  // the larger, the sooner it is there; 0: it jumps

    void OnEnabled() override;
    void LateUpdate() override;

protected:
    void DeclareBindings() override;

private:
    int index = -1;
    bool isAligned = false, isMoving = false;

    BOOST_DESCRIBE_CLASS(ChildAlignmentBinder, (Binder), (childIndex, container, edgeMargin, moveSpeed), (), ())
};

} // namespace KV
