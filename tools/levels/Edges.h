#pragma once

#include "engine/scene/Scene.h"

#include <filesystem>

/// Looks for the end of the world in a level. Shells fly from the player's place in all directions and at all heights,
/// and the battle's own cameras follow them, in the widest and in the tallest window. Where they see sky below the
/// horizon, that is painted and counted. Tells what was found, and saves the six worst views of each window.
void MeasureEdges(const Engine::Scene& scene, const std::filesystem::path& folder);
