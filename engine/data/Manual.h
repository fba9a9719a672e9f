#pragma once

#include <string>
#include <vector>

namespace Engine
{

class TypeInfo;
class TypeRegistry;

/// The manual for authors: a type's members with what they take, their limits and initial values, and its actions.
std::string DescribeType(const TypeInfo& type);

/// All that it can describe: the registered types, and the records that stand in them, to any depth.
std::vector<const TypeInfo*> DescribedTypes(const TypeRegistry& types);

} // namespace Engine
