#pragma once

#include "game/common/ConfigAsset.h"

namespace KV
{

/// How an opponent drives.
class BotDrivingStyleConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

private:
    BOOST_DESCRIBE_CLASS(BotDrivingStyleConfig, (ConfigAsset), (), (), ())
};

} // namespace KV
