/*
 * Detects changes in an object by comparing its described members with a copy from the last call.
 * Trivial members and pointers are compared as raw bytes, the others by their type, and bindable
 * members are left out.
 */
#include "engine/ui/binding/FieldWatch.h"

#include "engine/data/Values.h"

#include <cstring>

namespace Engine
{

FieldWatch::FieldWatch(const TypeInfo& type, const void* object)
{
    // Members without a gap between them share a run: two ints at 8 and 12 become 8 bytes at 8. A
    // gap starts a new run, so the padding in it isn't compared.
    for (const Member& member : type.Members())
    {
        const TypeInfo& value = member.Type();
        if (value.Kind() == TypeKind::Bindable) continue;
        // A shared pointer differs when it points elsewhere: its owner has the old object until then.
        if (!value.IsTrivial() && value.Kind() != TypeKind::Pointer)
        {
            TypeInfo::Owned copy = value.New();
            if (!copy) continue;
            CopyValue(value, member.Address(object), copy.get());
            fields.push_back({&member, std::move(copy)});
        }
        else if (!runs.empty() && runs.back().Offset + runs.back().Size == member.Offset)
            runs.back().Size += value.Size();
        else
            runs.push_back({member.Offset, value.Size()});
    }
    // Called only to fill `memory`, so that the next call compares with the state of now.
    HasChanged(object);
}

bool FieldWatch::HasChanged(const void* object)
{
    // There is no early return: a difference that isn't copied now would be reported again by the
    // next call.
    bool hasChanged = false;
    std::size_t at = 0;
    const auto* bytes = static_cast<const std::byte*>(object);
    for (const auto [offset, size] : runs)
    {
        if (memory.size() < at + size) memory.resize(at + size);
        if (std::memcmp(&memory[at], bytes + offset, size) != 0)
        {
            std::memcpy(&memory[at], bytes + offset, size);
            hasChanged = true;
        }
        at += size;
    }
    for (Field& field : fields)
    {
        const TypeInfo& type = field.What->Type();
        if (AreEqual(type, field.What->Address(object), field.Copy.get())) continue;
        CopyValue(type, field.What->Address(object), field.Copy.get());
        hasChanged = true;
    }
    return hasChanged;
}

} // namespace Engine
