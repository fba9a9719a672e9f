/*
 * Connects slots to what their texts name. A slot keeps its text throughout, but has a Binding
 * only between Connect and Disconnect. Slots registers slots with their callbacks and connects
 * them together.
 */
#include "engine/ui/binding/Slot.h"

#include "engine/core/Log.h"
#include "engine/ui/ItemList.h"

#include <boost/json/value.hpp>

namespace Engine
{

void Slot::Bind(std::string value)
{
    text = std::move(value);
    // A copy, because Disconnect empties `place` before Connect needs it.
    const Ref<Component> connected = place;
    if (!connected) return;
    Disconnect();
    Connect(*connected);
}

void Slot::WriteTo(JsonValue& json) const
{
    json = text;
}

void Slot::Connect(Component& component)
{
    place = component;
    if (IsBound())
    {
        binding = std::make_unique<Binding>(text, [this] { Refresh(); });
        binding->Connect(component);
    }
    // Also runs for a slot without a binding.
    Refresh();
}

void Slot::Disconnect()
{
    binding.reset();
    place = {};
}

void Slots::On(AnySlot& slot, std::function<void()> changed)
{
    slot.changed = std::move(changed);
    all.push_back(&slot);
}

void Slots::On(CollectionSlot& slot, std::function<void()> changed)
{
    slot.changed = std::move(changed);
    all.push_back(&slot);
}

void Slots::On(std::vector<AnySlot>& slots, const std::function<void()>& changed)
{
    // Pointers to the elements are kept, so the vector must not reallocate afterwards.
    for (AnySlot& slot : slots)
        On(slot, changed);
}

void Slots::Connect(Component& component)
{
    // Walking a copy keeps the loop valid if a callback registers another slot.
    for (Slot* slot : std::vector(all))
        LogErrors([&] { slot->Connect(component); }, &component);
}

void Slots::Disconnect()
{
    for (Slot* slot : std::vector(all))
        slot->Disconnect();
}

} // namespace Engine
