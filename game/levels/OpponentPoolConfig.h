#pragma once

#include "game/common/ConfigAsset.h"

namespace KV
{

/// Who may stand in one of a level's places for opponents.
class OpponentPoolConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

private:
    BOOST_DESCRIBE_CLASS(OpponentPoolConfig, (ConfigAsset), (), (), ())
};

} // namespace KV
