/*
 * Keeps children in order in one vector whose front may hold free slots. Each object remembers a
 * slot, which serves only as a hint: Add sets it, changes to the others make it inexact, and
 * IndexOf searches from it and corrects it.
 */
#include "engine/scene/Siblings.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine
{

/// Others that left or moved have shifted an object away from the slot that it remembers, so the search begins there.
int Siblings::IndexOf(const SceneObject& object) const
{
    // The object must be in this list, since the search ends only when it is found.
    const int last = static_cast<int>(slots.size()) - 1;
    int below = std::clamp(object.slot - dropped, first, last);
    int above = below;
    while (slots[below] != &object && slots[above] != &object)
    {
        below = std::max(below - 1, first);
        above = std::min(above + 1, last);
    }
    const int slot = slots[below] == &object ? below : above;
    object.slot = slot + dropped;
    return slot - first;
}

void Siblings::Add(SceneObject& object)
{
    // With 10 slots of which 6 are free, the 4 others move to the front and dropped grows by 6; a
    // remembered 7 then means slot 1.
    if (first > Size())
    {
        slots.erase(slots.begin(), slots.begin() + first);
        dropped += std::exchange(first, 0);
    }
    object.slot = static_cast<int>(slots.size()) + dropped;
    slots.push_back(&object);
}

void Siblings::Remove(const SceneObject& object)
{
    const int index = IndexOf(object);
    const auto start = slots.begin() + first;
    // The shorter side moves: taking index 1 of 4 shifts only index 0 up by one slot and frees the
    // first.
    if (index < Size() / 2)
    {
        std::move_backward(start, start + index, start + index + 1);
        first++;
    }
    else
        slots.erase(start + index);
}

void Siblings::Move(const SceneObject& object, int index)
{
    const auto start = slots.begin() + first;
    const auto from = start + IndexOf(object);
    const auto to = start + std::clamp(index, 0, Size() - 1);
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
}

} // namespace Engine
