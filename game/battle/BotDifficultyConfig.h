#pragma once

#include "game/common/ConfigAsset.h"

namespace KV
{

/// How well an opponent plays.
class BotDifficultyConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

private:
    BOOST_DESCRIBE_CLASS(BotDifficultyConfig, (ConfigAsset), (), (), ())
};

} // namespace KV
