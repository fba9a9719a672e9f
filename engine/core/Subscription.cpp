#include "engine/core/Subscription.h"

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
        if (auto call = std::exchange(end, nullptr)) call();
    }

private:
    std::move_only_function<void()> end;
};
} // namespace

Subscription::Subscription(std::move_only_function<void()> end) : Subscription(*new Call(std::move(end))) {}

} // namespace Engine
