/*
 * Wraps containers, optionals, pointers and references in static functions over void*, so that
 * callers can work on them without knowing the element type. What is passed must really be of the
 * type the template was made for, as static_cast doesn't check it. In lists and maps, VisitEach
 * hands out what is there and stops at the first false, while VisitFresh empties the target,
 * offers new elements to be filled, discards a refused one and goes on.
 */
#pragma once

// How tables reach into containers and pointers; used by TypeBuilder alone.

#include "engine/core/Event.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/OrderedSet.h"
#include "engine/core/Ref.h"
#include "engine/data/Asset.h"
#include "engine/data/TypeInfo.h"

#include <array>

namespace Engine
{

template <class List>
struct AnyListAccess
{
    static constexpr std::size_t Length = 0;

    static std::size_t Count(const void* list)
    {
        // Standard containers have size(), the engine's own have Count(). The branch that doesn't
        // fit isn't compiled.
        if constexpr (requires(const List& known) { known.size(); })
            return static_cast<const List*>(list)->size();
        else
            return static_cast<const List*>(list)->Count();
    }

    static void VisitEach(const void* list, ListAccess::Visit* visit, void* context)
    {
        std::size_t index = 0;
        for (const auto& element : *static_cast<const List*>(list))
            if (!visit(context, index++, &element)) return;
    }
};

template <class T>
struct VectorAccess : AnyListAccess<std::vector<T>>
{
    static void VisitFresh(void* list, std::size_t count, ListAccess::Visit* visit, void* context)
    {
        auto& elements = *static_cast<std::vector<T>*>(list);
        elements.clear();
        elements.reserve(count);
        // The index counts the visits, not the elements kept: if the second of three is refused,
        // the first and third end up side by side. Thanks to the reserve, elements don't move
        // during the filling.
        for (std::size_t i = 0; i < count; i++)
            if (!visit(context, i, &elements.emplace_back())) elements.pop_back();
    }
};

/// Its elements have no address: copies take their place.
template <>
struct VectorAccess<bool> : AnyListAccess<std::vector<bool>>
{
    static void VisitEach(const void* list, ListAccess::Visit* visit, void* context)
    {
        // The bool serves as the index, so each element yields the address of an equal constant
        // that outlives the call.
        static constexpr bool values[] = {false, true};
        std::size_t index = 0;
        for (const bool element : *static_cast<const std::vector<bool>*>(list))
            if (!visit(context, index++, &values[element])) return;
    }

    static void VisitFresh(void* list, std::size_t count, ListAccess::Visit* visit, void* context)
    {
        auto& elements = *static_cast<std::vector<bool>*>(list);
        elements.clear();
        for (std::size_t i = 0; i < count; i++)
            if (bool element = false; visit(context, i, &element)) elements.push_back(element);
    }
};

template <class T, std::size_t Size>
struct ArrayAccess : AnyListAccess<std::array<T, Size>>
{
    static constexpr std::size_t Length = Size;

    static void VisitFresh(void* list, std::size_t count, ListAccess::Visit* visit, void* context)
    {
        auto& elements = *static_cast<std::array<T, Size>*>(list);
        elements = {};
        // Slots keep their positions: a refused one goes back to T(), and those beyond count stay
        // empty values. With a Size of 3, a count of 5 visits 0, 1 and 2 alone.
        for (std::size_t i = 0; i < count && i < Size; i++)
            if (!visit(context, i, &elements[i])) elements[i] = T();
    }
};

template <class T>
struct SetAccess : AnyListAccess<OrderedSet<T>>
{
    static void VisitFresh(void* list, std::size_t count, ListAccess::Visit* visit, void* context)
    {
        auto& elements = *static_cast<OrderedSet<T>*>(list);
        elements.Clear();
        for (std::size_t i = 0; i < count; i++)
            if (T element{}; visit(context, i, &element)) elements.Add(std::move(element));
    }
};

template <class K, class V>
struct OrderedMapAccess
{
    using Map = OrderedMap<K, V>;

    static std::size_t Count(const void* map) { return static_cast<const Map*>(map)->Count(); }

    static void VisitEach(const void* map, MapAccess::Visit* visit, void* context)
    {
        std::size_t index = 0;
        for (const auto& [key, value] : *static_cast<const Map*>(map))
            if (!visit(context, index++, {&key, &value})) return;
    }

    static void VisitFresh(void* map, std::size_t count, MapAccess::Visit* visit, void* context)
    {
        auto& entries = *static_cast<Map*>(map);
        entries.Clear();
        for (std::size_t i = 0; i < count; i++)
        {
            K key{};
            V value{};
            // Key and value are complete before the map is touched, so a refused pair leaves no
            // entry behind.
            if (visit(context, i, {&key, &value})) entries[key] = std::move(value);
        }
    }
};

template <class T>
struct OptionalAccess
{
    static void* Find(const void* holder)
    {
        auto& value = *static_cast<const std::optional<T>*>(holder);
        // The const is cast away so that the value found can be changed too; who writes to it
        // needs a holder that isn't const itself.
        return value ? const_cast<T*>(&*value) : nullptr;
    }

    static void Clear(void* holder) { static_cast<std::optional<T>*>(holder)->reset(); }

    static bool VisitFresh(void* holder, HolderAccess::Visit* visit, void* context)
    {
        // Filled aside, so that a refusal leaves the old content of the holder alone.
        T value{};
        if (!visit(context, &value)) return false;
        *static_cast<std::optional<T>*>(holder) = std::move(value);
        return true;
    }
};

template <class Pointer>
struct PointerAccess
{
    using Element = Pointer::element_type;
    static constexpr bool IsShared = std::is_copy_constructible_v<Pointer>;
    static constexpr bool IsAsset = std::is_base_of_v<Asset, Element> || requires { Element::IsPartOfAssets; };

    static void* Find(const void* holder)
    {
        auto* object = const_cast<std::remove_const_t<Element>*>(static_cast<const Pointer*>(holder)->get());
        // Gives the start of the most derived object, which fits the type that DynamicType names;
        // a base inside it may lie at another address.
        if constexpr (std::is_polymorphic_v<Element>)
            return object ? dynamic_cast<void*>(object) : nullptr;
        else
            return object;
    }

    static void Clear(void* holder) { static_cast<Pointer*>(holder)->reset(); }

    // The holder mustn't be empty, for it is dereferenced.
    static const std::type_info& DynamicType(const void* holder)
    {
        return typeid(**static_cast<const Pointer*>(holder));
    }

    // `place` must already be the address of the Element, as a cast from void* shifts nothing. A
    // shared pointer keeps `owner` alive even if `place` is only a part of it; any other takes
    // over `place` itself and ignores `owner`.
    static void Adopt(void* holder, void* place, std::shared_ptr<void> owner)
    {
        auto& pointer = *static_cast<Pointer*>(holder);
        auto* object = static_cast<Element*>(place);
        if constexpr (IsShared)
            pointer = Pointer(std::move(owner), object);
        else
            pointer.reset(object);
    }
};

template <class T>
struct RefAccess
{
    static Living* Find(const void* reference)
    {
        T* object = static_cast<const Ref<T>*>(reference)->Get();
        return object ? const_cast<Living*>(&LivingPart(*object)) : nullptr;
    }

    // Null empties the reference. An object of another class is refused, and the reference stays
    // as it was.
    static bool Set(void* reference, Living* object)
    {
        T* found = object ? dynamic_cast<T*>(object) : nullptr;
        if (!found && object) return false;
        *static_cast<Ref<T>*>(reference) = Ref<T>(found);
        return true;
    }
};

} // namespace Engine
