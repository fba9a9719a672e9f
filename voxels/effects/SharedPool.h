#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/scene/Template.h"

#include <boost/describe/class.hpp>
#include <map>
#include <vector>

namespace Cindrel
{

class SharedPool;

/// How many objects of one template there are. What is below 1 counts as the initial value.
struct SharedPoolSettings
{
    int Prewarm = 0;                  // made when the template is first used
    int PoolSize = 128;               // kept for their next use
    int MaxActiveObjectsCount = 1024; // in use at once

    SharedPoolSettings Normalized() const;

    BOOST_DESCRIBE_CLASS(SharedPoolSettings, (), (Prewarm, PoolSize, MaxActiveObjectsCount), (), ())
};

/// What components implement whose objects effects rent by the hundred. They sleep until the renter wakes them, and
/// return in their own time.
class ISharedPooledItem
{
public:
    virtual ~ISharedPooledItem() = default;

    virtual const SharedPoolSettings& GetPoolSettings() const = 0;

    bool IsLeased() const { return isLeased; }

    /// Cancels when the rent ends.
    Engine::Token Lease() const { return lease.GetToken(); }

    /// Ends the rent. The object returns to its pool as soon as it has put itself away.
    void RequestPoolRelease();

protected:
    /// The object is new, and asleep.
    virtual void OnMade() {}

    /// Leaves the object asleep and empty. After an error it is destroyed.
    virtual Engine::Task<> PutAway() = 0;

    /// Nobody needs it any more. Asked once a frame while it is rented.
    virtual bool ShouldReturnToPool() const = 0;

    /// For OnDestroyed: whoever destroys it, the pool has to know.
    void LeavePool();

private:
    friend class SharedPool;

    void EndLease();

    SharedPool* pool = nullptr;
    bool isLeased = false;
    Engine::CancellationSource lease;
};

/// The objects of one template, shared by all who name it.
///
///     SharedPool& pool = SharedPools::Current().Get(*Prefab);
///     if (auto* piece = pool.TryRent<PooledVoxelFragment>()) …
class SharedPool
{
public:
    explicit SharedPool(ISharedPooledItem& model);

    /// A sleeping object, or null when too many are in use. T is the template's class.
    template <class T>
    T* TryRent()
    {
        return static_cast<T*>(TryRent());
    }

    /// Those that are rented or still on their way back. One that leaves gives its place to the last one, so whoever
    /// releases some begins at the end.
    const std::vector<ISharedPooledItem*>& ActiveItems() const { return active; }

private:
    friend class ISharedPooledItem;
    friend class SharedPools;

    ISharedPooledItem* TryRent();
    ISharedPooledItem* TakeIdleOrMake();
    ISharedPooledItem& Make();
    static Engine::Task<> TakeBack(Engine::Ref<ISharedPooledItem> item);
    void Keep(ISharedPooledItem& item);
    void Forget(const ISharedPooledItem& item);
    void ReleaseSpent();
    void ReleaseAll();

    const Engine::Ref<ISharedPooledItem> model;
    const SharedPoolSettings settings;
    std::vector<ISharedPooledItem*> active, idle; // the idle one that came last goes first
};

/// All pools of the run. Their objects stand in the permanent scene, so levels have to take back what they threw.
class SharedPools
{
public:
    static SharedPools& Current();

    SharedPools();

    /// Made at the first call for the template.
    SharedPool& Get(ISharedPooledItem& model);

    /// Takes back everything that is rented.
    void ReleaseAll();

private:
    friend class SharedPool;

    Engine::SceneObject& Host();

    std::map<int, SharedPool> pools; // by the template's id
    Engine::Ref<Engine::SceneObject> host;
    Engine::Subscription tick;
};

} // namespace Cindrel
