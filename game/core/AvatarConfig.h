#pragma once

#include "game/common/ConfigAsset.h"

namespace KV
{

/// A picture that stands for a player or an opponent.
class AvatarConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

private:
    BOOST_DESCRIBE_CLASS(AvatarConfig, (ConfigAsset), (), (), ())
};

} // namespace KV
