/*
 * Converts values whose types are known only at run time. Fits judges two types without a value,
 * CopyTo converts an actual one, and their cases match, so a change to one needs the same in the
 * other. Readable values become text through ToText, an optional takes whatever its element takes,
 * and pointers and references are set from the object that the value holds.
 */
#include "engine/ui/binding/BoundValue.h"

#include "engine/core/Math.h"
#include "engine/core/Text.h"
#include "engine/data/TextContent.h"
#include "engine/data/TypeRegistry.h"
#include "engine/data/Values.h"

namespace Engine
{

namespace
{

bool IsCounted(const TypeInfo& type) // in whole numbers
{
    return type.Kind() == TypeKind::Integer || type.Kind() == TypeKind::Enum;
}

bool IsNumber(const TypeInfo& type)
{
    return IsCounted(type) || type.Kind() == TypeKind::Float;
}

// These are the types that ToText has cases for; one that is added only here would show as empty
// text.
bool IsReadable(const TypeInfo& type)
{
    return IsNumber(type) || type.Kind() == TypeKind::Bool || type.Kind() == TypeKind::Text ||
           type == TypeOf<LocalizedString>();
}

bool HoldsObject(const TypeInfo& type)
{
    return type.Kind() == TypeKind::Pointer || type.Kind() == TypeKind::Reference;
}

void CopyNumber(const TypeInfo& from, const void* value, const TypeInfo& to, void* result)
{
    // Both types must be numbers: whatever isn't counted is read or written as a float.
    if (to.Kind() == TypeKind::Float)
        to.SetFloat(result, IsCounted(from) ? static_cast<double>(from.GetInteger(value)) : from.GetFloat(value));
    else
        to.SetInteger(result, IsCounted(from) ? from.GetInteger(value) : ToInt32(from.GetFloat(value)));
}

/// Points a shared pointer to the object, whose class may be derived from the declared one.
bool Share(const TypeInfo& pointer, void* holder, const std::shared_ptr<Living>& object)
{
    // An empty pointer is a value too: it clears the holder and counts as success.
    if (!object)
    {
        pointer.Holder().Clear(holder);
        return true;
    }
    Living& living = *object;
    // The object's actual class decides, not the declared one, so a pointer to a base can fill one
    // to a derived class if the object is of that class. An unregistered class always fails.
    const TypeInfo* held = TypeRegistry::Current().Find(typeid(living));
    const std::optional<std::ptrdiff_t> offset = held ? held->OffsetOf(pointer.Element()) : std::nullopt;
    if (!offset || !pointer.Holder().IsShared) return false;
    // The cast gives the start of the whole object, and the offset leads from there to the
    // declared class within it.
    pointer.Holder().Adopt(holder, static_cast<std::byte*>(dynamic_cast<void*>(&living)) + *offset, object);
    return true;
}

} // namespace

bool BoundValue::Fits(const TypeInfo& from, const TypeInfo& to)
{
    const bool showsText = to.Kind() == TypeKind::Text || to == TypeOf<TextContent>();
    if (from == to || (IsNumber(from) && IsNumber(to)) || (showsText && IsReadable(from))) return true;
    if (to.Kind() == TypeKind::Optional) return Fits(from, to.Element());
    // Either direction will do, since a pointer to a base may hold the derived class. Only CopyTo,
    // which sees the object, can tell, so it may still return false where this says true.
    return HoldsObject(from) && HoldsObject(to) && (from.Element().Is(to.Element()) || to.Element().Is(from.Element()));
}

bool BoundValue::CopyTo(const TypeInfo& type, void* to) const
{
    // Without a value the target stays untouched, and the caller chooses what to show instead.
    if (!Address) return false;
    // The order counts. Equal types come first, pointers ahead of the rest because they are
    // assigned and don't go through CopyValue. An optional calls this again for its element: the
    // integer 7 for an optional float ends in CopyNumber and fills it with 7.0.
    if (type.Kind() == TypeKind::Pointer && *Type == type)
        type.Assign(Address, to);
    else if (*Type == type)
        CopyValue(type, Address, to);
    else if (IsNumber(*Type) && IsNumber(type))
        CopyNumber(*Type, Address, type, to);
    else if (type.Kind() == TypeKind::Text && IsReadable(*Type))
        *static_cast<std::string*>(to) = ToText();
    else if (type == TypeOf<TextContent>() && IsReadable(*Type))
        *static_cast<TextContent*>(to) = *Type == TypeOf<LocalizedString>()
                                             ? TextContent(*static_cast<const LocalizedString*>(Address))
                                             : TextContent(ToText());
    else if (type.Kind() == TypeKind::Optional)
        return type.Holder().Fill(to, [&](void* value) { return CopyTo(type.Element(), value); });
    else if (type.Kind() == TypeKind::Pointer && HoldsObject(*Type))
        return Share(type, to, Object);
    else if (type.Kind() == TypeKind::Reference && HoldsObject(*Type))
        return type.Reference().Set(to, Object.get());
    else
        return false;
    return true;
}

std::string BoundValue::ToText() const
{
    if (!Address) return {};
    switch (Type->Kind())
    {
    case TypeKind::Text:
        return *static_cast<const std::string*>(Address);
    case TypeKind::Bool:
        return PatternValue(*static_cast<const bool*>(Address)).Text();
    case TypeKind::Integer:
        return Engine::ToText(Type->GetInteger(Address));
    case TypeKind::Enum:
        return EnumText(*Type, Type->GetInteger(Address));
    case TypeKind::Float:
        // A float is formatted as a float, because widened to double 0.1f becomes 0.10000000149
        // and could show those digits.
        if (Type->Size() == sizeof(float)) return Engine::ToText(*static_cast<const float*>(Address));
        return Engine::ToText(Type->GetFloat(Address));
    default:
        return *Type == TypeOf<LocalizedString>() ? static_cast<const LocalizedString*>(Address)->ToText() : "";
    }
}

} // namespace Engine
