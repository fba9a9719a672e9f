#pragma once

#include <string>
#include <typeinfo>

namespace Engine
{

/// With its namespaces: "Engine::Scope".
std::string FullClassName(const std::type_info& type);

/// Without them, and without template arguments: "Scope".
std::string ShortClassName(const std::type_info& type);

/// That of the object itself, known by whatever base.
template <class T>
std::string ShortClassName(const T& object)
{
    return ShortClassName(typeid(object));
}

} // namespace Engine
