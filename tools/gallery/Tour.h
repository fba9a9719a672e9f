#pragma once

#include <filesystem>

namespace Gallery
{

/// A finger goes through windows that stand in a real frame: opens a list, scrolls it, opens a popup from an item,
/// types a name, and goes back by steps and by destination. Saves a picture of each stop on each screen, and throws
/// where it gets lost.
void TakeTour(const std::filesystem::path& folder);

} // namespace Gallery
