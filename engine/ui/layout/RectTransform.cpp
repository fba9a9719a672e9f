/*
 * Derives a UI element's size and origin from its anchors, pivot and size delta and its parent's
 * rectangle. The setters of these store the value and call Follow, which recomputes both, shifts
 * the local position by the origin's movement and goes on to the children if size or pivot
 * changed. The present offset is the local position less the origin, so the two must move
 * together. Layouts override size or place per axis through the driven values, which win over the
 * authored ones.
 */
#include "engine/ui/layout/RectTransform.h"

#include "engine/render/Graphics.h"
#include "engine/render/camera/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiComponent.h"
#include "engine/ui/layout/Layout.h"

#include <algorithm>
#include <boost/json/value.hpp>
#include <cmath>
#include <tuple>
#include <utility>

namespace Engine
{

namespace
{

float Sound(float value)
{
    return std::isfinite(value) ? value : 0;
}

Vec2 Sound(Vec2 value)
{
    return {Sound(value.x), Sound(value.y)};
}

/// Anchors of a RectPlace: the lower and the upper one. The pivot lies between them.
std::pair<Vec2, Vec2> AnchorsOf(RectPlace place)
{
    // The share counts from the top but anchors count from the bottom, hence 1 - y: TopRight has
    // the share (1, 0) and becomes the point (1, 1).
    if (place <= RectPlace::BottomRight)
    {
        const Vec2 share = AlignmentShare(place), point(share.x, 1 - share.y);
        return {point, point};
    }
    switch (place)
    {
    case RectPlace::TopEdge:
        return {{0, 1}, {1, 1}};
    case RectPlace::BottomEdge:
        return {{0, 0}, {1, 0}};
    case RectPlace::LeftEdge:
        return {{0, 0}, {0, 1}};
    case RectPlace::RightEdge:
        return {{1, 0}, {1, 1}};
    default:
        return {{0, 0}, {1, 1}};
    }
}

} // namespace

void Insets::Mark(Marks<Insets>& marks)
{
    marks.Row();
    marks.Short([](const JsonValue& from, Insets& to) {
        const bool isNumber = from.is_number();
        if (isNumber) to.Left = to.Top = to.Right = to.Bottom = from.to_number<float>();
        return isNumber;
    });
}

void RectTransform::SetSize(Vec2 value)
{
    for (const LayoutAxis axis : EachAxis)
        SetSize(axis, value[static_cast<int>(axis)]);
}

void RectTransform::SetSize(LayoutAxis axis, float value)
{
    const int i = static_cast<int>(axis);
    const RectTransform* parent = ParentRect();
    // What the anchors already give is taken off: with anchors 0 and 1 in a parent 300 wide, a
    // size of 200 is stored as a delta of -100. A driven size still wins over it in Follow.
    const float span = (anchorMax[i] - anchorMin[i]) * (parent ? parent->size[i] : 0);
    sizeDelta[i] = Sound(value) - span;
    Follow();
}

void RectTransform::SetAnchors(Vec2 min, Vec2 max)
{
    anchorMin = Sound(min);
    anchorMax = Sound(max);
    Follow();
}

void RectTransform::SetPivot(Vec2 value)
{
    pivot = Sound(value);
    Follow();
}

void RectTransform::SetOffset(Vec2 value)
{
    SetLocalPosition(Vec3(origin + Sound(value), LocalPosition().z));
}

void RectTransform::SetSizeDelta(Vec2 value)
{
    sizeDelta = Sound(value);
    Follow();
}

void RectTransform::SetPlace(RectPlace place)
{
    std::tie(anchorMin, anchorMax) = AnchorsOf(place);
    // The middle of the anchors: (1, 1) for TopRight, (0.5, 1) for TopEdge.
    pivot = (anchorMin + anchorMax) / 2;
    Follow();
}

RectTransform* RectTransform::ParentRect() const
{
    Transform* parent = Parent();
    return parent ? parent->As<RectTransform>() : nullptr;
}

std::array<Vec3, 4> RectTransform::WorldCorners() const
{
    const auto [min, max] = GetRect();
    return {ToWorldPoint(Vec3(min, 0)), ToWorldPoint({min.x, max.y, 0}), ToWorldPoint(Vec3(max, 0)),
            ToWorldPoint({max.x, min.y, 0})};
}

Vec2 RectTransform::Convert(Vec2 point, const RectTransform& to) const
{
    return to.ToLocalPoint(ToWorldPoint(Vec3(point, 0))).XY();
}

/// The camera through which the element is seen; null on a screen canvas, whose world is the screen.
Camera* RectTransform::Viewer() const
{
    Canvas* canvas = Object().GetInParents<Canvas>(Inactive::Include);
    return canvas && canvas->Root().Kind == CanvasKind::World ? Graphics::Current().MainCamera() : nullptr;
}

Vec2 RectTransform::ToScreen(Vec2 point) const
{
    const Vec3 world = ToWorldPoint(Vec3(point, 0));
    const Camera* camera = Viewer();
    return (camera ? camera->WorldToScreen(world) : world).XY();
}

std::optional<Vec2> RectTransform::FromScreen(Vec2 point) const
{
    const Camera* camera = Viewer();
    if (!camera) return ToLocalPoint(Vec3(point, 0)).XY();
    // Two screen depths are brought into the element's space, where its plane is z = 0. With eye.z
    // -10 and ray.z 2 the plane lies 5 rays ahead; a product of 0 or more means that the ray runs
    // along the plane, starts on it or leads away.
    const Vec3 eye = ToLocalPoint(camera->ScreenToWorld(Vec3(point, 0)));
    const Vec3 ray = ToLocalPoint(camera->ScreenToWorld(Vec3(point, 1))) - eye;
    if (ray.z * eye.z >= 0) return std::nullopt;
    return (eye - ray * (eye.z / ray.z)).XY();
}

bool RectTransform::ContainsScreenPoint(Vec2 point) const
{
    const std::optional<Vec2> local = FromScreen(point);
    return local && GetRect().Contains(*local);
}

void RectTransform::Follow()
{
    const RectTransform* parent = ParentRect();
    const Rect room = parent ? parent->GetRect() : Rect();
    const Vec2 previousSize = size;
    Vec2 next;
    for (int i = 0; i < 2; i++)
    {
        const float span = room.Max[i] - room.Min[i];
        size[i] = driven[i].Size ? *driven[i].Size : sizeDelta[i] + (anchorMax[i] - anchorMin[i]) * span;
        // A driven start counts from the left edge in x but down from the top in y, so there the
        // part of the size above the pivot is taken off as well.
        if (!driven[i].Start)
            next[i] = room.Min[i] + span * (anchorMin[i] + (anchorMax[i] - anchorMin[i]) * pivot[i]);
        else if (i == 0)
            next[i] = room.Min[i] + *driven[i].Start + size[i] * pivot[i];
        else
            next[i] = room.Max[i] - *driven[i].Start - size[i] * (1 - pivot[i]);
    }
    // Moving by the difference, rather than to the origin, keeps the offset as it is.
    if (const Vec2 move = next - std::exchange(origin, next); move != Vec2())
        SetLocalPosition(LocalPosition() + Vec3(move, 0));

    // Children take only size and pivot from here, so the walk down ends if neither changed.
    // SetPivot writes the pivot before Follow runs, hence the separate copy of the last one passed
    // on.
    if (size == previousSize && pivot == sizedPivot) return;
    sizedPivot = pivot;
    for (int i = 0; i < ChildCount(); i++)
        if (RectTransform* child = Child(i).As<RectTransform>()) child->Follow();
}

void RectTransform::CopyLocal(const Transform& from)
{
    Transform::CopyLocal(from);
    const auto* element = dynamic_cast<const RectTransform*>(&from);
    if (!element) return;
    origin = element->origin;
    pivot = element->pivot;
}

void RectTransform::OnPlaced(Keeping keeping)
{
    driven = {};
    if (keeping == Keeping::World)
    {
        // The pose is already right; only what it is measured from is new.
        const Vec3 position = LocalPosition();
        Follow();
        SetLocalPosition(position);
    }
    else
        Follow();
}

void RectTransform::OnRead()
{
    const bool isPlaced = at || fill; // then it stands there, wherever it was when it came below its parent
    if (at) SetPlace(*std::exchange(at, {}));
    if (fill)
    {
        const Insets margins = *std::exchange(fill, {});
        SetPlace(RectPlace::All);
        // With Left 30 and Right 10 in a width of 400 the delta is -40 and the offset 10, so
        // around the central pivot the left edge falls at -170, which is 30 inside -200.
        sizeDelta = {-margins.Left - margins.Right, -margins.Top - margins.Bottom};
        offset = {(margins.Left - margins.Right) / 2, (margins.Bottom - margins.Top) / 2};
    }
    // Comes after the places, as SetPlace overwrites the pivot.
    if (ownPivot) pivot = Sound(*std::exchange(ownPivot, {}));
    Follow();
    // Reading again with an unchanged offset leaves alone what code has moved since.
    if (isPlaced || offset != readOffset) SetOffset(offset);
    readOffset = offset;
}

void RectTransform::DriveSize(LayoutAxis axis, float value)
{
    Driven& now = driven[static_cast<std::size_t>(axis)];
    value = Sound(value);
    if (now.Size == value) return;
    now.Size = value;
    Follow();
}

void RectTransform::DrivePlace(LayoutAxis axis, float start)
{
    Driven& now = driven[static_cast<std::size_t>(axis)];
    start = Sound(start);
    if (now.Start == start) return;
    // Only the first call drops the offset on this axis; one that is set later survives new
    // starts, since Follow keeps it.
    const bool isFirst = !now.Start;
    now.Start = start;
    Follow();
    if (!isFirst) return;
    Vec3 position = LocalPosition(); // an authored offset has no meaning in a layout
    position[static_cast<int>(axis)] = origin[static_cast<int>(axis)];
    SetLocalPosition(position);
}

LayoutSize RectTransform::Measure(LayoutAxis axis)
{
    const int i = static_cast<int>(axis);
    Measured& known = measured[i];
    const std::uint32_t pass = Layout::Pass();
    if (known.Pass == pass && pass != 0) return known.Size;
    // Marked before the parts are asked: if one of them comes back here for this axis in the same
    // pass, it gets the former size instead of recursing. Pass 0 is never answered from the cache.
    known.Pass = pass;

    struct Opinion
    {
        float Value = -1;
        int Priority = 0;

        void Hear(float value, int priority)
        {
            // The negated test also refuses NaN. After 50 at priority 0, 30 at priority 1 replaces
            // it, 40 at priority 1 replaces that, and 100 at priority 0 is ignored.
            if (!(value >= 0) || (Value >= 0 && (priority < Priority || (priority == Priority && value <= Value))))
                return;
            *this = {value, priority};
        }
    } minimum, preferred, flexible;

    for (UiComponent* part : parts)
    {
        const LayoutSize asked = part->MeasureLayout(axis);
        const int priority = part->LayoutPriority();
        minimum.Hear(asked.Minimum, priority);
        preferred.Hear(asked.Preferred, priority);
        flexible.Hear(asked.Flexible, priority);
    }
    known.Size.Minimum = std::max(minimum.Value, 0.f);
    // Between separate anchors the size delta is only a difference to the parent's span, not a
    // wanted size, so 0 is taken.
    if (preferred.Value < 0) preferred.Value = anchorMin[i] == anchorMax[i] ? std::max(sizeDelta[i], 0.f) : 0;
    known.Size.Preferred = std::max(preferred.Value, known.Size.Minimum);
    known.Size.Flexible = std::max(flexible.Value, 0.f);
    return known.Size;
}

} // namespace Engine
