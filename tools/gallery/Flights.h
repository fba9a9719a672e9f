#pragma once

#include <filesystem>

namespace Gallery
{

/// Rewards on their way from their tiles to the counters of the currency panel, from moment to moment.
void DrawFlights(const std::filesystem::path& folder);

} // namespace Gallery
