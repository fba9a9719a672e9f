/*
 * Drops the name from the player's profile and reports a change only if there was one.
 */
#include "game/core/save/migrations/Migration_1_0_7.h"

#include "game/core/save/migrations/TreeTools.h"

namespace KV
{

bool Migration_1_0_7::Change(boost::json::object& record) const
{
    boost::json::object* profile = FindObject(record, "PlayerProfile");
    return profile && profile->stable_erase("Name") > 0;
}

} // namespace KV
