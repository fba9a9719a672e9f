#pragma once

#include "game/common/ConfigAsset.h"

namespace KV
{

/// How an opponent moves its gun before it fires.
class BotAimStyleConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

private:
    BOOST_DESCRIBE_CLASS(BotAimStyleConfig, (ConfigAsset), (), (), ())
};

} // namespace KV
