/*
 * Turns a granted pass into more days on the player's expiry time.
 */
#include "game/core/adverts/AdFreePassContent.h"

#include "engine/core/Log.h"

#include <fmt/format.h>

namespace KV
{

bool AdFreePassContentProcessor::TryProcess(const IGameContent& content, IGameContentHandler&, std::string_view source)
{
    if (!dynamic_cast<const AdFreePassContent*>(&content)) return false;
    if (!pass.TryExtend(offer.Duration()))
        Log::Error(fmt::format("Ad-free pass could not be extended by {} days from {}.", offer.DurationDays, source));
    // Content of this type is claimed either way; false means it belongs elsewhere.
    return true;
}

} // namespace KV
