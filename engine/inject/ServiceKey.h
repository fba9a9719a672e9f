#pragma once

#include <string_view>

namespace Engine
{

/// Stands for a class where the container works without its type. Compared by address; the class may be incomplete.
struct ServiceKey
{
    std::string_view ClassName; // with its namespaces

    /// Without namespaces.
    std::string_view ShortName() const;
};

template <class T>
consteval std::string_view ReadClassName()
{
    const std::string_view function = __PRETTY_FUNCTION__; // "… [T = Engine::Scope]"
    const std::size_t start = function.find("[T = ") + 5;
    return function.substr(start, function.size() - start - 1);
}

template <class T>
inline constexpr ServiceKey KeyOf{ReadClassName<T>()};

} // namespace Engine
