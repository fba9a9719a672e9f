#pragma once

#include <functional>
#include <utility>

namespace Engine
{

/// Something that was registered somewhere and can be taken back there. Intrusively counted; main thread only.
class Registration
{
public:
    virtual void Remove() noexcept = 0;

    void Hold() { holders++; }

    void Release()
    {
        if (--holders == 0) delete this;
    }

protected:
    virtual ~Registration() = default;

private:
    int holders = 0;
};

/// Ends a registration when it goes: that of an event handler, a cancellation callback, a held lock. An empty one does
/// nothing, and neither does one whose other side is gone.
class [[nodiscard]] Subscription
{
public:
    Subscription() = default;

    explicit Subscription(Registration& registration) : registration(&registration) { registration.Hold(); }

    /// Calls `end` once, when it goes or is reset. What that throws is logged.
    explicit Subscription(std::move_only_function<void()> end);

    Subscription(Subscription&& other) noexcept : registration(std::exchange(other.registration, nullptr)) {}

    Subscription& operator=(Subscription&& other) noexcept
    {
        Registration* previous = std::exchange(registration, std::exchange(other.registration, nullptr));
        End(previous);
        return *this;
    }

    ~Subscription() { End(registration); }

    void Reset() { End(std::exchange(registration, nullptr)); }

    explicit operator bool() const { return registration != nullptr; }

private:
    static void End(Registration* registration)
    {
        if (!registration) return;
        registration->Remove();
        registration->Release();
    }

    Registration* registration = nullptr;
};

} // namespace Engine
