/*
 * Rents out copies of templates and takes them back, with one pool for each template. TryRent
 * moves an item from idle to active. RequestPoolRelease ends the lease at once, but the item stays
 * in active and counts against the limit until TakeBack has put it away and Keep has made it idle
 * or destroyed it. On each Update the pools release the leased items that report they are due.
 */
#include "voxels/effects/SharedPool.h"

#include "engine/async/Combine.h"
#include "engine/host/Application.h"
#include "engine/scene/Scenes.h"

#include <algorithm>

namespace Cindrel
{

using namespace Engine;

SharedPoolSettings SharedPoolSettings::Normalized() const
{
    // Supplies the defaults for a size or limit below 1. Prewarm is clamped instead: 50 with a
    // size of 20 becomes 20, and -1 becomes 0.
    const SharedPoolSettings initial;
    const int size = PoolSize < 1 ? initial.PoolSize : PoolSize;
    return {std::clamp(Prewarm, 0, size), size,
            MaxActiveObjectsCount < 1 ? initial.MaxActiveObjectsCount : MaxActiveObjectsCount};
}

// ---- One object

void ISharedPooledItem::EndLease()
{
    // Cleared before the cancellation, so that a listener who asks for release again gets nowhere.
    isLeased = false;
    lease.Cancel();
}

void ISharedPooledItem::RequestPoolRelease()
{
    if (!isLeased) return;
    const Ref<ISharedPooledItem> self = *this; // whoever hears of the end may do anything
    EndLease();
    if (self) Engine::Forget(SharedPool::TakeBack(self));
}

void ISharedPooledItem::LeavePool()
{
    // The null pointer also tells a TakeBack that is still waiting to leave this item alone.
    if (pool) std::exchange(pool, nullptr)->Forget(*this);
    if (isLeased) EndLease();
}

// ---- The objects of a template

SharedPool::SharedPool(ISharedPooledItem& model) : model(model), settings(model.GetPoolSettings().Normalized())
{
    for (int i = 0; i < settings.Prewarm; i++)
        idle.push_back(&Make());
}

ISharedPooledItem& SharedPool::Make()
{
    Component& copy = CopyComponent(ComponentPart(*model), {.Active = false, .Parent = &SharedPools::Current().Host()});
    auto& item = *copy.As<ISharedPooledItem>();
    item.pool = this;
    return PrepareNew(copy.Object(), [&]() -> ISharedPooledItem& {
        item.OnMade();
        return item;
    });
}

ISharedPooledItem* SharedPool::TakeIdleOrMake()
{
    while (!idle.empty())
    {
        // Idle copies may have been doomed in the meantime, and those are taken out and passed
        // over. Once the template is gone, only idle copies can still be rented.
        ISharedPooledItem* const item = idle.back();
        idle.pop_back();
        if (!ComponentPart(*item).Object().IsDoomed()) return item;
    }
    return model ? &Make() : nullptr;
}

ISharedPooledItem* SharedPool::TryRent()
{
    if (static_cast<int>(active.size()) >= settings.MaxActiveObjectsCount) return nullptr;
    ISharedPooledItem* const item = TakeIdleOrMake();
    if (!item) return nullptr;
    active.push_back(item);
    // EndLease cancelled the source of the last lease, so each rental needs a new one.
    item->lease = CancellationSource();
    item->isLeased = true;
    return item;
}

Task<> SharedPool::TakeBack(Ref<ISharedPooledItem> item)
{
    const Outcome<> away = co_await Settle(item->PutAway());
    // While PutAway ran, the item may have been destroyed or have left its pool.
    if (!item || !item->pool) co_return;
    // An item whose clearing failed may be half reset, so it is destroyed and not rented again.
    if (away.HasValue())
        item->pool->Keep(*item);
    else
        Destroy(ComponentPart(*item).Object());
    away.Rethrow();
}

void SharedPool::Keep(ISharedPooledItem& item)
{
    // Takes the item out of both lists first, so that it can't stand in idle twice.
    Forget(item);
    if (static_cast<int>(idle.size()) < settings.PoolSize)
        idle.push_back(&item);
    else
        Destroy(ComponentPart(item).Object());
}

void SharedPool::Forget(const ISharedPooledItem& item)
{
    // The order of active has no meaning, so the last entry fills the gap.
    if (const auto found = std::ranges::find(active, &item); found != active.end())
    {
        *found = active.back();
        active.pop_back();
    }
    std::erase(idle, &item);
}

void SharedPool::ReleaseSpent()
{
    // Walks backwards because a release can shrink the list: an entry moved into a gap comes from
    // the part already visited. The check of i covers several leaving at once.
    for (std::size_t i = active.size(); i-- > 0;)
        if (i < active.size() && active[i]->isLeased && active[i]->ShouldReturnToPool())
            active[i]->RequestPoolRelease();
}

void SharedPool::ReleaseAll()
{
    for (std::size_t i = active.size(); i-- > 0;)
        if (i < active.size()) active[i]->RequestPoolRelease();
}

// ---- All of them

SharedPools& SharedPools::Current()
{
    return Application::Current().Shared<SharedPools>();
}

SharedPools::SharedPools()
    : tick(Application::Current().On(FrameStep::Update, [this] {
          for (auto& [id, pool] : pools)
              pool.ReleaseSpent();
      }))
{}

SceneObject& SharedPools::Host()
{
    if (!host) host = Scenes::Current().Permanent().Create("Shared pools");
    return *host;
}

SharedPool& SharedPools::Get(ISharedPooledItem& model)
{
    // Builds and prewarms a pool only at the first request for a template. Items point to their
    // pool, so the map must not move its values.
    return pools.try_emplace(ComponentPart(model).InstanceId(), model).first->second;
}

void SharedPools::ReleaseAll()
{
    for (auto& [id, pool] : pools)
        pool.ReleaseAll();
}

} // namespace Cindrel
