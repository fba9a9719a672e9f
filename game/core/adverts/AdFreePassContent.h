#pragma once

#include "game/core/adverts/AdFreePassDataManager.h"
#include "game/core/adverts/AdFreePassOfferConfig.h"

namespace KV
{

/// As many days without adverts as the offer says.
class AdFreePassContent : public IGameContent
{
public:
    BOOST_DESCRIBE_CLASS(AdFreePassContent, (IGameContent), (), (), ())
};

class AdFreePassContentProcessor : public IGameContentProcessor
{
public:
    AdFreePassContentProcessor(AdFreePassDataManager& pass, const AdFreePassOfferConfig& offer)
        : pass(pass), offer(offer)
    {}

    /// Also true when the calendar has no room for more days, which is logged.
    bool TryProcess(const IGameContent& content, IGameContentHandler& handler, std::string_view source) override;

private:
    AdFreePassDataManager& pass;
    const AdFreePassOfferConfig& offer;
};

} // namespace KV
