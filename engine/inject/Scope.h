#pragma once

#include "engine/core/Living.h"
#include "engine/inject/All.h"
#include "engine/inject/Construction.h"

#include <functional>
#include <memory>
#include <string>

namespace Engine
{

class Builder;
struct Recipe;
struct Service;

enum class TickPhase
{
    Fixed,
    Update,
    Late,
    PostLate
};

/// A container of services that begin and end together: the application, a level, a battle, a vehicle. Its services see
/// each other and those of the scopes around it.
///
///     Scope& battle = level.CreateChild([&](Builder& builder) { InstallBattle(builder); });
///     battle.Get<GameplaySystem>().Prepare();
///     battle.Dispose();
///
/// Its parent owns it; others hold a Ref. Its memory, and with it that of its services, lasts at least until the end of
/// the frame in which it was disposed, and as long as a task of one of them is suspended.
///
/// After its end a scope makes no services any more, but it still answers from its nearest living parent: a command
/// that leaves a level was made by that level, and goes on to open screens.
class Scope final : public Living
{
public:
    using Install = std::function<void(Builder&)>;

    /// The scope around all others. Whoever holds it ticks it, and disposes it by letting it go.
    static std::shared_ptr<Scope> CreateOutermost(const Install& install = {});

    ~Scope() override;

    /// Registers, makes what has a role, then calls `Initialize` and `PostInitialize`. An error on this way ends the
    /// new scope and reaches the caller.
    Scope& CreateChild(const Install& install = {});

    /// The last one registered in the nearest scope. Throws when there is none.
    template <class T>
    T& Get()
    {
        return *static_cast<T*>(GetService(KeyOf<T>));
    }

    /// Null when there is none.
    template <class T>
    T* Find()
    {
        return static_cast<T*>(FindService(KeyOf<T>));
    }

    template <class T>
    All<T> GetAll()
    {
        return All<T>(FindServices(KeyOf<T>));
    }

    /// A new view model or command, which the caller owns. The constructor's first parameters take the values, services
    /// follow.
    template <class T, class... Values>
    std::shared_ptr<T> Create(Values&&... values);

    /// Calls the public member `Construct(…)` of an object that was made elsewhere, with services as its arguments. A
    /// derived class that has its own calls that of its base.
    template <class T>
    void Inject(T& object);

    /// Ends the scopes inside, the newest first, then each service in reverse order of creation. Its parent's services
    /// still work meanwhile.
    void Dispose();

    /// For errors: what the builder called it.
    const std::string& Name() const;

    /// For the owner of the outermost scope: starts and ticks the services of all scopes, from the outermost inwards.
    void Tick(TickPhase phase);

    /// For the owner of the outermost scope, at the end of each frame: frees the disposed scopes that no task needs.
    void ReleaseDisposed();

private:
    friend class Construction;
    struct Contents;

    struct Found
    {
        const Service* From = nullptr;
        void* Object = nullptr;
    };

    explicit Scope(std::shared_ptr<Scope> parent);
    void Build(const std::shared_ptr<Scope>& memory, const Install& install);

    Found Search(const ServiceKey& type);
    void* GetService(const ServiceKey& type);
    void* FindService(const ServiceKey& type);
    std::vector<void*> FindServices(const ServiceKey& type);
    std::shared_ptr<void> GetShared(const ServiceKey& type);
    [[noreturn]] void ThrowMissing(const ServiceKey& type);

    const Service* Obtain(const Recipe& recipe, Scope& home);
    const Service& Make(const Recipe& recipe, std::size_t place);
    void Call(const Recipe& recipe, const Service& service, std::size_t place);
    bool IsCalledAlready(const Service& guest) const;

    void Close();
    void End(Service& service);
    void LeaveParent();
    void AddTree(std::vector<Scope*>& scopes);
    Scope& NearestUndisposed();
    Scope& Outermost();
    const std::weak_ptr<void>& Memory() const;

    std::unique_ptr<Contents> contents;
};

/// Calls an object's `Construct`, where the type isn't known: for a registry of components that injects whole trees.
using Injector = void (*)(Scope& scope, Living& object);

/// Null when T has no public `Construct`.
template <class T>
constexpr Injector InjectorOf()
{
    if constexpr (Injectable<T>)
        return [](Scope& scope, Living& object) { scope.Inject(static_cast<T&>(object)); };
    else
        return nullptr;
}

template <class T, class... Values>
std::shared_ptr<T> Scope::Create(Values&&... values)
{
    Creation creation(NearestUndisposed(), KeyOf<T>);
    T* object = MakeNew<T>(creation, std::forward<Values>(values)...);
    if constexpr (std::is_base_of_v<Living, T>)
        return std::shared_ptr<T>(creation.Own(object, &DeleteObject<T>, object), object);
    else
        return std::shared_ptr<T>(creation.Own(object, &DeleteObject<T>, nullptr), object);
}

template <class T>
void Scope::Inject(T& object)
{
    static_assert(Injectable<T>, "This class has no public member Construct.");
    Construction construction(NearestUndisposed(), KeyOf<T>);
    if constexpr (std::is_base_of_v<Living, T>) construction.Adopt(object);
    CallConstruct(construction, object, &T::Construct);
}

} // namespace Engine
