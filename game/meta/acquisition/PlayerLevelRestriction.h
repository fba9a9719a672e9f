#pragma once

#include "game/core/restrictions/IRestriction.h"

namespace KV
{

/// Opens something from a level of the player on.
class PlayerLevelRestriction : public IRestriction
{
public:
    int RequiredLevel = 1;

    /// The highest one that a list asks for; 0 where it asks for none.
    static int GetRequiredLevel(const Restrictions& restrictions);

    BOOST_DESCRIBE_CLASS(PlayerLevelRestriction, (IRestriction), (RequiredLevel), (), ())
};

} // namespace KV
