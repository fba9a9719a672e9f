#pragma once

#include <algorithm>
#include <functional>
#include <limits>
#include <utility>
#include <vector>

namespace Engine
{

[[noreturn]] void ThrowReturnedTwice();

/// Keeps things that are dear to make for their next use. T is what refers to one: a pointer, a shared_ptr, a Ref.
///
///     ObjectPool<std::shared_ptr<Batch>> pool({.Make = [] { return std::make_shared<Batch>(); },
///                                              .OnReturn = [](auto& batch) { batch->Reset(); },
///                                              .MostIdle = 64});
template <class T>
class ObjectPool
{
public:
    /// All but Make may be left out.
    struct Actions
    {
        std::function<T()> Make;
        std::function<void(T&)> OnTake, OnReturn, Destroy;
        std::size_t MostIdle = std::numeric_limits<std::size_t>::max(); // what is returned beyond that is destroyed
    };

    explicit ObjectPool(Actions actions) : actions(std::move(actions)) {}

    ObjectPool(const ObjectPool&) = delete;
    ObjectPool& operator=(const ObjectPool&) = delete;

    ~ObjectPool() { Clear(); }

    /// The one returned last, or a new one.
    T Take()
    {
        T item = TakeIdleOrMake();
        if (actions.OnTake) actions.OnTake(item);
        return item;
    }

    /// Returning one that lies in the pool already throws InvalidOperationError.
    void Return(T item)
    {
        if (std::ranges::find(idle, item) != idle.end()) ThrowReturnedTwice();
        if (actions.OnReturn) actions.OnReturn(item);
        if (idle.size() < actions.MostIdle)
            idle.push_back(std::move(item));
        else if (actions.Destroy)
            actions.Destroy(item);
    }

    /// Destroys what lies in the pool; what was taken can still be returned.
    void Clear()
    {
        for (T& item : std::exchange(idle, {}))
            if (actions.Destroy) actions.Destroy(item);
    }

    std::size_t IdleCount() const { return idle.size(); }

private:
    T TakeIdleOrMake()
    {
        if (idle.empty()) return actions.Make();
        T item = std::move(idle.back());
        idle.pop_back();
        return item;
    }

    Actions actions;
    std::vector<T> idle;
};

} // namespace Engine
