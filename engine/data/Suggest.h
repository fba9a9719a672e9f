#pragma once

#include <span>
#include <string_view>

namespace Engine
{

/// Which of the names the author of a misspelt one probably meant; empty when none is close.
std::string_view Suggest(std::string_view wrong, std::span<const std::string_view> names);

} // namespace Engine
