/*
 * Turns described values, or ready JSON trees, into text by appending to one string. Write picks
 * the way by the type's form, the dialect and the kind, and the parts call it again for what lies
 * inside. Along with each value may go an initial one of the same type, and members equal to it
 * can be left out. The functions at the end each make a writer for one value and take its text.
 */
#include "engine/data/JsonWriter.h"

#include "engine/core/Text.h"
#include "engine/data/Values.h"

#include <boost/json/array.hpp>
#include <boost/json/object.hpp>
#include <boost/json/string.hpp>
#include <charconv>
#include <cmath>
#include <fmt/format.h>

namespace Engine
{

// The top value is compared with a fresh one of its type, so a dialect that leaves out initial
// values does so from the first level on.
void JsonWriter::Write(const TypeInfo& type, const void* from)
{
    Write(type, from, FreshValue(type));
}

void JsonWriter::Write(const TypeInfo& type, const void* from, Initial initial)
{
    const JsonForm& form = dialect.FormOf(type);
    // The short form wins where the dialect has them and the type offers one. If neither function
    // is set, the kind decides below.
    if (const auto& write = dialect.HasShortForms && form.WriteShort ? form.WriteShort : form.Write)
    {
        // A form gives a tree and not a text, so that quoting and escaping stay in one place.
        JsonValue tree;
        write(from, tree);
        return Write(tree);
    }
    // Rows go out as arrays, which ReadShort takes back.
    if (dialect.HasShortForms && type.IsRow()) return WriteTuple(type, from);
    // Without NameOf, assets are written out like owned objects, and a reference ends in the
    // exception below.
    if (NameOf && IsShared(type)) return WriteName(type, from);
    switch (type.Kind())
    {
    case TypeKind::Bool:
        text += *static_cast<const bool*>(from) ? "true" : "false";
        break;
    case TypeKind::Text:
        WriteText(*static_cast<const std::string*>(from));
        break;
    case TypeKind::Enum:
        WriteEnum(type, from);
        break;
    case TypeKind::Record:
        WriteMembers(type, from, initial);
        break;
    case TypeKind::Tuple:
        WriteTuple(type, from);
        break;
    case TypeKind::List:
        WriteList(type, from);
        break;
    case TypeKind::Map:
        WriteMap(type, from);
        break;
    case TypeKind::Optional:
    case TypeKind::Pointer:
        WriteHeld(type, from);
        break;
    case TypeKind::Integer:
        // The cast picks the unsigned overload: with all 64 bits set, the text is
        // 18446744073709551615 and not -1.
        if (type.IsSigned())
            WriteInteger(type.GetInteger(from));
        else
            WriteInteger(static_cast<std::uint64_t>(type.GetInteger(from)));
        break;
    case TypeKind::Float:
        // As a float, 0.1 is written as 0.1. Widened to a double first, it would become
        // 0.10000000149011612.
        if (type.Size() == sizeof(float))
            WriteFloat(static_cast<float>(type.GetFloat(from)));
        else
            WriteFloat(type.GetFloat(from));
        break;
    default:
        if (type.Id() != typeid(JsonText))
            throw InvalidOperationError(fmt::format("A {} can't be written as JSON.", type.Name()));
        WriteFragment(*static_cast<const JsonText*>(from));
    }
}

bool JsonWriter::IsShared(const TypeInfo& type)
{
    return type.Kind() == TypeKind::Reference || (type.Kind() == TypeKind::Pointer && type.Holder().IsAsset);
}

void JsonWriter::WriteName(const TypeInfo& type, const void* from)
{
    const Living* object = nullptr;
    if (type.Kind() == TypeKind::Reference)
        object = type.Reference().Find(from);
    else if (void* const asset = type.Holder().Find(from))
    {
        const TypeInfo* held = HeldType(type, from); // null for scene objects alone, whose maker derives from them
        // The holder gives an untyped pointer, so the conversion has to go through a type that
        // knows where the Living part lies.
        object = (held ? *held : type.Element()).AsLiving(asset);
    }
    if (object)
        WriteText(NameOf(*object));
    else
        text += "null";
}

void JsonWriter::WriteMembers(const TypeInfo& type, const void* from, Initial initial)
{
    // The first member written takes the brace and leaves a comma for the next. If the brace is
    // still there at the end, nothing was written, and both braces are added at once.
    char separator = '{';
    // Bindables are passed over here because Write would throw for them.
    for (const Member& member : type.Members())
        if (member.Type().Kind() != TypeKind::Bindable)
            WriteMember(member, member.Address(from), initial ? member.Address(initial) : nullptr, separator);
    text += separator == '{' ? "{}" : "}";
}

void JsonWriter::WriteMember(const Member& member, const void* from, Initial initial, char& separator)
{
    const TypeInfo& type = member.Type();
    // Has to come before the separator is used, or a member that is left out would still leave its
    // comma or brace behind.
    if (IsLeftOut(type, from, initial)) return;
    text += std::exchange(separator, ',');
    // Only a key that is the same as the name is converted; one that differs is written as it
    // stands.
    if (dialect.HasSnakeNames && member.Key == member.Name)
        WriteSnakeName(member.Name);
    else
        WriteText(dialect.HasCapitals ? member.AuthoredKey() : std::string(member.Key));
    text += ':';
    // The member's initial value goes along, so a nested record that differs in one member names
    // only that one.
    Write(type, from, initial);
}

// "BaseHealth" becomes "base_health", and each capital counts: "HTTPPort" becomes "h_t_t_p_port".
// Nothing is escaped, so a name mustn't hold quotes or backslashes.
void JsonWriter::WriteSnakeName(std::string_view name)
{
    text += '"';
    for (std::size_t i = 0; i < name.size(); ++i)
    {
        const bool isUpper = name[i] >= 'A' && name[i] <= 'Z';
        if (isUpper && i > 0) text += '_';
        text += isUpper ? static_cast<char>(name[i] - 'A' + 'a') : name[i];
    }
    text += '"';
}

// With Absent only empty optionals and pointers go, whatever the initial value. Otherwise a member
// goes when it equals its initial value: 100 against 100 is left out, 80 is written. The reader
// keeps what isn't named, so a fresh record gets the 100 back by itself. Without an initial value
// everything is written.
bool JsonWriter::IsLeftOut(const TypeInfo& type, const void* from, Initial initial) const
{
    if (dialect.LeavesOut == Json::Leaves::Absent)
        return (type.Kind() == TypeKind::Optional || type.Kind() == TypeKind::Pointer) && !type.Holder().Find(from);
    return initial && AreEqual(type, from, initial);
}

/// What a record of the type starts as. Elements of lists and values of maps are compared with it, member by member.
JsonWriter::Initial JsonWriter::FreshValue(const TypeInfo& type)
{
    if (dialect.LeavesOut != Json::Leaves::Initial || type.Kind() != TypeKind::Record) return nullptr;
    const auto found = freshValues.find(&type);
    // Made once for each type and then shared. Callers hold the pointer while nested values add
    // further types, so it must point to the object itself and not into the map.
    return found != freshValues.end() ? found->second.get()
                                      : freshValues.emplace(&type, type.New()).first->second.get();
}

// No element is left out, even an initial one, since ReadTuple counts them and goes by position.
// Only the members inside a record element can be missing.
void JsonWriter::WriteTuple(const TypeInfo& type, const void* from)
{
    char separator = '[';
    for (const Member& element : type.Members())
    {
        text += std::exchange(separator, ',');
        Write(element.Type(), element.Address(from), FreshValue(element.Type()));
    }
    text += ']';
}

void JsonWriter::WriteList(const TypeInfo& type, const void* from)
{
    const TypeInfo& element = type.Element();
    const Initial initial = FreshValue(element);
    text += '[';
    type.List().Each(from, [&](std::size_t index, const void* value) {
        if (index > 0) text += ',';
        Write(element, value, initial);
        return true;
    });
    text += ']';
}

void JsonWriter::WriteMap(const TypeInfo& type, const void* from)
{
    const TypeInfo& element = type.Element();
    const Initial initial = FreshValue(element);
    text += '{';
    type.Map().Each(from, [&](std::size_t index, const void* key, const void* value) {
        if (index > 0) text += ',';
        WriteKey(type.Map().KeyOf(), key);
        text += ':';
        Write(element, value, initial);
        return true;
    });
    text += '}';
}

// JSON allows only texts as keys, so 7 is written as "7", which ReadKey turns back into the
// number. Enums go by their number here, also where WriteEnum would use the name.
void JsonWriter::WriteKey(const TypeInfo& type, const void* key)
{
    if (type.Kind() == TypeKind::Text) return WriteText(*static_cast<const std::string*>(key));
    text += '"';
    WriteInteger(type.GetInteger(key));
    text += '"';
}

void JsonWriter::WriteHeld(const TypeInfo& type, const void* from)
{
    const void* const value = type.Holder().Find(from);
    if (!value)
    {
        text += "null";
        return;
    }
    const TypeInfo* held = HeldType(type, from);
    const bool isDeclared = held && *held == type.Element();
    // Without a tag the reader would make an object of the declared class, so a derived one is
    // refused rather than written as something else.
    if (!held || (!isDeclared && !dialect.HasTags))
        throw InvalidOperationError(fmt::format("This {} can't be written: its class {}.", type.Element().Name(),
                                                held ? "can't be told without tags" : "isn't registered"));
    const std::size_t start = text.size();
    Write(*held, value, FreshValue(*held));
    if (isDeclared) return;
    const bool isEmpty = std::string_view(text).substr(start) == "{}";
    // The tag is put in afterwards, right behind the opening brace: {"Damage":5} becomes
    // {"$type":"...","Damage":5}, and {} gets no comma. This counts on Write having begun the
    // value with a brace.
    text.insert(start + 1, fmt::format("\"$type\":\"{}, {}\"{}", held->FullName(), Json::Module, isEmpty ? "" : ","));
}

void JsonWriter::WriteEnum(const TypeInfo& type, const void* from)
{
    const std::int64_t value = type.GetInteger(from);
    // A value without a name is written as its number, which ReadEnum accepts too, so it isn't
    // lost.
    const EnumValue* known = dialect.NumbersForEnums ? nullptr : type.FindValue(value);
    if (known)
        WriteText(known->Name);
    else
        WriteInteger(value);
}

void JsonWriter::WriteFragment(const JsonText& fragment)
{
    try
    {
        // Parsed only to see whether it is JSON; the tree is dropped and the fragment's own
        // characters are copied. Anything else becomes a quoted text, as it would otherwise spoil
        // the whole document around it.
        ParseTree(fragment.Text);
        text += fragment.Text;
    }
    catch (const JsonError&)
    {
        WriteText(fragment.Text);
    }
}

// Nothing is left out or renamed here: keys and values go out as the tree has them, whatever the
// dialect.
void JsonWriter::Write(const JsonValue& tree)
{
    char separator;
    switch (tree.kind())
    {
    case boost::json::kind::null:
        text += "null";
        break;
    case boost::json::kind::bool_:
        text += tree.get_bool() ? "true" : "false";
        break;
    case boost::json::kind::int64:
        WriteInteger(tree.get_int64());
        break;
    case boost::json::kind::uint64:
        WriteInteger(tree.get_uint64());
        break;
    case boost::json::kind::double_:
        WriteFloat(tree.get_double());
        break;
    case boost::json::kind::string:
        WriteText(tree.get_string());
        break;
    case boost::json::kind::array:
        separator = '[';
        for (const JsonValue& element : tree.get_array())
        {
            text += std::exchange(separator, ',');
            Write(element);
        }
        text += separator == '[' ? "[]" : "]";
        break;
    case boost::json::kind::object:
        separator = '{';
        for (const auto& [key, value] : tree.get_object())
        {
            text += std::exchange(separator, ',');
            WriteText(key);
            text += ':';
            Write(value);
        }
        text += separator == '{' ? "{}" : "}";
        break;
    }
}

void JsonWriter::WriteInteger(std::int64_t value)
{
    // The longest number, -9223372036854775808, takes 20 characters, so to_chars can't run out of
    // room and its error needs no check.
    char digits[24];
    text.append(digits, std::to_chars(digits, std::end(digits), value).ptr);
}

void JsonWriter::WriteInteger(std::uint64_t value)
{
    char digits[24];
    text.append(digits, std::to_chars(digits, std::end(digits), value).ptr);
}

/// The shortest text that reads back equal, with a sign that it is no integer.
template <class Number>
void JsonWriter::WriteFloat(Number value)
{
    // JSON has no way to write infinity or NaN.
    if (!std::isfinite(value))
    {
        text += "null";
        return;
    }
    char digits[32];
    const std::string_view shortest(digits, std::to_chars(digits, std::end(digits), value).ptr);
    text += shortest;
    // 3 would be read back as an integer, so it becomes 3.0. A text like 1e+30 already shows what
    // it is.
    if (shortest.find_first_of(".e") == std::string_view::npos) text += ".0";
}

/// Names come from strangers: what is no valid text becomes replacement characters, so that the result can be read.
void JsonWriter::WriteText(std::string_view value)
{
    // As signed, the bytes from 0x80 up are negative, so one comparison stops at control
    // characters and at everything beyond ASCII.
    const auto isPlain = [](char c) { return static_cast<signed char>(c) >= ' ' && c != '"' && c != '\\'; };
    text += '"';
    while (!value.empty())
    {
        // Plain runs are copied in one piece; only the character that ends a run is looked at by
        // itself.
        const auto plain = static_cast<std::size_t>(std::ranges::find_if_not(value, isPlain) - value.begin());
        text += value.substr(0, plain);
        value.remove_prefix(plain);
        if (value.empty()) break;

        // TakeCharacter has to take at least one byte off `value`, or the loop wouldn't end.
        if (static_cast<signed char>(value[0]) < 0)
            AppendCharacter(text, TakeCharacter(value));
        else
        {
            WriteEscape(value[0]);
            value.remove_prefix(1);
        }
    }
    text += '"';
}

void JsonWriter::WriteEscape(char c)
{
    switch (c)
    {
    case '"':
        text += "\\\"";
        break;
    case '\\':
        text += "\\\\";
        break;
    case '\n':
        text += "\\n";
        break;
    case '\r':
        text += "\\r";
        break;
    case '\t':
        text += "\\t";
        break;
    case '\b':
        text += "\\b";
        break;
    case '\f':
        text += "\\f";
        break;
    default:
        text += fmt::format("\\u{:04x}", static_cast<unsigned>(c));
    }
}

std::string WriteAuthored(const TypeInfo& type, const void* value,
                          const std::function<std::string(const Living& object)>& nameOf)
{
    JsonWriter writer(Json::Authored);
    // With this set, references and assets are written as names instead of by content.
    writer.NameOf = nameOf;
    writer.Write(type, value);
    return writer.Take();
}

std::string WriteJson(const Json& dialect, const TypeInfo& type, const void* value)
{
    JsonWriter writer(dialect);
    writer.Write(type, value);
    return writer.Take();
}

std::string WriteTree(const JsonValue& tree)
{
    // The writer wants a dialect, but writing a tree never looks at it.
    JsonWriter writer(Json::Plain);
    writer.Write(tree);
    return writer.Take();
}

} // namespace Engine
