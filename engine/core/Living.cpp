/*
 * Keeps count of the living objects and guards their memory against coroutines that still need it.
 * A new object takes its scope and surroundings from thread-local values that a Making sets and
 * puts back, so Makings must end in reverse order.
 */
#include "engine/core/Living.h"

#include "engine/core/Errors.h"

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <exception>

namespace Engine
{

namespace
{
std::atomic<int> lastInstanceId = 0, count = 0;
thread_local std::weak_ptr<void> scopeOfNewObjects, aroundNewObjects;
} // namespace

Living::Living() : life(new Life{.Id = ++lastInstanceId}), scope(scopeOfNewObjects), around(aroundNewObjects)
{
    count.fetch_add(1, std::memory_order_relaxed);
}

int Living::Count()
{
    return count;
}

Living::~Living()
{
    // EndFrames destroys the coroutines, and their Pins lower Frames again; what is still left
    // stops the program below.
    if (life->Frames > 0 && life->EndFrames && std::uncaught_exceptions() > 0) life->EndFrames(*life);
    if (life->Frames > 0)
    {
        std::fprintf(stderr, "An object was destroyed under its own suspended coroutine: %s\n", life->Frame);
        std::abort();
    }
    life->Destroyed = true;
    // Gives up only the object's own reference: the Life stays while others count on it.
    life->Release();
    count.fetch_sub(1, std::memory_order_relaxed);
}

Ownership::Making::Making(std::weak_ptr<void> scope, std::weak_ptr<void> around)
    : previousScope(std::exchange(scopeOfNewObjects, std::move(scope))),
      previousAround(std::exchange(aroundNewObjects, std::move(around)))
{}

Ownership::Making::~Making()
{
    scopeOfNewObjects = std::move(previousScope);
    aroundNewObjects = std::move(previousAround);
}

Pin::Pin(const Living& object, const char* what) : scope(object.scope.lock()), memory(object.weak_from_this().lock())
{
    // Without a shared_ptr of its own, as on the stack or still in its constructor, the object can
    // only be watched.
    if (memory) return;
    memory = object.around.lock();
    watched = object.life;
    watched->References++;
    watched->Frames++;
    watched->Frame = what;
}

void Pin::Unwatch() noexcept
{
    watched->Frames--;
    watched->Release();
}

void ThrowNotLiving()
{
    throw InvalidCastError("The object behind this interface can't be referred to, because it isn't a Living object.");
}

} // namespace Engine
