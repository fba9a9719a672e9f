#pragma once

#include "engine/data/TypeOf.h"

#include <functional>
#include <map>
#include <typeindex>
#include <unordered_map>

namespace Engine
{

/// All classes that are found by name or by the class of an object: components, assets, view models, and the kinds of
/// polymorphic members. Each subject has one function for its own, which game, tools and tests call alike:
///
///     void RegisterShopTypes(TypeRegistry& types)
///     {
///         types.Add<BoolRestriction>("KV.Restrictions.BoolRestriction");
///         types.Add<ProjectileConfig>().Check(&ProjectileConfig::GetValidationMessage);
///     }
///
/// Nothing else can ever be made from a name in a document.
class TypeRegistry
{
public:
    /// The one that was made last: that of the running program or test.
    static const TypeRegistry& Current();

    TypeRegistry();
    ~TypeRegistry();
    TypeRegistry(const TypeRegistry&) = delete;
    TypeRegistry& operator=(const TypeRegistry&) = delete;

    /// A rule of the subject: gives a fault's sentence, or an empty text when all is well.
    using Rule = std::function<std::string(const void* object)>;

    template <class T>
    class Entry
    {
    public:
        explicit Entry(std::vector<Rule>& rules) : rules(rules) {}

        /// The asset check calls this function of T, or with a T, for each one it reads. It may give a text or an
        /// optional one.
        template <class Function>
        Entry& Check(Function rule)
        {
            rules.push_back([rule](const void* object) -> std::string {
                const auto message = std::invoke(rule, *static_cast<const T*>(object));
                if constexpr (requires { message.has_value(); })
                    return message.value_or("");
                else
                    return std::string(message);
            });
            return *this;
        }

    private:
        std::vector<Rule>& rules;
    };

    /// Short names are unique, and a second class of the same name throws. The full name is the one in documents;
    /// without one it follows from the namespaces. What a base class must know of each derived class, it gathers in a
    /// static function, and TypeInfo::Facts gives it to whoever knows the class by name only:
    ///
    ///     template <class T> static const ComponentType& FactsOf();
    template <class T>
    Entry<T> Add(std::string fullName = {})
    {
        const TypeInfo& type = Engine::TypeOf<T>();
        if constexpr (requires { T::template FactsOf<T>(); })
        {
            const auto& facts = T::template FactsOf<T>();
            type.facts = &facts;
            type.factsId = &typeid(facts);
        }
        return Entry<T>(Register(type, std::move(fullName)));
    }

    /// By short or full name; null when there is none.
    const TypeInfo* Find(std::string_view name) const;

    /// By the class of the object; null when it isn't registered.
    const TypeInfo* Find(const std::type_info& id) const;

    template <class T>
    const TypeInfo& TypeOf(const T& object) const
    {
        return Get(typeid(object));
    }

    /// In order of registration.
    const std::vector<const TypeInfo*>& All() const { return types; }

    /// Those derived from `base`, itself included.
    std::vector<const TypeInfo*> Derived(const TypeInfo& base) const;

    /// The faults that the subjects' rules, those of base classes included, find in an object.
    std::vector<std::string> Check(const TypeInfo& type, const void* object) const;

private:
    std::vector<Rule>& Register(const TypeInfo& type, std::string fullName);
    const TypeInfo& Get(const std::type_info& id) const;

    const TypeRegistry* previous;
    std::vector<const TypeInfo*> types;
    std::map<std::string, const TypeInfo*, std::less<>> byName;
    std::unordered_map<std::type_index, const TypeInfo*> byId;
    std::unordered_map<const TypeInfo*, std::vector<Rule>> rules;
};

} // namespace Engine
