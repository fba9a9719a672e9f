#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

/// Which of the names the author of a misspelt one probably meant; empty when none is close.
std::string_view Suggest(std::string_view wrong, std::span<const std::string_view> names);

/// For people who have asked for it: There is no level "Quary". Did you mean "Quarry"?
std::string DescribeMissing(std::string_view kind, std::string_view wrong, const std::vector<std::string>& names);

} // namespace Engine
