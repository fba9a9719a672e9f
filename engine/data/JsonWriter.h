#pragma once

#include "engine/data/Json.h"

#include <boost/json/value.hpp>
#include <unordered_map>

namespace Engine
{

/// Makes the compact text of a described value, or of a tree.
class JsonWriter
{
public:
    explicit JsonWriter(const Json& dialect) : dialect(dialect) {}

    void Write(const TypeInfo& type, const void* from);
    void Write(const JsonValue& tree);

    std::string Take() { return std::move(text); }

    /// See WriteAuthored. Without it assets are written whole, and references can't be written.
    std::function<std::string(const Living& object)> NameOf;

private:
    using Initial = const void*; // the same value in a fresh record, or null when nothing is left out

    void Write(const TypeInfo& type, const void* from, Initial initial);
    static bool IsShared(const TypeInfo& type);
    void WriteName(const TypeInfo& type, const void* from);
    void WriteMembers(const TypeInfo& type, const void* from, Initial initial);
    void WriteMember(const Member& member, const void* from, Initial initial, char& separator);
    void WriteSnakeName(std::string_view name);
    void WriteTuple(const TypeInfo& type, const void* from);
    void WriteList(const TypeInfo& type, const void* from);
    void WriteMap(const TypeInfo& type, const void* from);
    void WriteHeld(const TypeInfo& type, const void* from);
    void WriteFragment(const JsonText& fragment);
    void WriteEnum(const TypeInfo& type, const void* from);
    void WriteKey(const TypeInfo& type, const void* key);

    void WriteInteger(std::int64_t value);
    void WriteInteger(std::uint64_t value);
    template <class Number>
    void WriteFloat(Number value);
    void WriteText(std::string_view value);
    void WriteEscape(char c);

    bool IsLeftOut(const TypeInfo& type, const void* from, Initial initial) const;
    Initial FreshValue(const TypeInfo& type);

    const Json& dialect;
    std::string text;
    std::unordered_map<const TypeInfo*, TypeInfo::Owned> freshValues;
};

} // namespace Engine
