#pragma once

#include <filesystem>

/// All of the player's vehicles side by side on the same scale: a column for each, from ahead, the side, behind and
/// above.
void SaveParade(const std::filesystem::path& file);
