#pragma once

#include <span>
#include <string_view>

namespace KV
{

/// All services of the root scope by class name, in the order in which they are made and called.
std::span<const std::string_view> RegistrationOrder();

} // namespace KV
