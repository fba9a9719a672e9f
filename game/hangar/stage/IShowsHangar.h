#pragma once

#include "game/hud/IHidesLevel.h"

namespace KV
{

/// For windows behind which one sees the hangar in place of the level.
class IShowsHangar : public IShowsScene
{};

} // namespace KV
