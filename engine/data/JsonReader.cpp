/*
 * Fills C++ values from a parsed JSON tree, guided by the tables of their types. Read picks the
 * way for one value and calls itself for whatever lies inside it. Enter puts a step on a chain
 * that lives on the stack, so Fail can tell the path and the line of the value in hand when it
 * throws. Where the dialect keeps going, Try catches the fault around a member, list element or
 * map entry and hands it to Report; elsewhere the first fault ends the reading.
 */
#include "engine/data/JsonReader.h"

#include "engine/core/Log.h"
#include "engine/data/Suggest.h"
#include "engine/data/TypeRegistry.h"
#include "engine/data/Values.h"

#include <boost/json/array.hpp>
#include <boost/json/object.hpp>
#include <boost/json/string.hpp>
#include <cmath>
#include <fmt/format.h>

namespace Engine
{

namespace json = boost::json;

// Only a reference to the dialect and a view of the text are kept, so both must outlive the
// reader.
JsonReader::JsonReader(const Json& dialect, std::string_view text, std::vector<JsonError>* faults)
    : dialect(dialect), text(text), faults(faults)
{}

TextPlace JsonReader::Place() const
{
    if (text.empty()) return {};
    // Finding places means walking the whole text, so it waits for the first fault, and later ones
    // share the result.
    if (!places) places = std::make_unique<const JsonPlaces>(text);
    return places->Find(last);
}

void JsonReader::Fail(std::string message, std::string_view meant) const
{
    // The place comes from `last`, so this has to run while the step of the faulty value is still
    // entered. The throw then unwinds the steps.
    const TextPlace place = Place();
    throw JsonError(std::move(message), JsonStep::Path(last), place.Line, place.Column, meant);
}

void JsonReader::Report(const JsonError& fault)
{
    if (faults)
        faults->push_back(fault);
    else
        Log::Error(fault.Sentence());
}

// The order matters: a derived class is asked first, then the type's own form, then the short
// forms, then null, and the kind comes last. A type with a form of its own therefore gets nulls
// too and never reaches the switch.
void JsonReader::Read(const JsonValue& from, const TypeInfo& type, void* to)
{
    if (dialect.HasShortForms && ReadOtherwise(from, type, to)) return;
    if (const JsonForm& form = dialect.FormOf(type); form.Read) return Guard([&] { form.Read(from, to); });
    if (dialect.HasShortForms && ReadShort(from, type, to)) return;
    if (from.is_null() && !last && type.Kind() == TypeKind::Record)
        return ReadMembers({}, type, to); // a whole text that says nothing still has to be a good one
    // Where ReadNull declines, the null goes on to the switch and fails there like any other wrong
    // value, for example with "Expected an integer".
    if (from.is_null() && ReadNull(type, to)) return;

    switch (type.Kind())
    {
    case TypeKind::Bool:
        if (!from.is_bool()) Fail("Expected true or false");
        *static_cast<bool*>(to) = from.get_bool();
        break;
    case TypeKind::Text:
        if (!from.is_string()) Fail("Expected a text");
        static_cast<std::string*>(to)->assign(from.get_string().data(), from.get_string().size());
        break;
    case TypeKind::Record:
        if (!from.is_object()) Fail("Expected an object");
        ReadMembers(from.get_object(), type, to);
        break;
    case TypeKind::Optional:
        ReadOptional(from, type, to);
        break;
    case TypeKind::Integer:
        ReadInteger(from, type, to);
        break;
    case TypeKind::Float:
        ReadFloat(from, type, to);
        break;
    case TypeKind::Enum:
        ReadEnum(from, type, to);
        break;
    case TypeKind::Tuple:
        ReadTuple(from, type, to);
        break;
    case TypeKind::List:
        ReadList(from, type, to);
        break;
    case TypeKind::Map:
        ReadMap(from, type, to);
        break;
    case TypeKind::Pointer:
        ReadPointer(from, type, to);
        break;
    case TypeKind::Reference:
        ReadReference(from, type, to);
        break;
    case TypeKind::Bindable:
    case TypeKind::Other:
        Fail("This can't be read from a text");
    }
}

void JsonReader::ReadMembers(const json::object& from, const TypeInfo& type, void* to)
{
    const std::span<const Member> members = type.Members();
    std::size_t expected = 0; // texts mostly keep the declared order
    for (const auto& [key, value] : from)
    {
        // The guess saves a search. With members A, B, C and the keys A, C, the guess after A is
        // B, so C is searched for; then `expected` is 3, and the check against the size keeps it
        // from reading past the table.
        const Member* member =
            expected < members.size() && IsKey(key, members[expected]) ? &members[expected] : Find(key, type);
        Enter(key, [&] {
            // Each member has a Try of its own, so one that is faulty doesn't keep the following
            // ones from being read.
            Try([&] {
                if (!member)
                    ReadUnknown(key, type);
                else if (value.is_null() && member->IsNotNull)
                    Fail("This can't be null");
                else
                {
                    // Comes before Read, so that a number out of its limits is never stored.
                    if (dialect.HasShortForms) CheckLimits(value, *member);
                    Read(value, member->Type(), member->Address(to));
                }
            });
        });
        // The position is a difference of pointers, so Find must return a member of this same
        // table. An unknown key leaves the guess as it was.
        if (member) expected = static_cast<std::size_t>(member - members.data()) + 1;
    }
    CheckRequired(from, type);
    // Stands outside the Try of the members: a fault of OnRead belongs to the whole record and
    // goes to the nearest Try further out.
    Finish(type, to);
}

// IsKey, Find and KeyOf must agree on which spelling counts. If they differed, a key could be
// accepted when guessed and refused when searched for.
bool JsonReader::IsKey(std::string_view key, const Member& member) const
{
    return dialect.HasCapitals ? member.HasAuthoredKey(key) : member.Key == key;
}

const Member* JsonReader::Find(std::string_view key, const TypeInfo& type) const
{
    return dialect.HasCapitals ? type.FindAuthored(key) : type.FindKey(key);
}

std::string JsonReader::KeyOf(const Member& member) const
{
    return dialect.HasCapitals ? member.AuthoredKey() : std::string(member.Key);
}

void JsonReader::Finish(const TypeInfo& type, void* record) const
{
    Guard([&] { type.OnRead(record); });
}

/// For our own files. What comes from outside is clamped where it is used.
void JsonReader::CheckLimits(const JsonValue& from, const Member& member) const
{
    // What is no number passes here, since Read has its own message for it. Both limits are
    // themselves allowed: with a Least of 1, 1 passes and 0.5 fails.
    if (!from.is_number() || (!member.Least && !member.Most)) return;
    const double value = from.to_number<double>();
    if (member.Least && value < *member.Least) Fail(fmt::format("Expected {} or more", *member.Least));
    if (member.Most && value > *member.Most) Fail(fmt::format("Expected {} at most", *member.Most));
}

void JsonReader::ReadUnknown(std::string_view key, const TypeInfo& type) const
{
    // Tags are no members, but they stand among them in the same object, so they mustn't count as
    // unknown.
    if (!dialect.FailsOnUnknown || (dialect.HasTags && (key == "$type" || key == "$name"))) return;
    std::vector<std::string> keys;
    for (const Member& member : type.Members())
        keys.push_back(KeyOf(member));
    // The views are taken once `keys` is complete. Taken while it grew, they could point into
    // strings that have since moved.
    const std::vector<std::string_view> names(keys.begin(), keys.end());
    Fail(fmt::format("There is no member \"{}\"", key), Suggest(key, names));
}

// A null counts as missing, and a former key counts as given. Each absence has its own Try, so
// where the dialect keeps going they are all reported, at the place of the object, as there is no
// key to point at.
void JsonReader::CheckRequired(const json::object& from, const TypeInfo& type)
{
    for (const Member& member : type.Members())
    {
        if (!member.IsRequired) continue;
        const auto isGiven = [&](std::string_view key) {
            const JsonValue* value = from.if_contains(key);
            return value && !value->is_null();
        };
        if (!isGiven(KeyOf(member)) && std::ranges::none_of(member.FormerKeys, isGiven))
            Try([&] { Fail(fmt::format("\"{}\" is missing", KeyOf(member))); });
    }
}

/// Null means absent: what can be empty is emptied, the rest keeps its value. A plain number has no such state.
bool JsonReader::ReadNull(const TypeInfo& type, void* to) const
{
    // True means that the null is dealt with, even where nothing is changed.
    switch (type.Kind())
    {
    case TypeKind::Optional:
    case TypeKind::Pointer:
        type.Holder().Clear(to);
        return true;
    case TypeKind::Reference:
        type.Reference().Set(to, nullptr);
        return true;
    case TypeKind::Text:
    case TypeKind::Record:
    case TypeKind::Tuple:
    case TypeKind::List:
    case TypeKind::Map:
    case TypeKind::Other:
        return true;
    default:
        return false;
    }
}

/// What our own files may say in fewer words.
bool JsonReader::ReadShort(const JsonValue& from, const TypeInfo& type, void* to)
{
    // The type's own short form may decline by returning false; then the general ones below get
    // their turn.
    if (const auto& read = type.Form().ReadShort; read && Guard([&] { return read(from, to); })) return true;
    if (type.Kind() != TypeKind::Record) return false;

    const Member* main = type.MainMember();
    // An object normally spells out the record's members, so only other values go to the main
    // member. If that is a map, an object is taken as its entries, and the record's own keys
    // aren't looked for.
    const bool isMain = main && (!from.is_object() || main->Type().Kind() == TypeKind::Map);
    if (type.IsRow() && from.is_array())
        ReadTuple(from, type, to);
    else if (isMain)
    {
        // The step holds only a view of the key, so the string has to live until Enter returns.
        const std::string key = KeyOf(*main);
        Enter(JsonStep{.Key = key, .IsImplied = true}, [&] { Read(from, main->Type(), main->Address(to)); });
    }
    else
        return false;
    // ReadMembers, which otherwise does this, was passed by. So was its check for required
    // members.
    Finish(type, to);
    return true;
}

void JsonReader::ReadInteger(const JsonValue& from, const TypeInfo& type, void* to) const
{
    // SetInteger gets a signed value, which numbers from 2^63 up don't fit, so they are stored
    // directly. For any other type such a number ends in the fault below.
    if (from.is_uint64() && type.Size() == sizeof(std::uint64_t) && !type.IsSigned())
    {
        *static_cast<std::uint64_t*>(to) = from.get_uint64();
        return;
    }
    if (!from.is_int64()) Fail("Expected an integer");
    if (!type.SetInteger(to, from.get_int64())) Fail("Expected an integer of fewer digits");
}

void JsonReader::ReadFloat(const JsonValue& from, const TypeInfo& type, void* to) const
{
    if (!from.is_number()) Fail("Expected a number");
    const double value = from.to_number<double>();
    // 1e39 is a fine double but lies beyond the largest float, about 3.4e38, and would be stored
    // as infinity.
    if (type.Size() == sizeof(float) && !std::isfinite(static_cast<float>(value))) Fail("Expected a smaller number");
    type.SetFloat(to, value);
}

void JsonReader::ReadEnum(const JsonValue& from, const TypeInfo& type, void* to) const
{
    std::optional<std::int64_t> value;
    if (from.is_int64()) value = from.get_int64();
    if (from.is_string()) value = ParseEnum(type, from.get_string());
    // Numbers and names both end here, so a number that SetInteger refuses is a fault as well.
    // Only a text gets a suggestion.
    if (value && type.SetInteger(to, *value)) return;

    std::vector<std::string_view> names;
    for (const EnumValue& known : type.Values())
        names.push_back(known.Name);
    if (!from.is_string()) Fail(fmt::format("Expected a value of {}", type.Name()));
    const std::string_view name = from.get_string();
    Fail(fmt::format("There is no {} \"{}\"", type.Name(), name), Suggest(name, names));
}

void JsonReader::ReadOptional(const JsonValue& from, const TypeInfo& type, void* to)
{
    // Nothing is caught here: a fault of the value passes through Fill to the nearest Try outside.
    type.Holder().Fill(to, [&](void* value) {
        Read(from, type.Element(), value);
        return true;
    });
}

// Also reads rows, for ReadShort. The position tells which member is meant, so the count must
// match exactly, and one faulty element gives up the rest; those before it are already written.
void JsonReader::ReadTuple(const JsonValue& from, const TypeInfo& type, void* to)
{
    const std::span<const Member> elements = type.Members();
    if (!from.is_array() || from.get_array().size() != elements.size())
        Fail(fmt::format("Expected a list of {} values", elements.size()));
    for (std::size_t i = 0; i < elements.size(); i++)
        Enter(i, [&] { Read(from.get_array()[i], elements[i].Type(), elements[i].Address(to)); });
}

void JsonReader::ReadList(const JsonValue& from, const TypeInfo& type, void* to)
{
    if (!from.is_array()) Fail("Expected a list");
    const json::array& elements = from.get_array();
    const ListAccess& list = type.List();
    // A Length of 0 stands for a list of any size.
    if (list.Length != 0 && elements.size() != list.Length)
        Fail(fmt::format("Expected a list of {} values", list.Length));

    const TypeInfo& element = type.Element();
    // Fill learns from the result whether the element was read. It can be false only where the
    // dialect keeps going; elsewhere the exception leaves Fill.
    list.Fill(to, elements.size(), [&](std::size_t index, void* place) {
        bool isGood = true;
        Enter(index, [&] {
            isGood = Try([&] {
                // Without this, ReadNull would quietly accept a null for a text or a record and
                // leave the element as it was made.
                if (dialect.HasShortForms && elements[index].is_null()) Fail("This can't be null");
                Read(elements[index], element, place);
            });
        });
        return isGood;
    });
}

void JsonReader::ReadMap(const JsonValue& from, const TypeInfo& type, void* to)
{
    if (!from.is_object()) Fail("Expected an object");
    const json::object& entries = from.get_object();
    const TypeInfo& keyType = type.Map().KeyOf();
    const TypeInfo& element = type.Element();
    type.Map().Fill(to, entries.size(), [&](std::size_t index, void* key, void* place) {
        const auto& entry = entries.begin()[index];
        bool isGood = true;
        Enter(entry.key(), [&] {
            isGood = Try([&] {
                // The key comes first: if it is faulty, the value isn't read at all.
                ReadKey(entry.key(), keyType, key);
                Read(entry.value(), element, place);
            });
        });
        return isGood;
    });
}

void JsonReader::ReadKey(std::string_view key, const TypeInfo& type, void* to) const
{
    if (type.Kind() == TypeKind::Text)
    {
        *static_cast<std::string*>(to) = key;
        return;
    }
    const std::optional<std::int64_t> value = ParseEnum(type, key); // of an integer: the number
    if (!value || !type.SetInteger(to, *value)) Fail(fmt::format("Expected a key of the type {}", type.Name()));
}

// Read has dealt with null before this, so what arrives here claims to name an object. A derived
// class that can look objects up overrides it.
void JsonReader::ReadReference(const JsonValue&, const TypeInfo&, void*)
{
    Fail("Only our own files can refer to objects");
}

void JsonReader::ReadPointer(const JsonValue& from, const TypeInfo& type, void* to)
{
    if (type.Holder().IsAsset) Fail("Only our own files can refer to assets");
    ReadOwned(from, type, to);
}

void JsonReader::ReadOwned(const JsonValue& from, const TypeInfo& type, void* to)
{
    const TypeInfo& declared = type.Element();
    const TypeInfo& actual = dialect.HasTags ? FindTagged(from, declared) : declared;
    // The object is read under the pointer's own step, so its members follow directly in the path.
    // A "$type" among them is passed over by ReadUnknown.
    if (!MakeHeld(type, to, actual, [&](void* object) { Read(from, actual, object); }))
        Fail(fmt::format("Nothing says which {} this is", actual.Name()));
}

const TypeInfo& JsonReader::FindTagged(const JsonValue& from, const TypeInfo& declared)
{
    const JsonValue* tag = from.is_object() ? from.get_object().if_contains("$type") : nullptr;
    if (!tag)
    {
        // Without a tag the declared type itself has to be made, which an abstract one doesn't
        // allow.
        if (declared.IsAbstract() || declared.Kind() == TypeKind::Other)
            Fail(fmt::format("Expected a {} with its \"$type\"", declared.Name()));
        return declared;
    }
    if (!tag->is_string()) Fail("Expected the name of a type in \"$type\"");
    const std::string_view name = tag->get_string();
    // "Game.Sword, Game" becomes "Game.Sword". Without a comma, find gives npos and substr keeps
    // the whole name.
    const std::string_view withoutModule = name.substr(0, name.find(','));
    const TypeInfo* type = TypeRegistry::Current().Find(withoutModule);
    // Being registered isn't enough: an object of an unrelated class would end up behind a pointer
    // to the declared one.
    if (type && type->Is(declared)) return *type;

    std::vector<std::string_view> names;
    for (const TypeInfo* known : TypeRegistry::Current().Derived(declared))
        names.push_back(dialect.HasShortForms ? known->Name() : known->FullName());
    // Entered so that the fault points at the tag and not at the whole object.
    Enter("$type", [&] {
        Fail(fmt::format("There is no {} \"{}\"", declared.Name(), withoutModule), Suggest(withoutModule, names));
    });
    // Fail leaves by an exception, which the compiler can't see through Enter. If it ever
    // returned, this would be undefined behavior.
    std::unreachable();
}

} // namespace Engine
