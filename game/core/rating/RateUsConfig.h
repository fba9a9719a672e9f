#pragma once

#include "engine/data/Asset.h"
#include "game/core/restrictions/IRestriction.h"

namespace KV
{

/// When a player may be asked what he thinks of the game.
class RateUsConfig : public Asset
{
public:
    using Asset::Asset;

    KV::Restrictions Restrictions;

private:
    BOOST_DESCRIBE_CLASS(RateUsConfig, (Asset), (Restrictions), (), ())
};

} // namespace KV
