#pragma once

#include "engine/core/ClassName.h"
#include "engine/inject/Making.h"
#include "engine/inject/Recipe.h"
#include "engine/inject/Scope.h"

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <utility>
#include <vector>

namespace Engine
{

/// What `Add`, `Make` and `Use` return, to say more about the registration.
template <class T>
class Registered
{
public:
    explicit Registered(Recipe& recipe) : recipe(recipe) {}

    /// It answers for these bases as well as for its own type.
    template <class... Bases>
    auto&& As(this auto&& self)
    {
        (self.recipe.AnswerFor(KeyOf<Bases>, &CastObject<T, Bases>), ...);
        return self;
    }

protected:
    Recipe& recipe;
};

template <class T>
class Added : public Registered<T>
{
public:
    using Registered<T>::Registered;

    /// Values for the constructor. Each goes to the next parameter of exactly its type, and one that is left over is an
    /// error. An object that can't be copied is referred to; a shared_ptr serves parameters of both forms.
    template <class... Values>
    auto&& With(this auto&& self, Values&&... values)
    {
        (self.recipe.Values.push_back(GivenAs<Values>::Keep(std::forward<Values>(values))), ...);
        return self;
    }
};

template <class T>
class Used : public Registered<T>
{
public:
    Used(Recipe& recipe, const T& object) : Registered<T>(recipe), object(object) {}

    /// It answers for its class at run time, too.
    auto&& AsItself(this auto&& self)
    {
        self.recipe.RunTimeClass = FullClassName(typeid(self.object));
        return self;
    }

private:
    const T& object;
};

/// Takes the registrations of a scope that is about to be built:
///
///     builder.Add<GameContentGrantingSystem>().As<IGameContentHandler>();
///     builder.Add<CommandsFactory>(Lifetime::Scoped);
///     builder.Add<BackgroundLocalSaveSource>().With(std::string("save"), saveKey).As<ISaveSource>();
///     builder.Make<IAdsService>([](Scope& scope) { return std::make_unique<GuardedAds>(scope.Get<SdkAds>()); });
///     builder.Use(levelsConfig).As<ILevelsConfigProvider>();
///     builder.OnBuilt([](Scope& scope) { scope.Get<ApplicationEventsHandler>(); });
///
/// Each answers for its own type and for what `As` adds. Who asks for one gets the last that was registered in the
/// nearest scope.
class Builder
{
public:
    /// A class whose constructor says what it needs: services by reference, `All<I>`, `Lazy<T>`, `Factory<T>`,
    /// `Scope&`, and values from `With`. All roles that it implements are called, whatever it answers for.
    template <class T>
    Added<T> Add(Lifetime lifetime = Lifetime::Singleton)
    {
        Recipe& recipe = AddRecipe<T>(lifetime);
        recipe.IsMadeAtOnce = HasCalledRole<T>;
        recipe.MakeWith(&MakeObject<T>);
        return Added<T>(recipe);
    }

    /// A service that a function makes and returns as a unique_ptr, or finds and returns as a reference, such as a
    /// component that its scene owns, or returns as Lent, when its owner shall end it together with the scope. The
    /// function injects it where needed; afterwards its roles are called.
    template <class T, class Maker>
    Registered<T> Make(Maker maker, Lifetime lifetime = Lifetime::Singleton)
    {
        Recipe& recipe = AddRecipe<T>(lifetime);
        recipe.IsMadeAtOnce = HasCalledRole<MadeBy<Maker>>;
        recipe.Make = [maker = std::move(maker)](Construction& construction) {
            return TakeOver<T>(maker(construction.GetScope()));
        };
        return Registered<T>(recipe);
    }

    /// An object that exists already: a reference to one that outlives the scope, a shared_ptr, or a value to keep. Its
    /// roles aren't called.
    template <class Object>
    auto Use(Object&& object)
    {
        static_assert(!IsAmbiguous<Object>, "Say std::ref(object) to use it where it is, auto(object) to keep a copy.");
        using T = typename GivenAs<Object>::Type;
        GivenValue value = GivenAs<Object>::Keep(std::forward<Object>(object));
        T& used = *static_cast<T*>(value.Present());
        Recipe& recipe = AddRecipe<T>(Lifetime::Singleton);
        recipe.Serve(std::move(value), WholeOf(used), AsRole<Living, false>(used));
        return Used<T>(recipe, used);
    }

    /// Called when everything with a role is made, before any `Initialize`.
    void OnBuilt(std::function<void(Scope&)> callback) { callbacks.push_back(std::move(callback)); }

    /// Sorts all registrations by these class names just before the scope is built, and refuses one that they lack.
    void Order(std::span<const std::string_view> names) { order.assign(names.begin(), names.end()); }

    /// What errors call the scope.
    void Name(std::string text) { name = std::move(text); }

private:
    friend class Scope;

    template <class T>
    Recipe& AddRecipe(Lifetime lifetime)
    {
        return AddRecipe(KeyOf<T>, lifetime);
    }

    Recipe& AddRecipe(const ServiceKey& type, Lifetime lifetime);
    std::vector<std::unique_ptr<Recipe>> TakeRecipes();
    void SortRecipes();

    std::vector<std::unique_ptr<Recipe>> recipes;
    std::vector<std::function<void(Scope&)>> callbacks;
    std::vector<std::string_view> order;
    std::string name;
};

} // namespace Engine
