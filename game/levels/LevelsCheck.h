#pragma once

#include <cstddef>

namespace Engine
{
class Assets;
}

namespace KV
{

class LevelConfig;

/// How many opponents its scene has a place for; 0 without a scene.
std::size_t CountOpponentPlaces(Engine::Assets& assets, const LevelConfig& level);

/// Adds to the asset check: the campaign's configuration holds what it promises, and every scene has a place for each
/// opponent that may come. In the game the others stay away.
void AddLevelsCheck(Engine::Assets& assets);

} // namespace KV
