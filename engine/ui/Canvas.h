#pragma once

#include "engine/ui/CanvasPainter.h"
#include "engine/ui/UiComponent.h"

namespace Engine
{

enum class CanvasKind
{
    Screen, // lies over the whole picture; its world is the screen, in pixels from the bottom left
    World   // stands in the world like any other object
};

BOOST_DESCRIBE_ENUM(CanvasKind, Screen, World)

/// The sheet on which elements lie. Elements belong to the nearest one above them; the outermost one decides about size
/// and scale. A canvas inside another can be drawn at a place of its own.
class Canvas : public UiComponent
{
public:
    CanvasKind Kind = CanvasKind::Screen;

    /// Canvases with a higher order lie on top. Those inside another only have one while they override the outer one's.
    int SortingOrder = 0;
    bool OverrideSorting = false;

    /// The size, in the canvas's units, for which its content was made.
    Vec2 ReferenceSize{1080, 1920};

    /// From 0 to 1: whether the screen's width or its height decides how large things are.
    float MatchHeight = 0;

    /// The outermost canvas; perhaps this one.
    Canvas& Root();

    /// Pixels of the screen for one unit.
    float ScaleFactor();

    /// What it covers of the screen, in pixels.
    Rect PixelRect();

    void OnEnabled() override;
    void OnDisabled() override;
    void ArrangeSelf(LayoutAxis) override;
    void Visit(CanvasWalk& walk) override;

private:
    friend class Canvases;

    void FillScreen();

    std::unique_ptr<CanvasPainter> painter; // of a canvas in the world

    BOOST_DESCRIBE_CLASS(Canvas, (UiComponent), (Kind, SortingOrder, OverrideSorting, ReferenceSize, MatchHeight), (),
                         ())
};

/// Lets the elements of its canvas be touched: those whose nearest canvas has none, or one that is switched off, take
/// no touches.
class InputReceiver : public Component
{
public:
    void OnEnabled() override;

private:
    BOOST_DESCRIBE_CLASS(InputReceiver, (Component), (), (), ())
};

} // namespace Engine
