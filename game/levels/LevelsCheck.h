#pragma once

#include <cstddef>

namespace Engine
{
class Assets;
}

namespace KV
{

class LevelConfig;

/// In its scene; none without one.
std::size_t CountOpponentPlaces(Engine::Assets& assets, const LevelConfig& level);

/// Adds to the asset check: the campaign's configuration holds what it promises, and every scene has a place for each
/// opponent that may come. In the game the others stay away.
void AddLevelsCheck(Engine::Assets& assets);

} // namespace KV
