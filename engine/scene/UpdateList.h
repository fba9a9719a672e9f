#pragma once

#include "engine/scene/Component.h"

#include <vector>

namespace Engine
{

/// The active components that want one kind of call, in the order in which they became active. A walk sees the list as
/// it stood: what goes away meanwhile is skipped, what comes joins in the next walk.
class UpdateList
{
public:
    /// `kind` tells the lists apart inside a component, from 0 to 3.
    explicit UpdateList(int kind) : kind(kind) {}

    void Add(Component& component)
    {
        int& place = component.places[kind];
        if (place != 0) return;
        entries.push_back(&component);
        place = static_cast<int>(entries.size());
    }

    void Remove(Component& component)
    {
        int& place = component.places[kind];
        if (place == 0) return;
        entries[place - 1] = nullptr;
        place = 0;
        gaps++;
    }

    /// Closes the gaps and returns the number of entries, for a walk that starts later.
    std::size_t Close();

    template <class Call>
    void Walk(std::size_t count, Call call)
    {
        for (std::size_t i = 0; i < count; i++)
            if (Component* component = entries[i]) call(*component);
    }

private:
    int kind;
    int gaps = 0;
    std::vector<Component*> entries; // null where one went away
};

} // namespace Engine
