#pragma once

#include "engine/core/Errors.h"
#include "engine/data/TypeOf.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

/// What is wrong with a text, in a full sentence, and where.
class JsonError : public InvalidDataError
{
public:
    /// A full sentence is made of the message, "Expected an integer", and the path. One that ends with a dot stands as
    /// it is.
    explicit JsonError(std::string message, std::string path = {}, int line = 0, int column = 0,
                       std::string_view meant = {});

    const std::string& Message() const { return message; }

    const std::string& Path() const { return path; } // "Entries[0].BaseHealth"; empty at the top

    int Line() const { return line; } // from 1; 0 when unknown

    int Column() const { return column; }

    const std::string& Meant() const { return meant; } // the name that a misspelt one resembles, if there is one

private:
    std::string message, path, meant;
    int line, column;
};

/// How texts are read and written. The dialects below are values: copy one to change it, or to give a type another
/// shape.
///
///     auto document = ReadJson<RemoteShootingConfigData>(text, Json::Tagged);
///     std::string save = WriteJson(record, Json::Save);
class Json
{
public:
    static const Json Save;     // save records
    static const Json Plain;    // envelopes and messages
    static const Json Tagged;   // remote documents whose polymorphic members carry "$type"
    static const Json Strict;   // remote documents that may hold nothing unknown
    static const Json Report;   // what analytics receive: {"player_level":3}
    static const Json Authored; // our own files: "$type" by short name, short forms of many values

    /// What follows a type's name in a tag: "KV.Restrictions.BoolRestriction, Game". Ignored on reading.
    static constexpr std::string_view Module = "Game";

    enum class Leaves
    {
        Nothing, // what is absent is written as null
        Absent,  // members without a value
        Initial  // members equal to those of a fresh record
    };

    bool FailsOnUnknown = false;  // a member that the record lacks fails the text; otherwise it is ignored
    bool HasTags = false;         // polymorphic members carry "$type"
    bool KeepsGoing = false;      // a faulty member is reported and keeps its initial value
    bool NumbersForEnums = false; // written by number; both are read
    bool HasSnakeNames = false;   // PlayerLevel is written as "player_level", unless its key is marked
    bool HasCapitals = false;     // members are spelt with a capital, whatever their key is
    bool HasShortForms = false;   // [1, 4] for a vector, "#ff8800" for a colour, a plain value for the main member
    Leaves LeavesOut = Leaves::Nothing;

    /// Gives T, as a member or an element is declared, a shape of its own. An Error that leaves `read` is reported with
    /// its sentence. Where a function is null, T's usual shape stays.
    template <class T>
    void Convert(std::function<void(const JsonValue& from, T& to)> read,
                 std::function<void(const T& from, JsonValue& to)> write)
    {
        forms.emplace_back(&TypeOf<T>(), JsonForm::Of<T>(std::move(read), std::move(write)));
    }

    /// The converter of a type; without one, the shape that the type itself has marked, which may be empty.
    const JsonForm& FormOf(const TypeInfo& type) const
    {
        for (const auto& [converted, form] : forms)
            if (*converted == type) return form;
        return type.Form();
    }

private:
    std::vector<std::pair<const TypeInfo*, JsonForm>> forms;
};

void ReadJson(std::string_view text, const Json& dialect, const TypeInfo& type, void* value,
              std::vector<JsonError>* faults = nullptr);
void ReadTree(const JsonValue& tree, const Json& dialect, const TypeInfo& type, void* value);
std::string WriteJson(const Json& dialect, const TypeInfo& type, const void* value);
std::string Redacted(std::string_view text, const TypeInfo& type);

/// Rules of all dialects: reading starts from a fresh record, so what is absent keeps its initial value; a list
/// replaces the whole list. Null means absent, but is a fault for a plain number, flag or enum, and in lists of our own
/// files. An integer takes an integer token that fits and nothing else. Maps keep their order.
///
/// Throws JsonError. Where the dialect keeps going, faults of single members are added to `faults`, or logged without
/// one. From any thread.
template <class T>
T ReadJson(std::string_view text, const Json& dialect, std::vector<JsonError>* faults = nullptr)
{
    T value{};
    ReadJson(text, dialect, TypeOf<T>(), &value, faults);
    return value;
}

/// The same from a tree, for converters that read a part of their value. Paths begin at the part.
template <class T>
T ReadTree(const JsonValue& tree, const Json& dialect)
{
    T value{};
    ReadTree(tree, dialect, TypeOf<T>(), &value);
    return value;
}

/// Compact, members in declared order.
template <class T>
std::string WriteJson(const T& value, const Json& dialect)
{
    return WriteJson(dialect, TypeOf<T>(), &value);
}

/// The way our own files say it, for people. `nameOf` gives what stands in place of a shared asset, and of an object
/// that is referred to.
std::string WriteAuthored(const TypeInfo& type, const void* value,
                          const std::function<std::string(const Living& object)>& nameOf);

/// Exactly one value and nothing after it; throws JsonError. Numbers are exact to the last bit.
JsonValue ParseTree(std::string_view text);
std::string WriteTree(const JsonValue& tree);

/// The text with *** in place of all values of T's secret members, also when it doesn't parse: for quoting refused
/// documents in a log.
template <class T>
std::string Redacted(std::string_view text)
{
    return Redacted(text, TypeOf<T>());
}

/// A ready piece of JSON, written as it stands. A text that isn't valid JSON is written as a string.
struct JsonText
{
    std::string Text;

    bool operator==(const JsonText&) const = default;

    static void Mark(Marks<JsonText>& marks);
};

} // namespace Engine
