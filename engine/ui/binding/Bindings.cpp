/*
 * Turns authored entries, each with a component, a member path and a binding text, into live
 * connections. OnRead hands the text to members that are slots, while OnCreated makes a Field with
 * its own Binding for the others and one more Binding for the entry without a target, which
 * switches the object on and off. Fields connect while the object is enabled; the active binding
 * stays connected until OnDestroyed. Addresses aren't kept between calls: each write finds its
 * place from the path again.
 */
#include "engine/ui/binding/Bindings.h"

#include "engine/data/Values.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/binding/Slot.h"

#include <charconv>
#include <fmt/format.h>

namespace Engine
{

namespace
{

struct Place
{
    // Null when there is no such place; this is what callers test, not Address.
    const TypeInfo* Type = nullptr;
    void* Address = nullptr;
};

/// Of a list, or of a record that is written as one: "Size": [100, "{Height}"].
Place ElementAt(const Place& list, std::size_t index)
{
    const TypeInfo& type = *list.Type;
    if (type.Kind() == TypeKind::List)
    {
        const std::vector<const void*> elements = type.List().Elements(list.Address);
        return index < elements.size() ? Place{&type.Element(), const_cast<void*>(elements[index])} : Place();
    }
    const bool hasPlaces = type.IsRow() || type.Kind() == TypeKind::Tuple;
    if (!hasPlaces || index >= type.Members().size()) return {};
    const Member& member = type.Members()[index];
    return {&member.Type(), member.Address(list.Address)};
}

/// The place in a component that a path such as "Tracks[0].Duration" names; none when it isn't there.
Place FindPlace(Component& component, std::string_view path)
{
    Place place{component.Type().Description, dynamic_cast<void*>(&component)};
    while (place.Type && !path.empty())
    {
        // Searching from 1 keeps a step's own leading bracket from ending it: "Tracks[0].Duration"
        // gives "Tracks", "[0]" and "Duration". A dot is dropped from the rest, but a bracket
        // stays, as it marks the next step as an index.
        const std::size_t end = path.find_first_of(".[", 1);
        const std::string_view step = path.substr(0, end);
        path = end == path.npos ? std::string_view() : path.substr(end + (path[end] == '.'));
        if (step.starts_with('['))
        {
            std::size_t index = 0;
            std::from_chars(step.data() + 1, step.data() + step.size(), index);
            place = ElementAt(place, index);
            continue;
        }
        const Member* member = place.Type->FindAuthored(step);
        if (!member) return {};
        place = {&member->Type(), member->Address(place.Address)};
    }
    return place;
}

// Null when the type isn't a Slot or derived from one. The place must have a type.
Slot* AsSlot(const Place& place)
{
    const std::optional<std::ptrdiff_t> offset = place.Type->OffsetOf(TypeOf<Slot>());
    return offset ? reinterpret_cast<Slot*>(static_cast<std::byte*>(place.Address) + *offset) : nullptr;
}

} // namespace

// Needs no real source: it makes an example of the handle and judges that. A slot decides for
// itself; a plain member takes only variables, and only those whose element type fits.
std::string Bindings::FaultOf(Component& component, const std::string& member, const TypeInfo& handle)
{
    const Place place = FindPlace(component, member);
    if (!place.Type) return "Nothing can be bound here";
    const TypeInfo::Owned example = handle.New();
    const std::shared_ptr<Bindable> bindable = example ? handle.BindableAt(example.get()) : nullptr;
    if (!bindable) return fmt::format("Nothing can be bound to {}", handle.Name());
    if (const Slot* slot = AsSlot(place))
        return slot->Accepts(*bindable, handle) ? "" : fmt::format("This can't be bound to {}", handle.Name());
    if (!dynamic_cast<AnyVariable*>(bindable.get())) return "Only a variable can be bound to this member";
    if (BoundValue::Fits(handle.Element(), *place.Type)) return {};
    return fmt::format("Expected {}, not {}", place.Type->Name(), handle.Element().Name());
}

void Bindings::OnRead()
{
    for (const Entry& entry : Entries)
    {
        const Place place = entry.Target ? FindPlace(*entry.Target, entry.Binding.Member) : Place();
        if (!place.Type) continue;
        // Bind reconnects a slot that is already connected, so a text that is read again takes
        // effect at once.
        if (Slot* slot = AsSlot(place)) slot->Bind(entry.Binding.Text);
    }
}

void Bindings::OnCreated()
{
    for (const Entry& entry : Entries)
    {
        if (entry.Target.IsEmpty())
        {
            // Connected here and not in OnEnabled: it has to go on listening while the object is
            // off, or nothing could switch it on again.
            active = std::make_unique<Binding>(entry.Binding.Text, [this] { SetActive(*active); });
            active->Connect(*this);
            SetActive(*active);
            continue;
        }
        const Place place = entry.Target ? FindPlace(*entry.Target, entry.Binding.Member) : Place();
        if (!place.Type || AsSlot(place)) continue;
        auto field = std::make_unique<Field>(Field{entry.Target, entry.Binding.Member, place.Type->New(), nullptr});
        // Taken before the first Write, so that it is the authored value: a member authored as 5
        // shows 5 again when its source loses its value.
        if (field->Initial) CopyValue(*place.Type, place.Address, field->Initial.get());
        // The raw pointer stays good when `fields` grows, because each Field lives on the heap.
        field->Source = std::make_unique<Binding>(entry.Binding.Text, [this, field = field.get()] { Write(*field); });
        fields.push_back(std::move(field));
    }
}

void Bindings::OnEnabled()
{
    for (std::size_t i = 0; i < fields.size(); i++)
    {
        if (!fields[i]->Target) continue;
        fields[i]->Source->Connect(*fields[i]->Target);
        Write(*fields[i]);
    }
}

void Bindings::OnDisabled()
{
    for (const auto& field : fields)
        field->Source->Disconnect();
}

void Bindings::OnParentChanged()
{
    // The nearest source that knows a path's first name may be another one under the new parent,
    // so the fields connect and write again.
    OnEnabled();
}

void Bindings::OnDestroyed()
{
    active.reset();
    fields.clear();
}

void Bindings::Write(Field& field)
{
    Component* component = field.Target.Get();
    const Place place = component ? FindPlace(*component, field.Member) : Place();
    if (!place.Type) return;
    if (!field.Source->Read(*place.Type, place.Address) && field.Initial)
        CopyValue(*place.Type, field.Initial.get(), place.Address);
    // Runs after a new value and after the restored one alike, so that the component can react to
    // either.
    component->Type().Description->OnRead(dynamic_cast<void*>(component));
}

void Bindings::SetActive(Binding& binding)
{
    // Stays false when Read has no value to give, so the object is off until its path leads to
    // one.
    bool isActive = false;
    binding.Read(TypeOf<bool>(), &isActive);
    Object().SetActive(isActive);
}

} // namespace Engine
