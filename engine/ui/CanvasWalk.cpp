/*
 * Walks the elements below each root and files their graphics into layers, which are then sorted
 * for Each. Now holds the state for the current element: its parts change it in Visit, its
 * children inherit it, and it is put back afterwards.
 */
#include "engine/ui/CanvasWalk.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

#include <algorithm>
#include <numeric>

namespace Engine
{

void CanvasWalk::BeginLayer(int order)
{
    // This element already began a layer, so its order is raised instead. The second test matters
    // at the very first element, where both indices are 0 but no layer exists yet.
    if (Now.Layer >= firstOfElement && used > firstOfElement)
    {
        layers[Now.Layer].Order = std::max(layers[Now.Layer].Order, order);
        return;
    }
    if (used == layers.size()) layers.emplace_back();
    layers[used].Order = order;
    layers[used].Items.clear();
    Now.Layer = used++;
}

void CanvasWalk::Run(std::span<Canvas* const> roots)
{
    used = 0;
    for (Canvas* root : roots)
    {
        Now = {};
        Enter(root->Element());
    }
    sorted.resize(used);
    std::iota(sorted.begin(), sorted.end(), 0);
    // Layers of equal order keep the sequence in which they were begun.
    std::ranges::sort(sorted, {}, [this](std::size_t index) { return std::pair(layers[index].Order, index); });
}

void CanvasWalk::Enter(RectTransform& element)
{
    const State outer = Now;
    firstOfElement = used;
    for (UiComponent* part : element.Parts())
        part->Visit(*this);
    // A second loop, so that graphics get the state after all parts of the element have changed
    // it, whatever their order.
    for (UiComponent* part : element.Parts())
        if (Graphic* graphic = part->As<Graphic>()) layers[Now.Layer].Items.push_back({graphic, Now});
    for (int i = 0; i < element.ChildCount(); i++)
    {
        RectTransform* child = element.Child(i).As<RectTransform>();
        if (child && child->Object().IsActive()) Enter(*child);
    }
    Now = outer;
}

} // namespace Engine
