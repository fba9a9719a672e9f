#pragma once

#include <cstddef>
#include <utility>
#include <vector>

namespace Engine
{

/// As a constructor's parameter: every service that answers for T. Those of the own scope come first, in order of
/// registration, then those of its parents, outwards.
///
///     for (IGameContentProcessor& processor : processors) …
template <class T>
class All
{
public:
    class Iterator
    {
    public:
        using value_type = T;
        using difference_type = std::ptrdiff_t;

        Iterator() = default;

        explicit Iterator(void* const* service) : service(service) {}

        T& operator*() const { return *static_cast<T*>(*service); }

        Iterator& operator++()
        {
            service++;
            return *this;
        }

        Iterator operator++(int) { return Iterator(service++); }

        bool operator==(const Iterator&) const = default;

    private:
        void* const* service = nullptr;
    };

    All() = default;

    /// For the container: each one points to a T.
    explicit All(std::vector<void*> services) : services(std::move(services)) {}

    Iterator begin() const { return Iterator(services.data()); }

    Iterator end() const { return Iterator(services.data() + services.size()); }

    std::size_t Size() const { return services.size(); }

private:
    std::vector<void*> services;
};

} // namespace Engine
