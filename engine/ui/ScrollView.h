#pragma once

#include "engine/async/Tween.h"
#include "engine/core/CountedLock.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/UiComponent.h"
#include "engine/ui/binding/Slot.h"
#include "engine/ui/binding/ViewModel.h"

namespace Engine
{

/// Lets a finger or the wheel move a content that is larger than its element. It goes on by itself when the finger
/// lifts, and springs back from beyond its ends.
class ScrollView : public UiComponent, public IDragHandler, public IDragGate, public IWheelHandler
{
public:
    Ref<RectTransform> Content;
    Ref<RectTransform> Viewport; // the part in which the content is seen; without one, the element itself
    bool Horizontal = false, Vertical = true;
    bool ByHand = true; // whether fingers and the wheel move it

    /// The item of this view model is brought into view, as soon as it is there; none means the beginning.
    VariableSlot<std::shared_ptr<ViewModel>> Focus;

    /// How far the content is scrolled from its beginning, to the right and down, in its own units.
    Vec2 Offset() const;

    /// Beyond the ends, it springs back.
    void SetOffset(Vec2 value);

    /// The largest offset at rest.
    Vec2 MaxOffset() const;

    RectTransform& View() const { return Viewport ? *Viewport : Element(); }

    /// Until the subscription ends, nobody moves it by hand, not even a finger that pulls it already. What lies in it
    /// gets the clicks of fingers that slip.
    Subscription Hold();

    /// Ends its own motion, whether from a finger or from ScrollTo.
    void StopMotion();

    /// Brings an offset, or the whole of an element if there is room for it, into view.
    void ScrollTo(Vec2 offset, double seconds = 0, Ease ease = Ease::OutCubic);
    void ScrollTo(const RectTransform& element, double seconds = 0);

    Event<> Moved;
    Event<> DragBegan;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void LateUpdate() override;
    bool Catches(const PointerEvent& event) override;

    bool AllowsDrag(const PointerEvent&) override { return MovesByHand(); }

    void OnDragBegin(const PointerEvent&) override {}

    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    void OnWheel(Vec2 lines) override;

private:
    bool MovesByHand() const { return ByHand && !hold.IsHeld().Value(); }

    Vec2 FindOffset(const RectTransform& element) const;
    Vec2 Beyond(Vec2 offset) const;
    void Glide(float seconds);
    void SeekFocus();

    Slots slots;
    Tween scrolling;
    Vec2 target;               // of the scrolling
    std::optional<int> finger; // that leads, among those that drag
    Vec2 pulled;               // where the finger has the content, without the resistance at the ends
    Vec2 velocity;             // in units a second
    Vec2 lastOffset;
    bool isPulled = false; // in this frame
    bool isFocusWanted = false;
    CountedLock hold;

    BOOST_DESCRIBE_CLASS(ScrollView, (UiComponent), (Content, Viewport, Horizontal, Vertical, ByHand, Focus), (), ())
};

} // namespace Engine
