#pragma once

#include "engine/core/Math.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/Transform.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <vector>

namespace Engine
{

class Camera;
class UiComponent;

/// Index into a Vec2 as well.
enum class LayoutAxis
{
    Width,
    Height
};

constexpr LayoutAxis EachAxis[] = {LayoutAxis::Width, LayoutAxis::Height};

/// Which axes a layout decides about.
enum class LayoutAxes
{
    None,
    Width,
    Height,
    Both
};

constexpr bool Includes(LayoutAxes axes, LayoutAxis axis)
{
    return (static_cast<int>(axes) & (1 << static_cast<int>(axis))) != 0;
}

/// Room at the four edges. In files one number will do for all.
struct Insets
{
    float Left = 0, Top = 0, Right = 0, Bottom = 0;

    float Along(LayoutAxis axis) const { return axis == LayoutAxis::Width ? Left + Right : Top + Bottom; }

    bool operator==(const Insets&) const = default;
    static void Mark(Marks<Insets>& marks);
    BOOST_DESCRIBE_CLASS(Insets, (), (Left, Top, Right, Bottom), (), ())
};

/// What an element would like to take on one axis; -1 is no opinion.
struct LayoutSize
{
    float Minimum = -1;
    float Preferred = -1;
    float Flexible = -1; // its share of the room that is left over

    bool operator==(const LayoutSize&) const = default;
};

/// Where an element sits in its parent. `TopEdge` and the like span the whole edge, `All` the whole parent.
enum class RectPlace
{
    TopLeft,
    Top,
    TopRight,
    Left,
    Center,
    Right,
    BottomLeft,
    Bottom,
    BottomRight,
    TopEdge,
    BottomEdge,
    LeftEdge,
    RightEdge,
    All
};

BOOST_DESCRIBE_ENUM(LayoutAxis, Width, Height)
BOOST_DESCRIBE_ENUM(LayoutAxes, None, Width, Height, Both)
BOOST_DESCRIBE_ENUM(RectPlace, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight, TopEdge,
                    BottomEdge, LeftEdge, RightEdge, All)

/// Where things stand that have room left: 0, 0.5 or 1 from the left and from the top.
constexpr Vec2 AlignmentShare(RectPlace place)
{
    const int index = static_cast<int>(std::min(place, RectPlace::BottomRight));
    return Vec2(static_cast<float>(index % 3), static_cast<float>(index / 3)) / 2;
}

/// Place and size of a UI element, in place of its transform: a rectangle that hangs by two anchors in its parent's
/// rectangle and is right at every moment. Files mostly use the short forms:
///
///     "RectTransform": { "Fill": 24 }                                 // the whole parent but for a margin
///     "RectTransform": { "At": "TopRight", "Size": [200, 80] }       // its own top right corner there, or its "Pivot"
///
/// y goes up. In a screen canvas the world is the screen, in pixels from the bottom left.
class RectTransform : public Transform
{
public:
    /// In the element's own space, whose origin is the pivot.
    Rect GetRect() const { return {pivot * size * -1, (Vec2(1) - pivot) * size}; }

    Vec2 Size() const { return size; }

    /// The size with the present anchors.
    void SetSize(Vec2 value);
    void SetSize(LayoutAxis axis, float value);

    /// Parts of the parent's rectangle, from (0, 0) at the bottom left to (1, 1).
    Vec2 AnchorMin() const { return anchorMin; }

    Vec2 AnchorMax() const { return anchorMax; }

    void SetAnchors(Vec2 min, Vec2 max);

    /// The same for the element's own rectangle.
    Vec2 Pivot() const { return pivot; }

    void SetPivot(Vec2 value);

    /// From the anchors to the pivot.
    Vec2 Offset() const { return LocalPosition().XY() - origin; }

    void SetOffset(Vec2 value);

    /// What the size has over the room between the anchors. Where the anchors are one, it is the size.
    void SetSizeDelta(Vec2 value);

    void SetPlace(RectPlace place);

    RectTransform* ParentRect() const;

    /// From the bottom left clockwise.
    std::array<Vec3, 4> WorldCorners() const;

    /// A point of this element's space in that of another.
    Vec2 Convert(Vec2 point, const RectTransform& to) const;

    /// The same for points of the screen, in pixels from the bottom left. In the world, the game's camera looks at
    /// them; there is no point of the element where it shows its edge or lies behind.
    Vec2 ToScreen(Vec2 point) const;
    std::optional<Vec2> FromScreen(Vec2 point) const;
    bool ContainsScreenPoint(Vec2 point) const;

    /// From the bottom left corner to the top right one.
    Rect ScreenRect() const { return {ToScreen(GetRect().Min), ToScreen(GetRect().Max)}; }

    // For layouts.

    /// What its components ask for together: of each value the one with the highest priority, the largest among equals.
    /// Where none has an opinion the element keeps the size that it was given.
    LayoutSize Measure(LayoutAxis axis);

    /// Overrides the size on one axis until the element gets another parent; what was authored stays as it is.
    void DriveSize(LayoutAxis axis, float size);

    /// The same for its place, from the left or the top of the parent.
    void DrivePlace(LayoutAxis axis, float start);

    /// Those that are active.
    const std::vector<UiComponent*>& Parts() const { return parts; }

    void OnRead();

    static void Mark(Marks<RectTransform>& marks)
    {
        marks[&RectTransform::ownPivot].Named("Pivot");
        marks[&RectTransform::sizeDelta].Named("Size");
    }

protected:
    void OnPlaced(Keeping keeping) override;
    void CopyLocal(const Transform& from) override;

private:
    friend class UiComponent;
    friend class Layout;

    struct Driven
    {
        std::optional<float> Start, Size;
    };

    void Follow();
    Camera* Viewer() const;

    Vec2 anchorMin{0.5f}, anchorMax{0.5f}, pivot{0.5f}, sizeDelta;
    Vec2 offset, readOffset; // as authored, and as last taken over; Offset() tells the present one
    std::optional<RectPlace> at;
    std::optional<Insets> fill;
    std::optional<Vec2> ownPivot; // in place of the one that comes with the place

    Vec2 size;
    Vec2 origin;           // where the pivot would be without an offset, in the parent's space
    Vec2 sizedPivot{0.5f}; // the pivot that the children know
    std::array<Driven, 2> driven;
    std::vector<UiComponent*> parts;

    struct Measured
    {
        std::uint32_t Pass = 0;
        LayoutSize Size;
    };

    std::array<Measured, 2> measured;
    Vec2 reportedSize;

    BOOST_DESCRIBE_CLASS(RectTransform, (Transform), (), (),
                         (at, fill, anchorMin, anchorMax, ownPivot, offset, sizeDelta))
};

} // namespace Engine
