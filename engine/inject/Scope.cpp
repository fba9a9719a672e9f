/*
 * Finds, makes, calls and ends services in a tree of scopes. `Search` goes outwards from the
 * asking scope, `Obtain` decides which scope keeps the service, and `Make` runs the recipe, lists
 * the result and lets it join the calls. A service is listed when its making is done, so what its
 * constructor took from the same scope stands before it, and ending goes backwards. `Close` ends
 * services but leaves their memory, which goes with the scope object. Until `ReleaseDisposed`, a
 * disposed inner scope waits in the outermost one's list.
 */
#include "engine/inject/Scope.h"

#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/inject/Answers.h"
#include "engine/inject/Builder.h"
#include "engine/inject/Participants.h"

#include <algorithm>
#include <deque>
#include <fmt/format.h>
#include <limits>
#include <unordered_map>

namespace Engine
{

namespace
{

enum class Stage
{
    Living,
    Closing, // the scopes inside go first, and still find everything here
    Ending,  // nothing new is made, but what hasn't ended yet still serves the others
    Disposed
};

/// Services that outer scopes registered are called after the scope's own.
constexpr std::size_t lastPlace = std::numeric_limits<std::size_t>::max();

} // namespace

struct Scope::Contents
{
    Stage Now = Stage::Living;
    std::string Name = "an unnamed scope";
    // Weak, as a scope that held itself would never go.
    std::weak_ptr<void> Memory;
    std::shared_ptr<Scope> Parent; // services refer to those of outer scopes, so its memory must not go first
    std::vector<std::shared_ptr<Scope>> Children;

    std::vector<std::unique_ptr<Recipe>> Recipes;
    Answers Answering;
    // A deque, because `Existing` points into it and appending leaves the elements where they are.
    std::deque<Service> Services;                         // in order of creation
    std::unordered_map<const Recipe*, Service*> Existing; // but for transient ones
    Participants Called;

    // Of the outermost scope only:
    std::vector<std::shared_ptr<Scope>> Disposed;
    std::vector<Scope*> Ticking;
};

Scope::Scope(std::shared_ptr<Scope> parent) : contents(std::make_unique<Contents>())
{
    contents->Parent = std::move(parent);
}

Scope::~Scope()
{
    // The deque's own destructor promises no order, so the newest is released first by hand.
    while (!contents->Services.empty())
    {
        const Service last = std::move(contents->Services.back());
        contents->Services.pop_back();
    }
}

std::shared_ptr<Scope> Scope::CreateOutermost(const Install& install)
{
    std::shared_ptr<Scope> memory(new Scope(nullptr));
    // `memory` owns the object, while `scope` is a handle whose last copy disposes it. The handle
    // exists before `Build`, so an error there also ends what was made.
    const std::shared_ptr<Scope> scope(memory.get(), [memory](Scope*) mutable {
        memory->Dispose();
        // Disposed inner scopes hold this one as their Parent, a ring that would keep them all
        // alive.
        memory->contents->Disposed.clear();
        // A weak pointer to the handle can keep this function, and with it the memory, for longer.
        memory.reset();
    });
    scope->Build(memory, install);
    return scope;
}

Scope& Scope::CreateChild(const Install& install)
{
    if (contents->Now != Stage::Living) throw ObjectDisposedError("A disposed scope can't have new scopes inside.");
    const std::shared_ptr<Scope> child(new Scope(std::static_pointer_cast<Scope>(shared_from_this())));
    // Listed before it is built, so that it closes with this scope if that ends meanwhile.
    contents->Children.push_back(child);
    try
    {
        child->Build(child, install);
    }
    catch (...)
    {
        child->Dispose();
        throw;
    }
    return *child;
}

void Scope::Build(const std::shared_ptr<Scope>& memory, const Install& install)
{
    contents->Memory = memory;
    Builder builder;
    if (install) install(builder);
    if (!builder.name.empty()) contents->Name = std::move(builder.name);
    contents->Recipes = builder.TakeRecipes();
    for (const auto& recipe : contents->Recipes)
        contents->Answering.Add(*recipe);

    // All recipes answer by now, so a constructor also finds services registered after its own. A
    // transient one would have no taker yet.
    for (const auto& recipe : contents->Recipes)
        if (recipe->IsMadeAtOnce && recipe->Lifespan != Lifetime::Transient) Obtain(*recipe, *this);
    // Before `InitializeAll`, so that what the callbacks ask for is sorted and initialised with
    // the rest.
    for (const auto& callback : builder.callbacks)
        callback(*this);
    contents->Called.InitializeAll();
}

Scope& Scope::NearestUndisposed()
{
    Scope* scope = this;
    while (scope->contents->Now == Stage::Disposed && scope->contents->Parent)
        scope = scope->contents->Parent.get();
    return *scope;
}

Scope::Found Scope::Search(const ServiceKey& type)
{
    if (&type == &KeyOf<Scope>) return {nullptr, &NearestUndisposed()};
    for (Scope* home = this; home; home = home->contents->Parent.get())
    {
        const auto answers = home->contents->Answering.For(type);
        if (answers.empty()) continue;
        // The last registration in a scope wins. When its service has gone, the search goes on
        // further out, not to an earlier registration here.
        if (const Service* service = Obtain(*answers.back().From, *home)) return {service, answers.back().Of(*service)};
    }
    return {};
}

void* Scope::FindService(const ServiceKey& type)
{
    return Search(type).Object;
}

void* Scope::GetService(const ServiceKey& type)
{
    void* object = Search(type).Object;
    if (!object) ThrowMissing(type);
    return object;
}

std::shared_ptr<void> Scope::GetShared(const ServiceKey& type)
{
    const Found found = Search(type);
    if (!found.Object) ThrowMissing(type);
    // The result points to the object as the asked type but shares the owner that was given with
    // it, so it may outlive the scope.
    if (found.From && found.From->IsGiven && found.From->Owner) return {found.From->Owner, found.Object};
    throw InvalidOperationError(
        fmt::format("{} belongs to its scope and can't be shared: take it by reference.", type.ShortName()));
}

std::vector<void*> Scope::FindServices(const ServiceKey& type)
{
    std::vector<void*> services;
    // Takes every registration, not just the last, and this scope's before those of outer ones.
    // Finding none is no error.
    for (Scope* home = this; home; home = home->contents->Parent.get())
    {
        const auto answers = home->contents->Answering.For(type);
        for (std::size_t i = 0; i < answers.size(); i++)
            if (const Service* service = Obtain(*answers[i].From, *home)) services.push_back(answers[i].Of(*service));
    }
    return services;
}

void Scope::ThrowMissing(const ServiceKey& type)
{
    std::string searched;
    bool hasEnded = false;
    for (Scope* scope = &NearestUndisposed(); scope; scope = scope->contents->Parent.get())
    {
        searched += (searched.empty() ? "" : ", ") + scope->Name();
        // A scope goes on answering for a service that has gone, which tells the two faults apart.
        hasEnded |= !scope->contents->Answering.For(type).empty();
    }
    const char* fault = hasEnded ? "has ended" : "isn't registered";
    const std::string_view name = type.ShortName();
    if (const Construction* taker = Construction::Current())
        throw InvalidOperationError(
            fmt::format("{} needs {}, which {} in {}.", taker->Made().ShortName(), name, fault, searched));
    throw InvalidOperationError(fmt::format("{} {} in {}.", name, fault, searched));
}

/// What a recipe of this scope, or of one around it, gives to those who ask here. Null when that has gone, or can't be
/// made any more.
const Service* Scope::Obtain(const Recipe& recipe, Scope& home)
{
    // For a scoped recipe of outer P asked for in child C, C is the owner and makes its own,
    // called last because `recipe.Place` counts in P. Once C is destroyed, P is asked instead and
    // is both owner and home. A service that has gone isn't made again by the same owner.
    Scope& owner = recipe.Lifespan == Lifetime::Singleton ? home : *this;
    const auto existing = owner.contents->Existing.find(&recipe);
    const bool exists = existing != owner.contents->Existing.end();
    if (exists && existing->second->IsThere()) return existing->second;
    if (!owner.IsDestroyed()) return exists ? nullptr : &owner.Make(recipe, &owner == &home ? recipe.Place : lastPlace);
    return &owner == &home ? nullptr : contents->Parent->Obtain(recipe, home);
}

const Service& Scope::Make(const Recipe& recipe, std::size_t place)
{
    Construction construction(*this, *recipe.Name, recipe);
    Service& service = contents->Services.emplace_back(recipe.Make(construction));
    if (!service.Object) throw InvalidOperationError(fmt::format("{} wasn't made.", recipe.Name->ShortName()));
    construction.CheckAllTaken();
    if (!service.Owner && IsCalledAlready(service)) service.Roles = {};

    // Before `Call`: an Initialize that leads back here must find this object, not make a second.
    if (recipe.Lifespan != Lifetime::Transient) contents->Existing.emplace(&recipe, &service);
    // The walk in `Close` ran before this service was used in any role, so it is ended here.
    if (IsDestroyed()) // by the constructor
        End(service);
    else if (service.Roles.IsCalled())
        Call(recipe, service, place);
    return service;
}

void Scope::Call(const Recipe& recipe, const Service& service, std::size_t place)
{
    try
    {
        contents->Called.Join(service, place);
    }
    catch (...)
    {
        // The next taker gets a new object, not one half initialised. This one stays in
        // `Services`, since others may refer to it.
        contents->Existing.erase(&recipe);
        throw;
    }
}

/// A function may name an object that another registration has named before.
bool Scope::IsCalledAlready(const Service& guest) const
{
    // Compares `Whole`, because one object can have different addresses under its types. A given
    // one has no roles, so it doesn't count.
    for (const Scope* scope = this; scope; scope = scope->contents->Parent.get())
        for (const Service& other : scope->contents->Services)
            if (&other != &guest && other.Whole == guest.Whole && !other.IsGiven) return true;
    return false;
}

void Scope::Dispose()
{
    if (contents->Now == Stage::Living) Close();
}

/// Goes on where it stands when a service's `Dispose` ends the scope around its own.
void Scope::Close()
{
    if (contents->Now == Stage::Living) contents->Now = Stage::Closing;
    // Each Close takes the child out of the list. If a Dispose in child C closes this scope, the
    // second Close of C skips what has ended, ends the rest and leaves; the first then finds
    // nothing more to do.
    while (!contents->Children.empty())
        contents->Children.back()->Close();

    if (contents->Now == Stage::Closing)
    {
        contents->Now = Stage::Ending;
        // Stops a tick walk that is under way before the services it would call are ended.
        contents->Called.Clear();
        Ownership::End(*this);
    }
    for (std::size_t i = contents->Services.size(); i-- > 0;)
        End(contents->Services[i]);

    if (contents->Now == Stage::Ending)
    {
        contents->Now = Stage::Disposed;
        LeaveParent();
    }
}

void Scope::End(Service& service)
{
    if (service.IsGiven || !service.IsThere()) return;
    // Set before the calls, so that a Close from within Dispose passes over this service.
    service.IsEnded = true;
    Living* const life = service.Life.Get();
    if (service.Owner && life) Ownership::End(*life);
    if (service.Roles.Disposable) LogErrors([&] { service.Roles.Disposable->Dispose(); }, life);
    // After `Dispose`, since the other owner may destroy the object now.
    if (service.Return) service.Return();
}

void Scope::LeaveParent()
{
    if (!contents->Parent) return;
    auto& siblings = contents->Parent->contents->Children;
    const auto self = std::ranges::find(siblings, this, &std::shared_ptr<Scope>::get);
    // Moved and not freed, because `Close` is still running on this scope.
    Outermost().contents->Disposed.push_back(std::move(*self));
    siblings.erase(self);
}

Scope& Scope::Outermost()
{
    Scope* scope = this;
    while (scope->contents->Parent)
        scope = scope->contents->Parent.get();
    return *scope;
}

void Scope::ReleaseDisposed()
{
    // Only this list knows a scope that no task and no scope inside refers to. The inner ones come first.
    for (std::shared_ptr<Scope>& scope : std::exchange(contents->Disposed, {}))
    {
        // Say C lies inside P and the list is C, P. Freeing C drops its hold on P, whose count
        // falls from 2 to 1 in time for its own turn. A task that keeps C keeps both.
        if (scope.use_count() > 1) contents->Disposed.push_back(std::move(scope));
        scope.reset();
    }
}

void Scope::Tick(TickPhase phase)
{
    // Reuses the buffer's capacity, while a Tick within this one gets its own. The walk needs a
    // fixed list, as calls may make or dispose scopes. It holds plain pointers, so
    // `ReleaseDisposed` must not run meanwhile.
    std::vector<Scope*> scopes = std::exchange(contents->Ticking, {});
    scopes.clear();
    AddTree(scopes);
    for (Scope* scope : scopes)
        scope->contents->Called.Tick(phase);
    contents->Ticking = std::move(scopes);
}

void Scope::AddTree(std::vector<Scope*>& scopes)
{
    // Outer before inner: A with children B and C, and D inside B, gives A, B, D, C.
    scopes.push_back(this);
    for (const std::shared_ptr<Scope>& child : contents->Children)
        child->AddTree(scopes);
}

const std::string& Scope::Name() const
{
    return contents->Name;
}

const std::weak_ptr<void>& Scope::Memory() const
{
    return contents->Memory;
}

} // namespace Engine
