/*
 * Answers questions about a type at run time from the tables that TypeBuilder has filled. Lookups
 * go through short lists in order and return a pointer into the table, or null when nothing fits;
 * MemberAt throws instead. Numbers and enums are read and written as raw bytes, with std::int64_t
 * or double as the common form. New and Make create objects through the stored functions, and
 * OffsetOf finds how two classes are related.
 */
#include "engine/data/TypeInfo.h"

#include "engine/core/ClassName.h"
#include "engine/core/Errors.h"
#include "engine/core/Living.h"
#include "engine/data/TypeOf.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <fmt/format.h>
#include <map>
#include <mutex>

namespace Engine
{

namespace
{

// Looks for the last dot before any template argument, so that "Engine.List<Game.Item>" becomes
// "List<Game.Item>" and not "Item>".
std::string ShortName(const std::string& dotted)
{
    const std::size_t end = std::min(dotted.find('<'), dotted.size());
    const std::size_t dot = dotted.rfind('.', end);
    return dot == std::string::npos ? dotted : dotted.substr(dot + 1);
}

// ASCII letters alone, whatever the C locale is.
char AsCapital(char letter)
{
    return letter >= 'a' && letter <= 'z' ? static_cast<char>(letter - 'a' + 'A') : letter;
}

// Copies the bytes, because the object there may be of another type, such as an enum, and must not
// be read through a pointer to T.
template <class T>
T Load(const void* address)
{
    T value;
    std::memcpy(&value, address, sizeof(T));
    return value;
}

// Refuses a value that T can't hold and leaves the memory as it was: 300 does not fit into
// std::uint8_t.
template <class T>
bool Store(void* address, std::int64_t value)
{
    if (!std::in_range<T>(value)) return false;
    const T stored = static_cast<T>(value);
    std::memcpy(address, &stored, sizeof(T));
    return true;
}

} // namespace

std::string DottedName(const std::type_info& id)
{
    std::string name = FullClassName(id);
    // The longer part has to go first, since replacing "::" would break it up. "Engine::(anonymous
    // namespace)::Item" becomes "Engine::Item" and then "Engine.Item".
    for (const std::string_view part : {"(anonymous namespace)::", "::"})
        for (std::size_t at = 0; (at = name.find(part, at)) != std::string::npos;)
            name.replace(at, part.size(), part == "::" ? "." : "");
    return name;
}

std::string Member::AuthoredKey() const
{
    std::string key(Key);
    key[0] = AsCapital(key[0]);
    return key;
}

// Compares with AuthoredKey without making a string. For the key "maxSpeed" just "MaxSpeed"
// matches, and neither "maxSpeed" nor "Maxspeed" does.
bool Member::HasAuthoredKey(std::string_view key) const
{
    return key.size() == Key.size() && key[0] == AsCapital(Key[0]) && key.substr(1) == Key.substr(1);
}

std::vector<const void*> ListAccess::Elements(const void* list) const
{
    std::vector<const void*> elements;
    elements.reserve(Count(list));
    Each(list, [&](std::size_t, const void* element) {
        elements.push_back(element);
        return true;
    });
    return elements;
}

std::vector<MapAccess::Entry> MapAccess::Entries(const void* map) const
{
    std::vector<Entry> entries;
    entries.reserve(Count(map));
    Each(map, [&](std::size_t, const void* key, const void* value) {
        entries.push_back({key, value});
        return true;
    });
    return entries;
}

TypeInfo::TypeInfo(const std::type_info& id, std::size_t size) : id(&id), size(size), fullName(DottedName(id))
{
    name = ShortName(fullName);
}

std::span<const Member> TypeInfo::Members() const
{
    return members;
}

std::span<const Action> TypeInfo::Actions() const
{
    return actions;
}

std::span<const TypeInfo* const> TypeInfo::Bases() const
{
    return bases;
}

std::span<const EnumValue> TypeInfo::Values() const
{
    return values;
}

const Member* TypeInfo::FindMember(std::string_view name) const
{
    const auto found = std::ranges::find(members, name, &Member::Name);
    return found == members.end() ? nullptr : &*found;
}

const Member* TypeInfo::FindKey(std::string_view key) const
{
    // Present keys of all members go before former ones. If a member gave up a key and another
    // uses it now, the key belongs to the new owner.
    for (const Member& member : members)
        if (member.Key == key) return &member;
    for (const Member& member : members)
        if (std::ranges::find(member.FormerKeys, key) != member.FormerKeys.end()) return &member;
    return nullptr;
}

const Member* TypeInfo::FindAuthored(std::string_view key) const
{
    const auto found = std::ranges::find_if(members, [&](const Member& member) { return member.HasAuthoredKey(key); });
    return found == members.end() ? nullptr : &*found;
}

const Member* TypeInfo::MainMember() const
{
    const auto found = std::ranges::find(members, true, &Member::IsMain);
    return found == members.end() ? nullptr : &*found;
}

const Member& TypeInfo::MemberAt(std::size_t offset) const
{
    const auto found = std::ranges::find(members, offset, &Member::Offset);
    if (found == members.end())
        throw InvalidOperationError(fmt::format("The description of {} lacks a member that is marked.", name));
    return *found;
}

const Action* TypeInfo::FindAction(std::string_view name) const
{
    const auto found = std::ranges::find(actions, name, &Action::Name);
    return found == actions.end() ? nullptr : &*found;
}

// How far to move a pointer to this type to reach its `base` part; empty when the classes are
// unrelated. Different types that are not both polymorphic also give an empty result, for they
// lack the functions that throw and catch.
std::optional<std::ptrdiff_t> TypeInfo::OffsetOf(const TypeInfo& base) const
{
    if (base == *this) return 0;
    if (!throwPointer || !base.catchPointer) return std::nullopt;

    // Only the exception machinery knows how any class relates to any other. It is slow, so the answers are kept.
    static std::mutex mutex;
    static std::map<std::pair<const TypeInfo*, const TypeInfo*>, std::optional<std::ptrdiff_t>> answers;
    const std::scoped_lock lock(mutex);
    // A new entry starts out empty and stays so when nothing is caught, so "unrelated" is
    // remembered as well and no pair is thrown twice.
    const auto [answer, isNew] = answers.try_emplace({this, &base});
    if (isNew)
    {
        // No object is needed, just an address other than null: if the handler gets 65552 for
        // 65536, the base lies at 16.
        constexpr std::uintptr_t somewhere = 1 << 16;
        if (void* found = base.catchPointer(throwPointer, reinterpret_cast<void*>(somewhere)))
            answer->second = static_cast<std::ptrdiff_t>(reinterpret_cast<std::uintptr_t>(found) - somewhere);
    }
    return answer->second;
}

const EnumValue* TypeInfo::FindValue(std::int64_t value) const
{
    const auto found = std::ranges::find(values, value, &EnumValue::Value);
    return found == values.end() ? nullptr : &*found;
}

const EnumValue* TypeInfo::FindValue(std::string_view name) const
{
    const auto found = std::ranges::find(values, name, &EnumValue::Name);
    return found == values.end() ? nullptr : &*found;
}

std::int64_t TypeInfo::GetInteger(const void* address) const
{
    switch (size)
    {
    case 1:
        return isSigned ? Load<std::int8_t>(address) : Load<std::uint8_t>(address);
    case 2:
        return isSigned ? Load<std::int16_t>(address) : Load<std::uint16_t>(address);
    case 4:
        // Without the cast both sides would meet as std::uint32_t, and -1 would come out as
        // 4294967295.
        return isSigned ? std::int64_t(Load<std::int32_t>(address)) : Load<std::uint32_t>(address);
    default:
        return Load<std::int64_t>(address);
    }
}

// False when the value does not fit the size and sign of the type, such as -1 for an unsigned one;
// the memory is then unchanged.
bool TypeInfo::SetInteger(void* address, std::int64_t value) const
{
    switch (size)
    {
    case 1:
        return isSigned ? Store<std::int8_t>(address, value) : Store<std::uint8_t>(address, value);
    case 2:
        return isSigned ? Store<std::int16_t>(address, value) : Store<std::uint16_t>(address, value);
    case 4:
        return isSigned ? Store<std::int32_t>(address, value) : Store<std::uint32_t>(address, value);
    default:
        return isSigned ? Store<std::int64_t>(address, value) : Store<std::uint64_t>(address, value);
    }
}

double TypeInfo::GetFloat(const void* address) const
{
    return size == sizeof(float) ? Load<float>(address) : Load<double>(address);
}

void TypeInfo::SetFloat(void* address, double value) const
{
    const float single = static_cast<float>(value);
    // Copies from whichever variable has the width of the type, so a float gets the rounded value
    // and not half of a double.
    std::memcpy(address, size == sizeof(float) ? static_cast<const void*>(&single) : &value, size);
}

std::shared_ptr<void> TypeInfo::Make() const
{
    // Gives up the ownership that New returned, since the shared pointer below takes over the
    // deleting.
    void* object = New().release();
    if (!object) return nullptr;
    if (!living) return std::shared_ptr<void>(object, destroy);
    // Living objects are told who keeps them, and only a pointer of their own type tells them.
    const auto deleter = [this, object](Living*) { destroy(object); };
    // Shares the count of the inner pointer but points to the start of the object, which is what
    // users of a void pointer cast back from.
    return std::shared_ptr<void>(std::shared_ptr<Living>(living(object), deleter), object);
}

TypeInfo::Owned TypeInfo::New() const
{
    return Owned(create ? create() : nullptr, destroy);
}

std::vector<const TypeInfo*> TypeInfo::Needs() const
{
    std::vector<const TypeInfo*> types;
    // The types are stored as functions, so their tables are built no earlier than they are asked
    // for.
    for (const auto typeOf : needs)
        types.push_back(&typeOf());
    return types;
}

// A value without a name is written as its number, which ParseEnum reads back.
std::string EnumName(const TypeInfo& type, std::int64_t value)
{
    const EnumValue* known = type.FindValue(value);
    return known ? std::string(known->Name) : std::to_string(value);
}

// Gives the Text of the value, which ParseEnum does not look for; use EnumName for what has to be
// read again.
std::string EnumText(const TypeInfo& type, std::int64_t value)
{
    const EnumValue* known = type.FindValue(value);
    return known ? std::string(known->Text) : std::to_string(value);
}

std::optional<std::int64_t> ParseEnum(const TypeInfo& type, std::string_view text)
{
    if (const EnumValue* known = type.FindValue(text)) return known->Value;
    std::int64_t value = 0;
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    // The number has to fill the whole text: "12" is accepted, while "12x" and an empty text are
    // not. It need not belong to a known value.
    if (error != std::errc() || stop != end) return std::nullopt;
    return value;
}

} // namespace Engine
