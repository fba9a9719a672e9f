#pragma once

// How tables reach into containers and pointers; used by TypeBuilder alone.

#include "engine/core/Event.h"
#include "engine/core/Ref.h"
#include "engine/data/TypeInfo.h"

#include <array>

namespace Engine
{

template <class T>
struct VectorAccess
{
    static constexpr std::size_t Length = 0;

    static std::size_t Count(const void* list) { return static_cast<const std::vector<T>*>(list)->size(); }

    static void Each(void* list, ListAccess::Visit* visit, void* context)
    {
        std::size_t index = 0;
        for (T& element : *static_cast<std::vector<T>*>(list))
            if (!visit(context, index++, &element)) return;
    }

    static void Fill(void* list, std::size_t count, ListAccess::Visit* visit, void* context)
    {
        auto& elements = *static_cast<std::vector<T>*>(list);
        elements.clear();
        elements.reserve(count);
        for (std::size_t i = 0; i < count; i++)
            if (!visit(context, i, &elements.emplace_back())) elements.pop_back();
    }
};

/// Its elements have no address.
template <>
struct VectorAccess<bool>
{
    static constexpr std::size_t Length = 0;

    static std::size_t Count(const void* list) { return static_cast<const std::vector<bool>*>(list)->size(); }

    static void Each(void* list, ListAccess::Visit* visit, void* context)
    {
        std::size_t index = 0;
        for (auto bit : *static_cast<std::vector<bool>*>(list))
        {
            bool element = bit;
            const bool goOn = visit(context, index++, &element);
            bit = element;
            if (!goOn) return;
        }
    }

    static void Fill(void* list, std::size_t count, ListAccess::Visit* visit, void* context)
    {
        auto& elements = *static_cast<std::vector<bool>*>(list);
        elements.clear();
        for (std::size_t i = 0; i < count; i++)
            if (bool element = false; visit(context, i, &element)) elements.push_back(element);
    }
};

template <class T, std::size_t Size>
struct ArrayAccess
{
    static constexpr std::size_t Length = Size;

    static std::size_t Count(const void*) { return Size; }

    static void Each(void* list, ListAccess::Visit* visit, void* context)
    {
        auto& elements = *static_cast<std::array<T, Size>*>(list);
        for (std::size_t i = 0; i < Size; i++)
            if (!visit(context, i, &elements[i])) return;
    }

    static void Fill(void* list, std::size_t count, ListAccess::Visit* visit, void* context)
    {
        auto& elements = *static_cast<std::array<T, Size>*>(list);
        elements = {};
        for (std::size_t i = 0; i < count && i < Size; i++)
            if (!visit(context, i, &elements[i])) elements[i] = T();
    }
};

template <class T>
struct OptionalAccess
{
    static void* Find(void* holder)
    {
        auto& value = *static_cast<std::optional<T>*>(holder);
        return value ? &*value : nullptr;
    }

    static void Clear(void* holder) { static_cast<std::optional<T>*>(holder)->reset(); }

    static void* Emplace(void* holder) { return &static_cast<std::optional<T>*>(holder)->emplace(); }
};

template <class Pointer>
struct PointerAccess
{
    using Element = Pointer::element_type;
    static constexpr bool IsShared = std::is_copy_constructible_v<Pointer>;

    static void* Find(void* holder)
    {
        auto* object = const_cast<std::remove_const_t<Element>*>(static_cast<Pointer*>(holder)->get());
        if constexpr (std::is_polymorphic_v<Element>)
            return object ? dynamic_cast<void*>(object) : nullptr;
        else
            return object;
    }

    static void Clear(void* holder) { static_cast<Pointer*>(holder)->reset(); }

    static const std::type_info& DynamicType(void* holder) { return typeid(**static_cast<Pointer*>(holder)); }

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

    static bool Set(void* reference, Living* object)
    {
        T* found = object ? dynamic_cast<T*>(object) : nullptr;
        if (!found && object) return false;
        *static_cast<Ref<T>*>(reference) = Ref<T>(found);
        return true;
    }
};

} // namespace Engine
