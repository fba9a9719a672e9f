#pragma once

#include "engine/core/Bindable.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace boost::json
{
class value;
}

namespace Engine
{

class Living;
class TypeInfo;

/// A JSON value of any shape: Boost.JSON's own. Include <boost/json/value.hpp> to look into it.
using JsonValue = boost::json::value;

/// What a value is, and so which functions of its TypeInfo apply.
enum class TypeKind : std::uint8_t
{
    Bool,
    Integer,
    Float,
    Enum,
    Text,
    Record,    // a described class, held by value
    Tuple,     // a pair or tuple: members in order, named by their number
    Optional,  // a value or none
    List,      // vector, array, OrderedSet
    Map,       // OrderedMap
    Pointer,   // owns a value, whose class may be derived from the declared one, or shares an asset
    Reference, // a Ref to an object that somebody else owns
    Bindable,  // an observable, command or event: for binding by name, never read from files
    Other      // known by name only, unless a converter reads and writes it
};

/// One data member of a described class. What its name and type can't say is marked beside the class: see Marks.
struct Member
{
    std::string_view Name; // as declared
    std::string_view Key;  // in JSON; mostly the name
    std::size_t Offset = 0;
    const TypeInfo& (*TypeOf)() = nullptr;

    std::vector<std::string_view> FormerKeys; // still read
    std::optional<double> Least, Most;
    bool IsRequired = false; // missing or null is a fault
    bool IsNotNull = false;  // may be missing, but not null
    bool IsMain = false;     // set by a plain value that stands in place of the whole record
    bool IsSecret = false;   // never shown to people

    const TypeInfo& Type() const { return TypeOf(); }

    /// The key as our own files spell it: with a capital.
    std::string AuthoredKey() const;
    bool HasAuthoredKey(std::string_view key) const;

    void* Address(void* object) const { return static_cast<std::byte*>(object) + Offset; }

    const void* Address(const void* object) const { return static_cast<const std::byte*>(object) + Offset; }
};

/// A described member function with no or one argument: authored events and debug pages call it by name.
struct Action
{
    std::string_view Name;
    const TypeInfo& (*ArgumentOf)() = nullptr; // null when it takes none
    void (*Function)(void* object, const void* argument) = nullptr;
    std::size_t Offset = 0; // of the class that declares it

    void Call(void* object, const void* argument = nullptr) const
    {
        Function(static_cast<std::byte*>(object) + Offset, argument);
    }
};

struct EnumValue
{
    std::string_view Name;
    std::int64_t Value = 0;
    std::string_view Text; // for people or analytics; the name where nothing else is marked
};

/// How the elements of a list are reached.
struct ListAccess
{
    using Visit = bool(void* context, std::size_t index, const void* element);

    std::size_t (*Count)(const void* list);
    void (*VisitEach)(const void* list, Visit* visit, void* context);
    void (*VisitFresh)(void* list, std::size_t count, Visit* visit, void* context);
    std::size_t Length; // of an array; 0 when it can be any

    /// Calls visit(index, element) until it gives false.
    template <class Function>
    void Each(const void* list, Function visit) const
    {
        VisitEach(list, &Call<Function>, &visit);
    }

    /// Replaces the list by `count` fresh elements, without those for which visit(index, element) gives false.
    template <class Function>
    void Fill(void* list, std::size_t count, Function visit) const
    {
        VisitFresh(list, count, &Call<Function>, &visit);
    }

    std::vector<const void*> Elements(const void* list) const;

private:
    template <class Function>
    static bool Call(void* visit, std::size_t index, const void* element)
    {
        return (*static_cast<Function*>(visit))(index, const_cast<void*>(element));
    }
};

/// How the entries of a map are reached, in their order.
struct MapAccess
{
    struct Entry
    {
        const void* Key;
        const void* Value;
    };

    using Visit = bool(void* context, std::size_t index, Entry entry);

    std::size_t (*Count)(const void* map);
    void (*VisitEach)(const void* map, Visit* visit, void* context);
    void (*VisitFresh)(void* map, std::size_t count, Visit* visit, void* context);
    const TypeInfo& (*KeyOf)();

    /// Calls visit(index, key, value) until it gives false.
    template <class Function>
    void Each(const void* map, Function visit) const
    {
        VisitEach(map, &Call<Function>, &visit);
    }

    /// Replaces the map by `count` fresh entries, without those for which visit(index, key, value) gives false. Of
    /// equal keys the last one counts.
    template <class Function>
    void Fill(void* map, std::size_t count, Function visit) const
    {
        VisitFresh(map, count, &Call<Function>, &visit);
    }

    std::vector<Entry> Entries(const void* map) const;

private:
    template <class Function>
    static bool Call(void* visit, std::size_t index, Entry entry)
    {
        return (*static_cast<Function*>(visit))(index, const_cast<void*>(entry.Key), const_cast<void*>(entry.Value));
    }
};

/// How the value of an optional or of an owning pointer is reached.
struct HolderAccess
{
    using Visit = bool(void* context, void* value);

    void* (*Find)(
        const void* holder); // null when empty; in a pointer, the start of the whole object, whatever its class
    void (*Clear)(void* holder);

    // Optionals only.
    bool (*VisitFresh)(void* holder, Visit* visit, void* context) = nullptr;

    /// Replaces what the optional holds by a fresh value, unless set(value) gives false or throws.
    template <class Function>
    bool Fill(void* holder, Function set) const
    {
        return VisitFresh(holder, [](void* set, void* value) { return (*static_cast<Function*>(set))(value); }, &set);
    }

    // Pointers only.
    const std::type_info& (*DynamicType)(const void* holder) = nullptr;

    /// Points to `place`, which lies in an object that `owner` keeps, or that a unique pointer now owns.
    void (*Adopt)(void* holder, void* place, std::shared_ptr<void> owner) = nullptr;
    bool IsShared = false;
    bool IsAsset = false; // the one object that all share, not a value of its own
};

/// How a Ref is reached.
struct ReferenceAccess
{
    Living* (*Find)(const void* reference);
    bool (*Set)(void* reference, Living* object); // false when the object isn't of the declared type
};

/// The shape in JSON of a type that doesn't follow from its members. All parts may be empty. An Error that leaves
/// `Read` is reported as a fault of the value.
struct JsonForm
{
    template <class T>
    static JsonForm Of(std::function<void(const JsonValue& from, T& to)> read,
                       std::function<void(const T& from, JsonValue& to)> write)
    {
        JsonForm form;
        if (read)
            form.Read = [read = std::move(read)](const JsonValue& from, void* to) { read(from, *static_cast<T*>(to)); };
        if (write)
            form.Write = [write = std::move(write)](const void* from, JsonValue& to) {
                write(*static_cast<const T*>(from), to);
            };
        return form;
    }

    std::function<void(const JsonValue& from, void* to)> Read;
    std::function<void(const void* from, JsonValue& to)> Write;

    /// A shorter way to write the value in our own files; false when it isn't written so.
    std::function<bool(const JsonValue& from, void* to)> ReadShort;
    std::function<void(const void* from, JsonValue& to)> WriteShort;
};

/// The plain table of one type, built once from its description. Everything that reads, writes, binds, shows or checks
/// data is ordinary code over these tables:
///
///     for (const Member& member : TypeOf<IapProduct>().Members())
///         Show(member.Name, member.Type(), member.Address(&product));
///
/// There is one table for each type: comparing them compares types.
class TypeInfo
{
public:
    TypeInfo(const TypeInfo&) = delete;
    TypeInfo& operator=(const TypeInfo&) = delete;

    bool operator==(const TypeInfo& other) const { return this == &other; }

    std::string_view Name() const { return name; } // without namespaces

    /// The name in documents, "KV.Restrictions.BoolRestriction": as registered, or else as declared.
    std::string_view FullName() const { return fullName; }

    TypeKind Kind() const { return kind; }

    const std::type_info& Id() const { return *id; }

    std::size_t Size() const { return size; }

    // Records and tuples.

    /// Those of the bases first, then as declared.
    std::span<const Member> Members() const;

    std::span<const Action> Actions() const;

    std::span<const TypeInfo* const> Bases() const;

    const Member* FindMember(std::string_view name) const;  // by the declared name
    const Member* FindKey(std::string_view key) const;      // by the key in JSON, former ones included
    const Member* FindAuthored(std::string_view key) const; // by the key in our own files
    const Member* MainMember() const;
    const Member& MemberAt(std::size_t offset) const; // throws InvalidOperationError when none is described there
    const Action* FindAction(std::string_view name) const;

    /// Where in an object of this class the given base or interface begins; none when it isn't derived from it. Only
    /// classes with virtual functions know.
    std::optional<std::ptrdiff_t> OffsetOf(const TypeInfo& base) const;

    /// The type itself, or a class derived from `base`.
    bool Is(const TypeInfo& base) const { return OffsetOf(base).has_value(); }

    // Enums.

    std::span<const EnumValue> Values() const;

    const EnumValue* FindValue(std::int64_t value) const;
    const EnumValue* FindValue(std::string_view name) const;

    // Numbers, bools and enums.

    bool IsSigned() const { return isSigned; }

    std::int64_t GetInteger(const void* address) const;
    bool SetInteger(void* address, std::int64_t value) const; // false when it doesn't fit
    double GetFloat(const void* address) const;
    void SetFloat(void* address, double value) const;

    // What holds others.

    bool HasElement() const { return elementOf != nullptr; }

    /// Of an optional, list, map (its values), pointer or reference; of a bindable, what it holds or carries, if
    /// anything; of a record that names a resource, the type to load.
    const TypeInfo& Element() const { return elementOf(); }

    const ListAccess& List() const { return *list; }

    const MapAccess& Map() const { return *map; }

    const HolderAccess& Holder() const { return *holder; }

    const ReferenceAccess& Reference() const { return *reference; }

    /// What stands behind an observable, collection or command; null for a plain event.
    std::shared_ptr<Bindable> BindableAt(const void* address) const { return bindable ? bindable(address) : nullptr; }

    // Objects.

    using Owned = std::unique_ptr<void, void (*)(void*)>;

    /// A fresh one with its initial values; null for a class that can't be made without arguments.
    std::shared_ptr<void> Make() const;
    Owned New() const;

    bool IsAbstract() const { return isAbstract; }

    /// The Living part of an object of this class, or null.
    Living* AsLiving(void* object) const { return living ? living(object) : nullptr; }

    /// Copied like plain memory.
    bool IsTrivial() const { return isTrivial; }

    /// Calls the object's OnRead(), if it has one: all its fields are set.
    void OnRead(void* object) const
    {
        if (onRead) onRead(object);
    }

    /// Of types without members: by their own == and =. Those that have none are never the same and can't be copied.
    bool IsSame(const void* a, const void* b) const { return isSame && isSame(a, b); }

    void Assign(const void* from, void* to) const
    {
        if (assign) assign(from, to);
    }

    const JsonForm& Form() const { return form; }

    /// In our own files, [1, 4] sets the members in their order.
    bool IsRow() const { return isRow; }

    /// Adding this component adds those first.
    std::vector<const TypeInfo*> Needs() const;

    /// A second such component on one object is a fault.
    bool IsOnlyOne() const { return isOnlyOne; }

    /// What a base class has gathered about each registered class derived from it: see TypeRegistry::Add. Null without.
    template <class T>
    const T* Facts() const
    {
        return factsId && *factsId == typeid(T) ? static_cast<const T*>(facts) : nullptr;
    }

private:
    friend class TypeBuilder;
    friend class TypeRegistry;
    friend class TypeMarks;

    TypeInfo(const std::type_info& id, std::size_t size);

    std::string name;
    const std::type_info* id;
    std::size_t size;
    TypeKind kind = TypeKind::Other;
    bool isSigned = false, isOnlyOne = false, isAbstract = false, isTrivial = false, isRow = false;
    JsonForm form;

    std::vector<Member> members;
    std::vector<Action> actions;
    std::vector<const TypeInfo*> bases;
    std::vector<EnumValue> values;
    std::vector<const TypeInfo& (*)()> needs;

    const TypeInfo& (*elementOf)() = nullptr;
    const ListAccess* list = nullptr;
    const MapAccess* map = nullptr;
    const HolderAccess* holder = nullptr;
    const ReferenceAccess* reference = nullptr;
    std::shared_ptr<Bindable> (*bindable)(const void*) = nullptr;

    void* (*create)() = nullptr;
    void (*destroy)(void*) = nullptr;
    void (*onRead)(void*) = nullptr;
    bool (*isSame)(const void*, const void*) = nullptr;
    void (*assign)(const void* from, void* to) = nullptr;
    Living* (*living)(void*) = nullptr;
    void (*throwPointer)(void*) = nullptr;
    void* (*catchPointer)(void (*throwPointer)(void*), void*) = nullptr;

    // Told by registration, alike each time.
    mutable std::string fullName;
    mutable const void* facts = nullptr;
    mutable const std::type_info* factsId = nullptr;
};

/// The name of a C++ type with dots, "KV.Restrictions.BoolRestriction"; unnamed namespaces go.
std::string DottedName(const std::type_info& id);

} // namespace Engine
