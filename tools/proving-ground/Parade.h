#pragma once

#include <filesystem>

// Pictures of all of the player's vehicles.

/// Side by side on the same scale: a column for each, from ahead, the side, behind and above.
void SaveParade(const std::filesystem::path& file);

/// A row for each: as the player sees it, then from ahead and from behind, after a shell has hit each of its zones.
void SaveHits(const std::filesystem::path& file);
