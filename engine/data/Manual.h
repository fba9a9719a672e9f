#pragma once

#include <string>

namespace Engine
{

class TypeInfo;

/// The manual for authors: a type's members with what they take, their limits and initial values, and its actions.
std::string DescribeType(const TypeInfo& type);

} // namespace Engine
