/*
 * Turns a granted NoAdsContent into the No Ads mode of the adverts service; the content has no
 * fields, its type says everything.
 */
#pragma once

#include "game/core/adverts/IAdsService.h"
#include "game/core/granting/GameContentGrantingSystem.h"

namespace KV
{

/// No more adverts between battles, for good.
class NoAdsContent : public IRestorableGameContent
{
public:
    BOOST_DESCRIBE_CLASS(NoAdsContent, (IRestorableGameContent), (), (), ())
};

class NoAdsContentProcessor : public IGameContentProcessor
{
public:
    explicit NoAdsContentProcessor(IAdsService& ads) : ads(ads) {}

    bool TryProcess(const IGameContent& content, IGameContentHandler&, std::string_view) override
    {
        // Compares the exact dynamic type, so a class derived from NoAdsContent isn't taken
        // either.
        if (typeid(content) != typeid(NoAdsContent)) return false;
        ads.SetNoAdsMode(true);
        return true;
    }

private:
    IAdsService& ads;
};

} // namespace KV
