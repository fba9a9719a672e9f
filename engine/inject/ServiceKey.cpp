#include "engine/inject/ServiceKey.h"

namespace Engine
{

std::string_view ServiceKey::ShortName() const
{
    const std::size_t end = ClassName.find('<'); // the arguments of a template keep their namespaces
    const std::size_t start = ClassName.rfind("::", end);
    return start == std::string_view::npos ? ClassName : ClassName.substr(start + 2);
}

} // namespace Engine
