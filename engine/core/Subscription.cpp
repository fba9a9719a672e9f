/*
 * Wraps a function as a Registration, so that a Subscription can call it.
 */
#include "engine/core/Subscription.h"

#include "engine/core/Log.h"

namespace Engine
{

namespace
{
class Call final : public Registration
{
public:
    explicit Call(std::move_only_function<void()> end) : end(std::move(end)) {}

    void Remove() noexcept override
    {
        // Emptied before the call, so a second Remove does nothing, even one from inside `end`.
        if (auto call = std::exchange(end, nullptr)) LogErrors(std::ref(call));
    }

private:
    std::move_only_function<void()> end;
};
} // namespace

Subscription::Subscription(std::move_only_function<void()> end) : Subscription(*new Call(std::move(end))) {}

} // namespace Engine
