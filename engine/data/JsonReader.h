#pragma once

#include "engine/data/Json.h"
#include "engine/data/JsonPlaces.h"

#include <boost/json/value.hpp>

namespace Engine
{

/// What the parser accepts beyond plain JSON, and how deep it goes.
struct ParseOptions
{
    bool HasComments = false; // and trailing commas
    int Depth = 64;
    std::vector<const char*>* Repeats =
        nullptr; // takes the places of keys that an object has twice; the last one counts
};

/// Numbers are exact, which those of Boost's own parser are not. The tree's memory comes from `storage`.
JsonValue ParseTree(std::string_view text, const ParseOptions& options, boost::json::storage_ptr storage = {});

/// Fills described values from a tree, by their tables. Files of our own and documents from outside both pass through
/// here; what only the former may hold, a derived class reads.
class JsonReader
{
public:
    /// `text` is the document of the tree, for telling lines.
    JsonReader(const Json& dialect, std::string_view text, std::vector<JsonError>* faults = nullptr);
    virtual ~JsonReader() = default;
    JsonReader(const JsonReader&) = delete;
    JsonReader& operator=(const JsonReader&) = delete;

    /// Throws JsonError where the dialect doesn't keep going.
    void Read(const JsonValue& from, const TypeInfo& type, void* to);

    /// Sets the members that the object names; the others keep their values.
    void ReadMembers(const boost::json::object& from, const TypeInfo& type, void* to);

    /// Reads, inside `read`, one member or element further down.
    template <class Function>
    void Enter(std::string_view key, Function read)
    {
        Enter(JsonStep{.Key = key}, read);
    }

    template <class Function>
    void Enter(std::size_t index, Function read)
    {
        Enter(JsonStep{.Index = index}, read);
    }

    /// The fault of the value that is being read: "Expected an integer". The place is added.
    [[noreturn]] void Fail(std::string message, std::string_view meant = {}) const;

    /// Calls `read` and reports its fault where the dialect keeps going. False after a fault.
    template <class Function>
    bool Try(Function read)
    {
        if (!dialect.KeepsGoing)
        {
            read();
            return true;
        }
        try
        {
            read();
            return true;
        }
        catch (const JsonError& fault)
        {
            Report(fault);
            return false;
        }
    }

    /// Calls what knows nothing of the reader: an Error that leaves it becomes a fault of the value.
    template <class Function>
    decltype(auto) Guard(Function function) const
    {
        try
        {
            return function();
        }
        catch (const JsonError& error)
        {
            Fail(error.Message(), error.Meant());
        }
        catch (const Error& error)
        {
            Fail(error.Sentence());
        }
    }

protected:
    /// A chance for our own files to say something else in place of a value. False when it wasn't taken.
    virtual bool ReadOtherwise(const JsonValue&, const TypeInfo&, void*) { return false; }

    virtual void ReadPointer(const JsonValue& from, const TypeInfo& type, void* to);
    virtual void ReadReference(const JsonValue& from, const TypeInfo& type, void* to);

    virtual void Report(const JsonError& fault);

    void ReadOwned(const JsonValue& from, const TypeInfo& type, void* to);

    /// The class that a value names, which must be registered and fit the member. Without a name it is the declared
    /// one.
    const TypeInfo& FindTagged(const JsonValue& from, const TypeInfo& declared);

    const JsonStep* LastStep() const { return last; }

    /// Of the value that is being read; none without the text.
    TextPlace Place() const;

    const Json& dialect;

private:
    bool ReadShort(const JsonValue& from, const TypeInfo& type, void* to);
    bool ReadNull(const TypeInfo& type, void* to) const;
    void ReadInteger(const JsonValue& from, const TypeInfo& type, void* to) const;
    void ReadFloat(const JsonValue& from, const TypeInfo& type, void* to) const;
    void ReadEnum(const JsonValue& from, const TypeInfo& type, void* to) const;
    void ReadOptional(const JsonValue& from, const TypeInfo& type, void* to);
    void ReadTuple(const JsonValue& from, const TypeInfo& type, void* to);
    void ReadList(const JsonValue& from, const TypeInfo& type, void* to);
    void ReadMap(const JsonValue& from, const TypeInfo& type, void* to);
    void ReadKey(std::string_view key, const TypeInfo& type, void* to) const;
    bool IsKey(std::string_view key, const Member& member) const;
    const Member* Find(std::string_view key, const TypeInfo& type) const;
    std::string KeyOf(const Member& member) const;
    void ReadUnknown(std::string_view key, const TypeInfo& type) const;
    void CheckRequired(const boost::json::object& from, const TypeInfo& type);
    void CheckLimits(const JsonValue& from, const Member& member) const;
    void Finish(const TypeInfo& type, void* record) const;

    template <class Function>
    void Enter(JsonStep step, Function&& read)
    {
        step.Outer = last;
        last = &step;

        struct Leave
        {
            JsonReader& reader;

            ~Leave() { reader.last = reader.last->Outer; }
        } leave{*this};

        read();
    }

    std::string_view text;
    std::vector<JsonError>* faults;
    mutable std::unique_ptr<const JsonPlaces> places; // made for the first fault
    const JsonStep* last = nullptr;
};

} // namespace Engine
