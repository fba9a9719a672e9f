#pragma once

#include "engine/core/Ref.h"
#include "engine/inject/Construction.h"
#include "engine/inject/Roles.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Engine
{

/// How long a service lives, and who shares it.
enum class Lifetime
{
    Singleton, // one in the scope that registered it, which sees only what that scope sees
    Scoped,    // one in each scope that asks for it
    Transient  // a new one for each taker, owned by the taker's scope
};

/// The roles that an object plays, each null where it doesn't.
struct RolesPlayed
{
    IInitializable* Initializable = nullptr;
    IPostInitializable* PostInitializable = nullptr;
    IStartable* Startable = nullptr;
    IFixedTickable* FixedTickable = nullptr;
    ITickable* Tickable = nullptr;
    ILateTickable* LateTickable = nullptr;
    IPostLateTickable* PostLateTickable = nullptr;
    IDisposable* Disposable = nullptr;

    /// Whether it plays any role but the last.
    bool IsCalled() const;
};

/// A service as its recipe hands it to the scope.
struct Service
{
    void* Object = nullptr;      // points to the type under which it is registered
    void* Whole = nullptr;       // the object's start, the same under all its types
    std::shared_ptr<void> Owner; // empty when somebody else owns it
    Ref<Living> Life;            // empty when it isn't a Living object
    RolesPlayed Roles;
    std::function<void()> Return; // asks the other owner to end it, when the scope ends
    bool IsGiven = false;         // by `Use`: the scope neither calls nor ends it
    bool IsEnded = false;

    /// An object that somebody else owns may go before the scope.
    bool IsThere() const { return !IsEnded && (Life.IsEmpty() || Life); }
};

/// An object that somebody else owns and that goes with the scope all the same: `Return` asks the owner to end it.
template <class T>
struct Lent
{
    T& Object;
    std::function<void()> Return;
};

/// A service as its constructor left it: plain pointers, since each class compiles a function that returns them.
struct NewObject
{
    void* Object;
    void (*Delete)(void* object);
    Living* Life;
    RolesPlayed Roles;
};

/// An object that a registration brings along.
struct GivenValue
{
    const ServiceKey* Type = nullptr;
    void* Object = nullptr;
    std::shared_ptr<void> Owner; // empty when somebody else owns it

    /// The object. Throws when a null pointer was given.
    void* Present() const;
};

/// One registration: what is made, how, and for what it answers.
struct Recipe
{
    struct Answer
    {
        const ServiceKey* Type;
        void* (*Cast)(void* object);
    };

    const ServiceKey* Name = nullptr;
    std::size_t Place = 0; // among the registrations of its scope
    Lifetime Lifespan = Lifetime::Singleton;
    bool IsMadeAtOnce = false;
    std::function<Service(Construction&)> Make;
    std::vector<Answer> Answers;
    std::string RunTimeClass; // one more class for which it answers
    std::vector<GivenValue> Values;

    void AnswerFor(const ServiceKey& type, void* (*cast)(void* object));

    void MakeWith(NewObject (*make)(Construction&));

    /// Makes nothing, but hands out this object.
    void Serve(GivenValue value, void* whole, Living* life);
};

} // namespace Engine
