#pragma once

#include <string>
#include <typeinfo>

namespace KV
{

/// The name under which a class is registered, as in "KV.Restrictions.BoolRestriction"; else the one that follows from
/// its namespaces. For messages.
std::string FullTypeName(const std::type_info& type);

} // namespace KV
