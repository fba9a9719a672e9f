#pragma once

#include "game/common/ConfigAsset.h"

namespace KV
{

/// A level. Its id names its scene, too.
class LevelConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

private:
    BOOST_DESCRIBE_CLASS(LevelConfig, (ConfigAsset), (), (), ())
};

/// All levels of the game.
class LevelsConfig : public ConfigsAsset<LevelConfig>
{
    BOOST_DESCRIBE_CLASS(LevelsConfig, (ConfigsAsset<LevelConfig>), (), (), ())
};

} // namespace KV
