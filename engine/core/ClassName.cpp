/*
 * Turns the mangled name of a type into a readable one, and cuts that down to its last part.
 */
#include "engine/core/ClassName.h"

#include <cstdlib>
#include <cxxabi.h>
#include <memory>

namespace Engine
{

std::string FullClassName(const std::type_info& type)
{
    int status = 0;
    // __cxa_demangle allocates the text with malloc, so it must be released with free.
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status),
                                                           &std::free);
    return status == 0 ? name.get() : type.name();
}

std::string ShortClassName(const std::type_info& type)
{
    const std::string name = FullClassName(type);
    std::size_t start = 0, end = name.size();
    int depth = 0; // inside <…> and (…) stand other names
    for (std::size_t i = 0; i < name.size(); i++)
    {
        // A later colon outside brackets undoes this end: "A<int>::B" gives "B", while
        // "Engine::Signal<int>" gives "Signal".
        if (name[i] == '<' && depth == 0) end = i;
        if (name[i] == '<' || name[i] == '(') depth++;
        if (name[i] == '>' || name[i] == ')') depth--;
        if (depth > 0 || name[i] != ':') continue;
        start = i + 1;
        end = name.size();
    }
    return name.substr(start, end - start);
}

} // namespace Engine
