/*
 * Builds the TypeInfo of a C++ type from its Boost.Describe description and its marks. TypeOf
 * makes one TypeBuilder for each type, and overload resolution on std::type_identity picks the
 * Describe that sets the kind and the functions for that kind. These functions take void pointers,
 * so code that reads the tables needs no templates. Other types are mostly stored as the address
 * of their TypeOf, to be called later; bases are described at once, because their tables are
 * copied.
 */
#pragma once

// Included by TypeOf.h alone. This is the one place where templates look into descriptions: they make the plain tables
// that everybody else reads. It is compiled for each described type, so keep it small.

#include "engine/data/Access.h"
#include "engine/data/Marks.h"

#include <boost/describe/bases.hpp>
#include <boost/describe/enumerators.hpp>
#include <boost/describe/members.hpp>
#include <boost/pfr/tuple_size.hpp>
#include <tuple>
#include <utility>

namespace Engine
{

// Carries the argument types of an action as a function parameter, from which AddAction can deduce
// them.
template <class... Types>
struct TypeList
{};

/// Tells whether T has a Mark that can't be called from here: a name that comes from two bases is ambiguous, whoever
/// may use it.
struct OtherMark
{
    static void Mark();
};

template <class T>
struct TwoMarks : T, OtherMark
{};

// True when T has a Mark that can't be reached. Without any Mark, TwoMarks<T> finds the one of
// OtherMark and the second test passes; with a private one the name is ambiguous and both tests
// fail. A final class can't be a base of TwoMarks, so it is left out.
template <class T>
consteval bool HidesMark()
{
    if constexpr (std::is_class_v<T> && !std::is_final_v<T>)
        return !requires { &T::Mark; } && !requires { &TwoMarks<T>::Mark; };
    else
        return false;
}

/// Makes the table of one type; there is one Describe for each kind.
class TypeBuilder
{
public:
    // The parameter is there to name T, since template arguments of a constructor can't be written
    // out.
    template <class T>
    explicit TypeBuilder(std::type_identity<T> which) : type(typeid(T), sizeof(T))
    {
        type.isTrivial = std::is_trivially_copyable_v<T>;
        Describe(which);
    }

    TypeInfo type;

private:
    template <class T>
    using Type = std::type_identity<T>;

    // Private members count too, and functions and static members come along with the data; the
    // overloads of Add sort them.
    static constexpr auto AnyMember = boost::describe::mod_any_access | boost::describe::mod_any_member;

    // Not a template, so it wins over the one for std::integral, which bool would fit as well.
    void Describe(Type<bool>)
    {
        type.kind = TypeKind::Bool;
        DescribeObject<bool>();
    }

    void Describe(Type<std::string>)
    {
        type.kind = TypeKind::Text;
        DescribeObject<std::string>();
    }

    template <std::integral T>
    void Describe(Type<T>)
    {
        type.kind = TypeKind::Integer;
        type.isSigned = std::is_signed_v<T>;
        DescribeObject<T>();
    }

    template <std::floating_point T>
    void Describe(Type<T>)
    {
        type.kind = TypeKind::Float;
        DescribeObject<T>();
    }

    template <class T>
        requires std::is_enum_v<T>
    void Describe(Type<T>)
    {
        static_assert(boost::describe::has_describe_enumerators<T>::value,
                      "Describe this enum beside its definition: BOOST_DESCRIBE_ENUM(Name, values…)");
        type.kind = TypeKind::Enum;
        type.isSigned = std::is_signed_v<std::underlying_type_t<T>>;
        // The values go in before ReadMarks, so that marks meet a filled table.
        AddValues(boost::describe::describe_enumerators<T>());
        ReadMarks<T>();
        DescribeObject<T>();
    }

    template <template <class...> class List, class... Values>
    void AddValues(List<Values...>)
    {
        type.values = {EnumValue{Values::name, static_cast<std::int64_t>(Values::value), Values::name}...};
    }

    // Takes the types that no narrower overload fits. The first matching case decides: described
    // members, then DescribedAs, then a handle whose Any gives a Bindable, and last a value that
    // is known by its operations alone.
    template <class T>
    void Describe(Type<T>)
    {
        if constexpr (boost::describe::has_describe_members<T>::value)
        {
            type.kind = TypeKind::Record;
            // Bases go first: their members arrive with the marks they already have, and a member
            // that T declares again then replaces the inherited one in AddMember.
            AddBases<T>(boost::describe::describe_bases<T, boost::describe::mod_any_access>());
            AddMembers<T>(boost::describe::describe_members<T, AnyMember>());
            if constexpr (requires(T& object) { object.OnRead(); })
                type.onRead = [](void* object) { static_cast<T*>(object)->OnRead(); };
        }
        else if constexpr (requires { typename T::DescribedAs; }) // a family whose classes mostly add no members
        {
            type.kind = TypeKind::Record;
            // T has to derive from DescribedAs, for the offset comes from a cast between the two.
            // What T itself adds does not get into the table.
            AddBase(TypeOf<typename T::DescribedAs>(), OffsetIn<T, typename T::DescribedAs>());
            if constexpr (requires(T& object) { object.OnRead(); })
                type.onRead = [](void* object) { static_cast<T*>(object)->OnRead(); };
        }
        else if constexpr (requires(const T& handle) { std::shared_ptr<Bindable>(handle.Any()); })
        {
            type.kind = TypeKind::Bindable;
            // The function gets a bare address, so it casts back to the very type it was made for
            // before it calls Any.
            type.bindable = [](const void* handle) {
                return std::shared_ptr<Bindable>(static_cast<const T*>(handle)->Any());
            };
            if constexpr (requires { typename T::ValueType; }) type.elementOf = &TypeOf<typename T::ValueType>;
        }
        else
        {
            // Stops containers without an overload of their own, such as std::map, at compile
            // time; they would otherwise pass as values without contents.
            static_assert(
                !requires(T& container) { container.begin(); },
                "Data keeps its order in std::vector, std::array, OrderedMap and OrderedSet.");
            // Comparing and assigning are set just for types that can do them, so callers have to
            // expect either to be absent.
            if constexpr (std::equality_comparable<T>)
                type.isSame = [](const void* a, const void* b) {
                    return *static_cast<const T*>(a) == *static_cast<const T*>(b);
                };
            if constexpr (std::is_copy_assignable_v<T>)
                type.assign = [](const void* from, void* to) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
            // The null pointer carries the type of the clock and nothing else; it picks the
            // overload.
            if constexpr (requires { FormOfMoment(static_cast<const typename T::clock*>(nullptr)); })
                type.form = FormOfMoment(static_cast<const typename T::clock*>(nullptr));
        }
        ReadMarks<T>();
        DescribeObject<T>();
    }

    // A Mark in the class goes before a free function of that name, which is found through the
    // type of its argument. Having neither is fine, but a Mark that can't be reached stops the
    // build.
    template <class T>
    void ReadMarks()
    {
        Marks<T> marks(type);
        if constexpr (requires { T::Mark(marks); })
            T::Mark(marks);
        else if constexpr (requires { Mark(marks); })
            Mark(marks);
        else
            static_assert(!HidesMark<T>(), "Mark must be public: its marks would be ignored.");
    }

    // Members.

    template <class T, template <class...> class List, class... Bases>
    void AddBases(List<Bases...>)
    {
        (AddBase(TypeOf<typename Bases::type>(), OffsetIn<T, typename Bases::type>()), ...);
    }

    void AddBase(const TypeInfo& base, std::size_t offset);

    // The distance from the start of a T to its Base, taken from how the compiler moves the
    // pointer. The made-up address must not be zero, because a null pointer stays null in a cast:
    // from 65536 a base at 16 gives 65552, and the difference is 16. Base must not be virtual, as
    // the cast would then have to read an object.
    template <class T, class Base>
    static std::size_t OffsetIn()
    {
        constexpr std::uintptr_t somewhere = 1 << 16;
        return reinterpret_cast<std::uintptr_t>(static_cast<Base*>(reinterpret_cast<T*>(somewhere))) - somewhere;
    }

    template <class T, template <class...> class List, class... Members>
    void AddMembers(List<Members...>)
    {
        // Boost.PFR can count the fields of an aggregate without bases, so there the description
        // is compared with the real number. A private data member makes the class no aggregate,
        // which is why making it private ends the check.
        if constexpr (std::is_aggregate_v<T> &&
                      std::is_same_v<boost::describe::describe_bases<T, boost::describe::mod_any_access>, List<>>)
        {
            // Functions and static members have other kinds of pointers and add nothing to the
            // sum.
            constexpr std::size_t described = (0 + ... + std::is_member_object_pointer_v<decltype(Members::pointer)>);
            static_assert(
                boost::pfr::tuple_size_v<T> == described,
                "A member is missing in BOOST_DESCRIBE_…: it would never be saved or read. If it is state and "
                "no data, make it private.");
        }
        (Add<T, Members::pointer>(Members::name, Members::pointer), ...);
    }

    // The pointer comes twice, as an argument to choose the overload and as a template argument
    // for the actions, which need it at compile time. Data needs its offset alone, so the second
    // is unnamed here.
    template <class T, auto, class Value, class Declaring>
    void Add(std::string_view name, Value Declaring::* member)
    {
        AddMember(name, Marks<T>::OffsetOf(member), &TypeOf<Value>);
    }

    // Parameter types lose const and reference: an action that takes `const std::string&` is
    // described as taking a std::string.
    template <class T, auto Pointer, class Result, class... Args>
    void Add(std::string_view name, Result (T::*)(Args...))
    {
        AddAction<T, Pointer>(name, TypeList<std::remove_cvref_t<Args>...>());
    }

    template <class T, auto Pointer, class Result, class... Args>
    void Add(std::string_view name, Result (T::*)(Args...) const)
    {
        AddAction<T, Pointer>(name, TypeList<std::remove_cvref_t<Args>...>());
    }

    template <class T, auto, class Value>
    void Add(std::string_view, Value*) // static members are none of the object's data
    {}

    void AddMember(std::string_view name, std::size_t offset, const TypeInfo& (*typeOf)());

    template <class T, auto Function, class... Args>
    void AddAction(std::string_view name, TypeList<Args...>)
    {
        static_assert(sizeof...(Args) <= 1, "An action takes one argument at most.");
        // Stays null for an action without an argument, which is how a caller can tell.
        const TypeInfo& (*argumentOf)() = nullptr;
        if constexpr (sizeof...(Args) == 1) argumentOf = &TypeOf<Args...>;
        // The pack holds one type or none, so `argument` is read just when the action takes one,
        // and must then point to a value of exactly that type. `decltype(auto)` passes a returned
        // reference on without copying the object.
        AddAction({name, argumentOf, [](void* object, [[maybe_unused]] const void* argument) {
                       Run([&]() -> decltype(auto) {
                           return (static_cast<T*>(object)->*Function)(*static_cast<const Args*>(argument)...);
                       });
                   }});
    }

    void AddAction(Action action);

    // The requires expression checks types without running anything, so the action runs once, in
    // the branch that is taken.
    template <class Call>
    static void Run(Call call)
    {
        if constexpr (requires { Forget(call()); }) // a task that nobody waits for
            Forget(call());
        else
            static_cast<void>(call());
    }

    // Objects that are made by name, or held by a pointer to a base.

    template <class T>
    void DescribeObject()
    {
        type.isAbstract = std::is_abstract_v<T>;
        // Abstract classes and those without a default constructor get neither function, and
        // TypeInfo::New gives null for them.
        if constexpr (requires { new T(); }) // also when only this class may
        {
            // The parentheses matter: a number made this way starts at zero instead of an
            // undefined value.
            type.create = []() -> void* { return new T(); };
            type.destroy = [](void* object) { delete static_cast<T*>(object); };
        }
        // Living may lie at another address than the object, so the conversion has to be made
        // here, where T is known.
        if constexpr (std::is_base_of_v<Living, T>)
            type.living = [](void* object) -> Living* { return static_cast<T*>(object); };
        if constexpr (std::is_polymorphic_v<T>)
        {
            // Throws the pointer and not the object, so nothing is copied. Together with the
            // catchPointer of another type it tells whether T derives from that type.
            type.throwPointer = [](void* object) { throw static_cast<T*>(object); };
            // A handler for T* also catches pointers to classes derived from T and moves them to
            // their T part. Any other pointer ends in the second handler and gives null, so no
            // exception leaves this function.
            type.catchPointer = [](void (*throwPointer)(void*), void* object) -> void* {
                try
                {
                    throwPointer(object);
                }
                catch (T* found)
                {
                    return found;
                }
                catch (...)
                {}
                return nullptr;
            };
        }
    }

    // What holds other values.

    template <class... Types>
    void Describe(Type<std::tuple<Types...>>)
    {
        // The kinds from here on hold other values and do not call DescribeObject, so they get no
        // function that creates them.
        type.kind = TypeKind::Tuple;
        AddElements<std::tuple<Types...>>(std::index_sequence_for<Types...>());
    }

    template <class First, class Second>
    void Describe(Type<std::pair<First, Second>>)
    {
        type.kind = TypeKind::Tuple;
        AddElements<std::pair<First, Second>>(std::index_sequence<0, 1>());
    }

    template <class T, std::size_t... Indices>
    void AddElements(std::index_sequence<Indices...>)
    {
        // Elements go by their index, so "0" finds the first. There is one name for each of eight
        // elements, and a tuple can't have more.
        static constexpr std::string_view names[] = {"0", "1", "2", "3", "4", "5", "6", "7"};
        // The standard leaves the layout of std::tuple open, so offsets are measured on a real
        // object. Each element type therefore needs a default constructor.
        T example;
        const auto offsetOf = [&](const auto& element) {
            return static_cast<std::size_t>(reinterpret_cast<const char*>(&element) -
                                            reinterpret_cast<const char*>(&example));
        };
        (AddMember(names[Indices], offsetOf(std::get<Indices>(example)), &TypeOf<std::tuple_element_t<Indices, T>>),
         ...);
    }

    template <class T>
    void Describe(Type<std::vector<T>>)
    {
        SetList<T, VectorAccess<T>>();
    }

    template <class T, std::size_t Length>
    void Describe(Type<std::array<T, Length>>)
    {
        SetList<T, ArrayAccess<T, Length>>();
    }

    template <class T>
    void Describe(Type<OrderedSet<T>>)
    {
        SetList<T, SetAccess<T>>();
    }

    template <class K, class V>
    void Describe(Type<OrderedMap<K, V>>)
    {
        using Access = OrderedMapAccess<K, V>;
        // Static, because the table keeps its address. The type of the keys is stored here, while
        // elementOf is the type of the values.
        static constexpr MapAccess access{Access::Count, Access::VisitEach, Access::VisitFresh, &TypeOf<K>};
        type.kind = TypeKind::Map;
        type.elementOf = &TypeOf<V>;
        type.map = &access;
    }

    template <class T, class Access>
    void SetList()
    {
        // Each pair of T and Access has its own constant, which lasts as long as the program, so
        // `type.list` stays valid.
        static constexpr ListAccess access{Access::Count, Access::VisitEach, Access::VisitFresh, Access::Length};
        type.kind = TypeKind::List;
        type.elementOf = &TypeOf<T>;
        type.list = &access;
    }

    template <class T>
    void Describe(Type<std::optional<T>>)
    {
        using Access = OptionalAccess<T>;
        // An optional holds its value in place, so it can have a fresh one visited, but sets no
        // DynamicType or Adopt as pointers do.
        static constexpr HolderAccess access{
            .Find = Access::Find, .Clear = Access::Clear, .VisitFresh = Access::VisitFresh};
        type.kind = TypeKind::Optional;
        type.elementOf = &TypeOf<T>;
        type.holder = &access;
    }

    template <class T>
    void Describe(Type<std::shared_ptr<T>>)
    {
        SetPointer<std::shared_ptr<T>>();
    }

    template <class T>
    void Describe(Type<std::unique_ptr<T>>)
    {
        SetPointer<std::unique_ptr<T>>();
    }

    template <class Pointer>
    void SetPointer()
    {
        using Access = PointerAccess<Pointer>;
        static constexpr HolderAccess access{.Find = Access::Find,
                                             .Clear = Access::Clear,
                                             .DynamicType = Access::DynamicType,
                                             .Adopt = Access::Adopt,
                                             .IsShared = Access::IsShared,
                                             .IsAsset = Access::IsAsset};
        type.kind = TypeKind::Pointer;
        // A std::unique_ptr can't be copied, so assigning it would not compile. After a shared
        // pointer is assigned, both point to the same object.
        if constexpr (Access::IsShared)
            type.assign = [](const void* from, void* to) {
                *static_cast<Pointer*>(to) = *static_cast<const Pointer*>(from);
            };
        // A pointer to a const type is described by the same table as a pointer to the plain one.
        type.elementOf = &TypeOf<std::remove_const_t<typename Pointer::element_type>>;
        type.holder = &access;
    }

    template <class T>
    void Describe(Type<Ref<T>>)
    {
        static constexpr ReferenceAccess access{RefAccess<T>::Find, RefAccess<T>::Set};
        type.kind = TypeKind::Reference;
        type.elementOf = &TypeOf<T>;
        type.reference = &access;
    }

    template <class... Args>
    void Describe(Type<Event<Args...>>)
    {
        // Unlike the handles with Any, an event sets neither `bindable` nor an element type, so
        // the kind alone does not promise them.
        type.kind = TypeKind::Bindable;
    }
};

/// The calling thread may be any; the table is built once. Never inlined: files that only declare it, such as those
/// with marks for what a component needs, link with the one in the room that registers T.
template <class T>
[[gnu::noinline]] const TypeInfo& TypeOf()
{
    // Other threads wait here while the first one builds. The same T must not be asked for again
    // meanwhile, as entering its own initialisation is undefined; a class with a list of itself
    // works because members store the address of TypeOf and do not call it.
    static const TypeBuilder built{std::type_identity<T>()};
    return built.type;
}

} // namespace Engine
