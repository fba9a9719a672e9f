/*
 * Compares, copies and empties values of described types by walking their tables. Comparing and
 * copying choose a way by the kind of the type, then call themselves for members, elements and
 * held values until they reach plain ones. Where a pointer holds a class other than the declared
 * one, its table comes from the current TypeRegistry, so one must exist by then. Copying an owned
 * object makes a fresh one of the same class and fills it before the target takes it over.
 */
#include "engine/data/Values.h"

#include "engine/data/TypeRegistry.h"

#include <algorithm>
#include <cstring>

namespace Engine
{

namespace
{

bool AreMembersEqual(const TypeInfo& type, const void* a, const void* b)
{
    return std::ranges::all_of(type.Members(), [&](const Member& member) {
        return AreEqual(member.Type(), member.Address(a), member.Address(b));
    });
}

bool AreListsEqual(const TypeInfo& type, const void* a, const void* b)
{
    const ListAccess& list = type.List();
    // Equal counts are what makes `others[index]` below valid for each index.
    if (list.Count(a) != list.Count(b)) return false;
    const std::vector<const void*> others = list.Elements(b);
    bool isEqual = true;
    list.Each(a, [&](std::size_t index, const void* element) {
        // The assigned result is also the answer to Each: the first difference gives false and
        // ends the visit.
        return isEqual = AreEqual(type.Element(), element, others[index]);
    });
    return isEqual;
}

// Entries are compared by position, so the order counts: {a: 1, b: 2} and {b: 2, a: 1} are not
// equal.
bool AreMapsEqual(const TypeInfo& type, const void* a, const void* b)
{
    const MapAccess& map = type.Map();
    if (map.Count(a) != map.Count(b)) return false;
    const std::vector<MapAccess::Entry> others = map.Entries(b);
    bool isEqual = true;
    map.Each(a, [&](std::size_t index, const void* key, const void* value) {
        return isEqual = AreEqual(map.KeyOf(), key, others[index].Key) &&
                         AreEqual(type.Element(), value, others[index].Value);
    });
    return isEqual;
}

bool AreHeldEqual(const TypeInfo& type, const void* a, const void* b)
{
    const HolderAccess& holder = type.Holder();
    const void* const first = holder.Find(a);
    const void* const second = holder.Find(b);
    // Settles the cases that need no look inside: both empty is equal, one empty is not, and the
    // same object equals itself.
    if (first == second || !first || !second) return first == second;
    if (holder.IsAsset) return false;
    const TypeInfo* held = HeldType(type, a);
    // Two separate objects whose class has no table can't be compared, so they count as different.
    // Find gives the start of the whole object, which is where the member offsets of `held` begin.
    return held && held == HeldType(type, b) && AreEqual(*held, first, second);
}

// Carries `follow` through the recursion, so that references at any depth are redirected alike. It
// keeps only a reference to the function and must not outlive it.
class ValueCopier
{
public:
    explicit ValueCopier(const std::function<Living*(Living*)>& follow) : follow(follow) {}

    void Copy(const TypeInfo& type, const void* from, void* to) const
    {
        // Bools, numbers and enums have no case in the switch below: this is the only place that
        // copies them.
        if (type.IsTrivial())
        {
            std::memcpy(to, from, type.Size());
            return;
        }
        switch (type.Kind())
        {
        case TypeKind::Text:
            *static_cast<std::string*>(to) = *static_cast<const std::string*>(from);
            break;
        case TypeKind::Record:
        case TypeKind::Tuple:
            CopyMembers(type, from, to);
            break;
        case TypeKind::List:
            CopyList(type, from, to);
            break;
        case TypeKind::Map:
            CopyMap(type, from, to);
            break;
        case TypeKind::Optional:
        case TypeKind::Pointer:
            CopyHeld(type, from, to);
            break;
        case TypeKind::Reference:
            CopyReference(type.Reference(), from, to);
            break;
        case TypeKind::Other:
            type.Assign(from, to);
            break;
        // Bindables end here, and the target keeps its own.
        default:
            break;
        }
    }

private:
    void CopyMembers(const TypeInfo& type, const void* from, void* to) const
    {
        for (const Member& member : type.Members())
            Copy(member.Type(), member.Address(from), member.Address(to));
    }

    void CopyList(const TypeInfo& type, const void* from, void* to) const
    {
        // These pointers lead into the source, which must stay unchanged until the fill ends.
        const std::vector<const void*> elements = type.List().Elements(from);
        type.List().Fill(to, elements.size(), [&](std::size_t index, void* element) {
            Copy(type.Element(), elements[index], element);
            return true;
        });
    }

    void CopyMap(const TypeInfo& type, const void* from, void* to) const
    {
        const std::vector<MapAccess::Entry> entries = type.Map().Entries(from);
        type.Map().Fill(to, entries.size(), [&](std::size_t index, void* key, void* value) {
            Copy(type.Map().KeyOf(), entries[index].Key, key);
            Copy(type.Element(), entries[index].Value, value);
            return true;
        });
    }

    // An empty source empties the target, an asset is shared by assignment, and an optional is
    // filled by its declared type. For other pointers the class of the held object decides, so a
    // derived object is copied with its own members, not just those of the declared class.
    void CopyHeld(const TypeInfo& type, const void* from, void* to) const
    {
        const HolderAccess& holder = type.Holder();
        const void* const value = holder.Find(from);
        if (!value)
            holder.Clear(to);
        else if (holder.IsAsset)
            type.Assign(from, to);
        else if (type.Kind() == TypeKind::Optional)
            holder.Fill(to, [&](void* copy) {
                Copy(type.Element(), value, copy);
                return true;
            });
        else if (const TypeInfo* held = HeldType(type, from))
            MakeHeld(type, to, *held, [&](void* copy) { Copy(*held, value, copy); });
    }

    void CopyReference(const ReferenceAccess& reference, const void* from, void* to) const
    {
        Living* const object = reference.Find(from);
        // `follow` is never called with null: an empty reference stays empty. An empty function
        // keeps the original object.
        reference.Set(to, object && follow ? follow(object) : object);
    }

    const std::function<Living*(Living*)>& follow;
};

} // namespace

bool AreEqual(const TypeInfo& type, const void* a, const void* b)
{
    switch (type.Kind())
    {
    case TypeKind::Bool:
    case TypeKind::Integer:
    case TypeKind::Enum:
        return std::memcmp(a, b, type.Size()) == 0;
    case TypeKind::Float:
        // Compared as numbers, not bytes: 0.0 equals -0.0, and NaN differs even from itself.
        return type.GetFloat(a) == type.GetFloat(b);
    case TypeKind::Text:
        return *static_cast<const std::string*>(a) == *static_cast<const std::string*>(b);
    case TypeKind::Record:
    case TypeKind::Tuple:
        return AreMembersEqual(type, a, b);
    case TypeKind::List:
        return AreListsEqual(type, a, b);
    case TypeKind::Map:
        return AreMapsEqual(type, a, b);
    case TypeKind::Optional:
    case TypeKind::Pointer:
        return AreHeldEqual(type, a, b);
    case TypeKind::Reference:
        return type.Reference().Find(a) == type.Reference().Find(b);
    case TypeKind::Bindable:
        // Copying leaves bindables alone, so they must not make a copied record differ from its
        // original.
        return true;
    case TypeKind::Other:
        return type.IsSame(a, b);
    }
    return false;
}

void CopyValue(const TypeInfo& type, const void* from, void* to, const std::function<Living*(Living*)>& follow)
{
    ValueCopier(follow).Copy(type, from, to);
}

void DropAssets(const TypeInfo& type, void* value)
{
    if (type.IsTrivial() || type.Kind() == TypeKind::Text) return;
    switch (type.Kind())
    {
    case TypeKind::Record:
    case TypeKind::Tuple:
        for (const Member& member : type.Members())
            DropAssets(member.Type(), member.Address(value));
        break;
    case TypeKind::Optional:
    case TypeKind::Pointer:
        // Clears whatever is held, owned values as well as assets, so nothing inside needs a walk
        // of its own.
        type.Holder().Clear(value);
        break;
    case TypeKind::List:
        if (type.List().Length == 0) type.List().Fill(value, 0, [](std::size_t, void*) { return false; });
        break;
    case TypeKind::Map:
        type.Map().Fill(value, 0, [](std::size_t, void*, void*) { return false; });
        break;
    default:
        break;
    }
}

const TypeInfo* HeldType(const TypeInfo& pointer, const void* holder)
{
    // Must come first: DynamicType is set for pointers only.
    if (pointer.Kind() == TypeKind::Optional) return &pointer.Element();
    const std::type_info& id = pointer.Holder().DynamicType(holder);
    // The declared class is found without being registered; any other must be in the registry.
    // Both callers above ask only after Find has given a value.
    return id == pointer.Element().Id() ? &pointer.Element() : TypeRegistry::Current().Find(id);
}

// Runs `fill` before Adopt in both branches: if it throws, the holder keeps what it had, and the
// new object is freed by its local owner.
bool MakeHeld(const TypeInfo& pointer, void* holder, const TypeInfo& held, const std::function<void(void*)>& fill)
{
    const HolderAccess& access = pointer.Holder();
    // Tells where the declared part begins within the new object. With an offset of 16, an object
    // at 1000 is filled from 1000 but adopted at 1016.
    const std::optional<std::ptrdiff_t> offset = held.OffsetOf(pointer.Element());
    if (!offset) return false;
    if (access.IsShared)
    {
        const std::shared_ptr<void> object = held.Make();
        if (!object) return false;
        fill(object.get());
        // The place may lie inside the object, so the owner goes along to keep the whole of it
        // alive.
        access.Adopt(holder, static_cast<std::byte*>(object.get()) + *offset, object);
        return true;
    }
    TypeInfo::Owned object = held.New();
    if (!object) return false;
    fill(object.get());
    // From release() on, the unique pointer in the holder is the owner, so no shared owner is
    // passed.
    access.Adopt(holder, static_cast<std::byte*>(object.release()) + *offset, nullptr);
    return true;
}

} // namespace Engine
