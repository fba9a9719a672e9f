#pragma once

#include "engine/core/Math.h"

#include <array>
#include <limits>
#include <span>
#include <vector>

namespace Engine
{

class Canvas;
class Graphic;
class RectTransform;

/// Nothing is seen or touched outside: a place in the space of the sheet on which things are drawn.
struct CanvasClip
{
    /// The border of a mask that is more than a plain box.
    struct Edge
    {
        Rect Area{Vec2(-1e9f), Vec2(1e9f)};
        float Radius = 0;   // of its corners
        float Softness = 0; // over how much things fade

        bool operator==(const Edge&) const = default;
    };

    Rect Area{Vec2(std::numeric_limits<float>::lowest()), Vec2(std::numeric_limits<float>::max())};
    std::array<Edge, 2> Edges; // the innermost first; those further out count as plain boxes

    bool operator==(const CanvasClip&) const = default;
};

/// Goes through the elements of all canvases as they lie on each other, the lowest first. Drawing and touches both do.
class CanvasWalk
{
public:
    /// What applies to an element and to all below it; components change it in UiComponent::Visit.
    struct State
    {
        Canvas* Canvas = nullptr; // the nearest
        std::size_t Layer = 0;
        CanvasClip Clip;
        float Alpha = 1;
        bool HasReceiver = false; // the canvas takes touches
        bool IsOpen = true;       // nothing further up lets them through to what lies below
        bool IsSilent = false;    // they end here, and nobody hears of them
        bool IsInteractable = true;

        bool TakesTouches() const { return HasReceiver && IsOpen; }
    };

    struct Item
    {
        Graphic* Graphic;
        State State;
    };

    State Now;

    /// From the world to the sheet: the screen, or a canvas that stands in the world.
    Matrix4 ToSheet;

    /// From here on things lie on a sheet of their own, above all with a lower order. Of several orders that one
    /// element asks for, the highest counts.
    void BeginLayer(int order);

    /// Forgets the last walk and begins another one.
    void Run(std::span<Canvas* const> roots);

    template <class Function>
    void Each(Function function) const
    {
        for (const std::size_t index : sorted)
            for (const Item& item : layers[index].Items)
                function(item);
    }

private:
    struct Layer
    {
        int Order = 0;
        std::vector<Item> Items;
    };

    void Enter(RectTransform& element);

    std::vector<Layer> layers; // kept for their memory
    std::size_t used = 0;
    std::size_t firstOfElement = 0; // from which on layers belong to the element that is being visited
    std::vector<std::size_t> sorted;
};

} // namespace Engine
