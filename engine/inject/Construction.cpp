/*
 * Finds what a constructor asks for while its object is being made. Constructions form a chain
 * through `outer` with the innermost in `current`, so they must end in the reverse order of their
 * beginning. Values of the recipe go before services of the scope, and one making hands each out
 * once. A Creation also holds memory that is there before its object and destroys the object in
 * the end.
 */
#include "engine/inject/Construction.h"

#include "engine/core/Errors.h"
#include "engine/inject/Recipe.h"
#include "engine/inject/Scope.h"

#include <fmt/format.h>

namespace Engine
{

namespace
{
const Construction* current = nullptr;
} // namespace

Construction::Construction(Scope& scope, const ServiceKey& made, const Recipe& recipe)
    : scope(scope), made(made), recipe(&recipe), outer(current), making(scope.Memory())
{
    // Comes before the change of `current`: when it throws, no destructor runs that would set it
    // back.
    CheckCircle();
    current = this;
}

Construction::Construction(Scope& scope, const ServiceKey& made, std::weak_ptr<void> memory)
    : scope(scope), made(made), recipe(nullptr), outer(current), making(scope.Memory(), std::move(memory))
{
    current = this;
}

Construction::~Construction()
{
    current = outer;
}

const Construction* Construction::Current()
{
    return current;
}

void Construction::CheckCircle() const
{
    // The same recipe in another scope is no circle, since that scope may have an object of its
    // own. With A, B, A nested, the text grows from "A" to "B needs A" to "A needs B needs A".
    const Construction* same = outer;
    while (same && (same->recipe != recipe || &same->scope != &scope))
        same = same->outer;
    if (!same) return;

    std::string circle(made.ShortName());
    for (const Construction* each = outer; each != same->outer; each = each->outer)
        circle = fmt::format("{} needs {}", each->made.ShortName(), circle);
    throw InvalidOperationError(circle + ". One of them must take the other as Lazy.");
}

void* Construction::Take(const ServiceKey& type)
{
    if (const GivenValue* value = TakeValue(type)) return value->Present();
    return scope.GetService(type);
}

std::shared_ptr<void> Construction::TakeShared(const ServiceKey& type)
{
    if (const GivenValue* value = TakeValue(type)) return {value->Owner, value->Object};
    return scope.GetShared(type);
}

std::vector<void*> Construction::TakeAll(const ServiceKey& type)
{
    return scope.FindServices(type);
}

const GivenValue* Construction::TakeValue(const ServiceKey& type)
{
    if (!recipe) return nullptr;
    // Keys are compared by address. Of two values of one type, the first call takes index 0 and
    // leaves the mask at 1, the second takes index 1 and leaves it at 3, and a third gets null.
    for (std::size_t i = 0; i < recipe->Values.size(); i++)
    {
        if (recipe->Values[i].Type != &type || takenValues >> i & 1) continue;
        takenValues |= 1u << i;
        return &recipe->Values[i];
    }
    return nullptr;
}

void Construction::CheckAllTaken() const
{
    for (std::size_t i = 0; i < recipe->Values.size(); i++)
        if (!(takenValues >> i & 1))
            throw InvalidOperationError(
                fmt::format("{} was given a value of type {} that its constructor doesn't take.", made.ShortName(),
                            recipe->Values[i].Type->ShortName()));
}

void Construction::Adopt(Living& object)
{
    Ownership::SetScope(object, scope.Memory());
}

struct Creation::Memory
{
    void* Object = nullptr;
    void (*Destroy)(void*) = nullptr;

    ~Memory()
    {
        // Still null when the constructor threw, as `Own` is called after it.
        if (Object) Destroy(Object);
    }
};

Creation::Creation(Scope& scope, const ServiceKey& made) : Creation(scope, made, std::make_shared<Memory>()) {}

Creation::Creation(Scope& scope, const ServiceKey& made, std::shared_ptr<Memory> memory)
    : Construction(scope, made, memory), memory(std::move(memory))
{}

Creation::~Creation() = default;

std::shared_ptr<void> Creation::Own(void* object, void (*destroy)(void*), Living* living)
{
    memory->Object = object;
    memory->Destroy = destroy;
    if (!living) return memory;
    // The owners share this handle. Its end only drops its hold on the memory, so the object stays
    // while a task keeps that.
    return std::shared_ptr<Living>(living, [memory = memory](Living*) mutable { memory.reset(); });
}

} // namespace Engine
