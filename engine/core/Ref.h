#pragma once

#include "engine/core/Living.h"

#include <functional>
#include <utility>

namespace Engine
{

[[noreturn]] void ThrowGone(bool wasSet);

/// Refers to an object that somebody else owns: a Living class, or an interface that the object implements. It tests
/// false once the object has been ended, never dangles, and compares and hashes by identity even then. There is no
/// comparison with nullptr: ask `if (!ref)`.
template <class T>
class Ref
{
public:
    Ref() = default;

    Ref(T& object) : life(LivingPart(object).life), object(&object) { life->References++; }

    Ref(T* object) : Ref()
    {
        if (object) *this = Ref(*object);
    }

    Ref(const Ref& other) : life(other.life), object(other.object)
    {
        if (life) life->References++;
    }

    Ref(Ref&& other) noexcept : life(std::exchange(other.life, nullptr)), object(std::exchange(other.object, nullptr))
    {}

    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(const Ref<U>& other) : life(other.life), object(other.life && !other.life->Destroyed ? other.object : nullptr)
    {
        if (life) life->References++;
    }

    ~Ref()
    {
        if (life) life->Release();
    }

    Ref& operator=(Ref other) noexcept
    {
        std::swap(life, other.life);
        std::swap(object, other.object);
        return *this;
    }

    /// Set, and not destroyed.
    explicit operator bool() const { return life && !life->Destroyed; }

    /// Never set: tells "none" from "gone".
    bool IsEmpty() const { return !life; }

    /// Null when gone.
    T* Get() const { return *this ? object : nullptr; }

    /// ObjectDisposedError when gone, instead of a crash.
    T* operator->() const
    {
        if (!*this) ThrowGone(life != nullptr);
        return object;
    }

    T& operator*() const { return *operator->(); }

    /// The object's id, also after its end; 0 when never set.
    int InstanceId() const { return life ? life->Id : 0; }

    template <class U>
    bool operator==(const Ref<U>& other) const
    {
        return life == other.life;
    }

private:
    template <class U>
    friend class Ref;

    Life* life = nullptr;
    T* object = nullptr;
};

template <class T>
Ref(T&) -> Ref<T>;

} // namespace Engine

template <class T>
struct std::hash<Engine::Ref<T>>
{
    std::size_t operator()(const Engine::Ref<T>& ref) const noexcept
    {
        return static_cast<std::size_t>(ref.InstanceId());
    }
};
