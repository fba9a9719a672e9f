#pragma once

#include <memory>
#include <utility>

namespace Engine
{

/// What remains of an object as long as somebody refers to it. Used by Living and Ref only.
struct Life
{
    int References = 1;
    int Frames = 0;                           // suspended coroutines that don't hold the object's own memory
    const char* Frame = nullptr;              // the latest of them, by name
    void (*EndFrames)(const Life&) = nullptr; // destroys them
    int Id = 0;
    bool Destroyed = false;

    void Release()
    {
        if (--References == 0) delete this;
    }
};

/// Base of everything that somebody else owns and may end while others still know it: scene objects, components,
/// services, view models, commands, scopes. Others hold a Ref; coroutines hold a Pin. Main thread only.
class Living : public std::enable_shared_from_this<Living>
{
public:
    Living(const Living&) = delete;
    Living& operator=(const Living&) = delete;

    /// Its owner has ended it; the memory may still serve tasks.
    bool IsDestroyed() const { return life->Destroyed; }

    /// Never 0, never used again in a run.
    int InstanceId() const { return life->Id; }

    /// How many of them the whole program has in memory: for finding leaks.
    static int Count();

protected:
    Living();
    virtual ~Living();

private:
    friend class Ownership;
    friend class Pin;
    template <class T>
    friend class Ref;

    Life* life;
    std::weak_ptr<void> scope;  // memory of the container scope in which it was made or injected
    std::weak_ptr<void> around; // memory of the object in whose constructor it was made, if not itself
};

/// For owners alone: containers, scenes, and whoever else decides when an object ends.
class Ownership
{
public:
    /// From now on IsDestroyed says true, and every Ref tests false.
    static void End(Living& object) { object.life->Destroyed = true; }

    /// The memory on which the object's references to services rely.
    static void SetScope(Living& object, std::weak_ptr<void> memory) { object.scope = std::move(memory); }

    /// While one of these lives, every new Living object belongs to the given scope memory from its first line on. The
    /// memory of an object with an owner of its own is `around` it and its members: tasks may begin in a constructor.
    class Making
    {
    public:
        explicit Making(std::weak_ptr<void> scope, std::weak_ptr<void> around = {});
        ~Making();
        Making(const Making&) = delete;
        Making& operator=(const Making&) = delete;

    private:
        std::weak_ptr<void> previousScope, previousAround;
    };
};

/// Keeps an object's memory, and that of its scope, without keeping the object from being ended. An object that lies on
/// the stack can't be kept: when it is destroyed under a Pin, the program stops and names `what`. Only an error that
/// takes an object away, that of its constructor above all, ends its coroutines with it.
class Pin
{
public:
    Pin() = default;
    explicit Pin(const Living& object, const char* what = "");

    Pin(Pin&& other) noexcept
        : scope(std::move(other.scope)), memory(std::move(other.memory)), watched(std::exchange(other.watched, nullptr))
    {}

    Pin& operator=(Pin&& other) noexcept
    {
        std::swap(scope, other.scope);
        std::swap(memory, other.memory);
        std::swap(watched, other.watched);
        return *this;
    }

    ~Pin()
    {
        if (watched) Unwatch();
    }

    /// Says later that a coroutine keeps the object, and how all those of an object are ended.
    void Name(const char* coroutine, void (*endFrames)(const Life&))
    {
        if (!watched) return;
        watched->Frame = coroutine;
        watched->EndFrames = endFrames;
    }

    bool Watches(const Life& life) const { return watched == &life; }

private:
    void Unwatch() noexcept;

    std::shared_ptr<void> scope; // declared first: goes last
    std::shared_ptr<const void> memory;
    Life* watched = nullptr;
};

/// The Living part of an object that is known by an interface. Throws InvalidCastError when it has none.
template <class T>
const Living& LivingPart(const T& object);
[[noreturn]] void ThrowNotLiving();

/// Holds the object's memory and that of the scope that injected it.
template <class T>
std::shared_ptr<T> Keep(T& object)
{
    return std::shared_ptr<T>(std::make_shared<Pin>(LivingPart(object), "Keep"), &object);
}

template <class T>
const Living& LivingPart(const T& object)
{
    if constexpr (std::is_base_of_v<Living, T>)
        return object;
    else
    {
        const Living* living = dynamic_cast<const Living*>(&object);
        if (!living) ThrowNotLiving();
        return *living;
    }
}

} // namespace Engine
