/*
 * Places elements by others on the screen and reacts to touches beside them. A click packs the
 * button's rectangle and the area around it into a ScreenAnchor for a command; a body bound to
 * such an anchor stands above or below that target, inside its parent. Another binder reports
 * presses outside its element, and a hint uses the same test to close itself. The last one keeps
 * its object level with a chosen child. Those that follow something do so in LateUpdate.
 */
#include "game/hud/widgets/Placement.h"

#include "engine/audio/Sounds.h"
#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/layout/Layout.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace KV
{

namespace
{

// The glide covers a share of the way each frame and would only creep up to its target; this ends
// it.
constexpr float SnapDistance = 0.5f;
constexpr float HintReach = 30; // what has moved less is still what a hint points at: the last of a glide, say

/// Whether a finger went down in this frame, and not on any of these.
bool IsPressedOutside(std::span<const Ref<RectTransform>> elements)
{
    const auto isOutside = [&](const Touch& touch) {
        return touch.IsNew() && std::ranges::none_of(elements, [&](const Ref<RectTransform>& element) {
                   // Elements that are unset or inactive cover nothing, so a touch over them still
                   // counts as outside.
                   return element && element->Object().IsActive() && element->ContainsScreenPoint(touch.Position);
               });
    };
    return std::ranges::any_of(Input::Current().Screen().Touches(), isOutside);
}

/// A place of the screen in an element's space; nothing where it can't be seen there.
std::optional<Rect> FromScreen(const RectTransform& element, const Rect& place)
{
    const std::optional<Vec2> min = element.FromScreen(place.Min), max = element.FromScreen(place.Max);
    if (!min || !max) return std::nullopt;
    return Rect{*min, *max};
}

} // namespace

void ButtonAnchorBinder::OnCreated()
{
    Binder::OnCreated();
    clicked = Get<Button>()->Clicked.Subscribe([this] {
        // The subscription is made once, at creation, so clicks are checked against the active
        // state here. The anchor is measured at the click, after any scrolling.
        if (IsActive()) onClick.Execute(FindAnchor());
    });
}

void ButtonAnchorBinder::DeclareBindings()
{
    On(onClick, [this](bool canExecute) {
        // A bound interactable overrules whether the command can run, whichever of the two changes
        // last.
        Get<Button>()->Interactable = interactable.HasValue() ? interactable.Value() : canExecute;
    });
    On(interactable, [this](bool value) { Get<Button>()->Interactable = value; });
}

ScreenAnchor ButtonAnchorBinder::FindAnchor() const
{
    const RectTransform& element = Get<Button>()->Element();
    // The area is the scroll view's visible part, or else the whole canvas; with neither, the
    // button stands for its own area.
    if (const ScrollView* scroll = Object().GetInParents<ScrollView>())
        return {element.ScreenRect(), scroll->View().ScreenRect()};
    Canvas* canvas = Object().GetInParents<Canvas>();
    return {element.ScreenRect(), canvas ? canvas->Root().Element().ScreenRect() : element.ScreenRect()};
}

void ScreenAnchorPlacementBinder::DeclareBindings()
{
    On(anchor, [this](const ScreenAnchor&) {
        // The body's size decides the side it goes to, so its layout has to be up to date before
        // it is placed.
        Layout::RebuildNow(*GetTransform().As<RectTransform>());
        LateUpdate();
    });
}

void ScreenAnchorPlacementBinder::LateUpdate()
{
    const RectTransform* parent = GetTransform().As<RectTransform>()->ParentRect();
    if (!anchor.HasValue() || !parent) return;
    const std::optional<Rect> target = FromScreen(*parent, anchor.Value().Target);
    const std::optional<Rect> area = FromScreen(*parent, anchor.Value().Area);
    if (target && area) Place(*target, *area);
}

void ScreenAnchorPlacementBinder::Place(const Rect& target, const Rect& area)
{
    RectTransform& body = *GetTransform().As<RectTransform>();
    const Rect room = body.ParentRect()->GetRect();
    const Vec2 size = body.Size();

    // These are the heights of the body's edge facing the target. For a target from 100 to 160, an
    // inset of 10 and pointers 20 high, the body starts at 170 upwards or at 90 downwards.
    const float above = target.Max.y - targetInset + (bottomPointer ? bottomPointer->Size().y : 0);
    const float below = target.Min.y + targetInset - (topPointer ? topPointer->Size().y : 0);
    const bool fitsAbove = above + size.y <= room.Max.y - edgeMargin;
    const bool fitsBelow = below - size.y >= room.Min.y + edgeMargin;
    const bool prefersBelow = !prefersAbove && target.Center().y >= area.Center().y;
    // The preferred side wins if the body fits there, or if it fits on neither; otherwise it goes
    // to the other.
    const bool isBelow = prefersBelow ? fitsBelow || !fitsAbove : fitsBelow && !fitsAbove;

    const float half = size.x / 2, low = room.Min.x + edgeMargin + half;
    // A body wider than the room would put the upper bound below the lower one, which clamp
    // doesn't allow; it then keeps to the left margin.
    const float x = std::clamp(target.Center().x, low, std::max(low, room.Max.x - edgeMargin - half));
    // The pivot goes to the edge facing the target, so that the position below is that edge's and
    // the body grows away from it.
    body.SetPivot({0.5f, isBelow ? 1.f : 0.f});
    body.SetLocalPosition({x, isBelow ? below : above, body.LocalPosition().z});

    if (topPointer) topPointer->Object().SetActive(isBelow);
    if (bottomPointer) bottomPointer->Object().SetActive(!isBelow);
    const Ref<RectTransform>& pointer = isBelow ? topPointer : bottomPointer;
    // Where the margin holds the body back, the pointer still aims at the target, but stays clear
    // of the body's corners: half 200 and a side margin of 50 let it go 150 either way.
    const float limit = std::max(half - pointerSideMargin, 0.f);
    if (pointer) pointer->SetOffset({std::clamp(target.Center().x - x, -limit, limit), pointer->Offset().y});
}

void OutsidePointerPressBinder::Update()
{
    std::vector<Ref<RectTransform>> inside = additionalInsideRects;
    inside.emplace_back(GetTransform().As<RectTransform>());
    if (IsPressedOutside(inside)) outsidePointerPress.Execute();
}

void TransientHintBinder::DeclareBindings()
{
    On(show, [this] { Show(); });
}

void TransientHintBinder::Show()
{
    // Update skips this frame, or the very touch that asked for the hint could close it as a press
    // outside.
    frame = Clock::Current().Frame();
    // Showing it again while it is up starts the full duration anew. An empty end means that there
    // is nothing to close.
    end.emplace(duration, Time::Unscaled);
    if (scroll) offset = scroll->Offset();
    if (hint)
    {
        hint->Object().SetActive(true);
        if (const Transform* parent = hint->Parent()) hint->SetSiblingIndex(parent->ChildCount() - 1);
    }
    if (showTween) showTween->Restart();
    if (sound) Sounds::Current().PlayUi(sound.get());
}

void TransientHintBinder::Update()
{
    if (!end || frame == Clock::Current().Frame()) return;
    // Measured from where the list stood when the hint was shown, not from the frame before, so
    // slow scrolling adds up.
    const bool isScrolled = scroll && Distance(scroll->Offset(), offset) > HintReach;
    if (isScrolled || end->HasCome() || IsPressedOutside({&hint, 1})) Hide();
}

void TransientHintBinder::Hide()
{
    end.reset();
    if (showTween) showTween->Stop();
    if (hint) hint->Object().SetActive(false);
}

void TransientHintBinder::OnDisabled()
{
    Hide();
    Binder::OnDisabled();
}

void ChildAlignmentBinder::DeclareBindings()
{
    On(childIndex, [this](int value) {
        // Glides only from a place it has already taken; the first index makes it jump there.
        isMoving = moveSpeed > 0 && isAligned && value != index;
        index = value;
    });
}

void ChildAlignmentBinder::OnEnabled()
{
    // Reset before the base class enables the bindings, so that an index arriving then can't start
    // a glide from an outdated place.
    isAligned = isMoving = false;
    Binder::OnEnabled();
}

void ChildAlignmentBinder::LateUpdate()
{
    const RectTransform* parent = GetTransform().As<RectTransform>()->ParentRect();
    // Leaves isAligned as it is: if the child comes later, the first placement is still a jump.
    if (!parent || !container || index < 0 || index >= container->ChildCount()) return;
    const RectTransform* child = container->Child(index).As<RectTransform>();
    if (!child) return;

    const Rect room = parent->GetRect();
    const float low = room.Min.x + edgeMargin, middle = child->Convert(child->GetRect().Center(), *parent).x;
    // Keeps the object within the parent's margins even when the child is scrolled out of them.
    const float target = std::clamp(middle, low, std::max(low, room.Max.x - edgeMargin));
    // Makes the glide independent of the frame rate: at speed 10, a frame of 1/60 s covers about
    // 15% of the remaining way, and two of half that length cover the same.
    const float share = 1 - std::exp(-moveSpeed * static_cast<float>(Clock::Current().UnscaledDelta()));
    Vec3 place = GetTransform().LocalPosition();
    // Outside a glide it sticks to the child exactly, so it doesn't lag while the container moves.
    place.x = isMoving ? Lerp(place.x, target, share) : target;
    if (std::abs(place.x - target) <= SnapDistance)
    {
        place.x = target;
        isMoving = false;
    }
    GetTransform().SetLocalPosition(place);
    isAligned = true;
}

} // namespace KV
