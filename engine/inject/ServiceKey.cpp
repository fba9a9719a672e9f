#include "engine/inject/ServiceKey.h"

#include <cstdlib>
#include <cxxabi.h>
#include <memory>

namespace Engine
{

std::string_view ServiceKey::ShortName() const
{
    const std::size_t end = ClassName.find('<'); // the arguments of a template keep their namespaces
    const std::size_t start = ClassName.rfind("::", end);
    return start == std::string_view::npos ? ClassName : ClassName.substr(start + 2);
}

std::string ReadClassName(const std::type_info& type)
{
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status),
                                                           &std::free);
    return status == 0 ? name.get() : type.name();
}

} // namespace Engine
