#pragma once

#include "engine/data/Asset.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// What the whole game agrees on.
class GameConfig : public Asset
{
public:
    using Asset::Asset;

    /// While a shot flies, the side that hasn't fired may drive.
    bool MovementDuringOpponentShotEnabled = false;

private:
    BOOST_DESCRIBE_CLASS(GameConfig, (Asset), (MovementDuringOpponentShotEnabled), (), ())
};

} // namespace KV
