#pragma once

#include "game/core/adverts/AdsDataManager.h"
#include "game/core/adverts/IAdsService.h"
#include "game/core/restrictions/RestrictionProcessor.h"

namespace KV
{

/// Passes once the player has seen an advert that he didn't ask for, or until then.
class IsInterstitialShownRestriction : public IRestriction
{
public:
    bool Invert = false;

    BOOST_DESCRIBE_CLASS(IsInterstitialShownRestriction, (IRestriction), (Invert), (), ())
};

/// Passes for those who have bought an end to adverts, or for all others.
class NoAdsRestriction : public IRestriction
{
public:
    bool Invert = false;

    BOOST_DESCRIBE_CLASS(NoAdsRestriction, (IRestriction), (Invert), (), ())
};

class IsInterstitialShownRestrictionProcessor : public RestrictionProcessor<IsInterstitialShownRestriction>
{
public:
    explicit IsInterstitialShownRestrictionProcessor(const AdsDataManager& data) : data(data) {}

protected:
    bool IsPassedInternal(const IsInterstitialShownRestriction& restriction) override
    {
        return (data.InterstitialsViewsCounter.Value() > 0) != restriction.Invert;
    }

private:
    const AdsDataManager& data;
};

class NoAdsRestrictionProcessor : public RestrictionProcessor<NoAdsRestriction>
{
public:
    explicit NoAdsRestrictionProcessor(const IAdsService& ads) : ads(ads) {}

protected:
    bool IsPassedInternal(const NoAdsRestriction& restriction) override
    {
        return ads.IsNoAdsMode() != restriction.Invert;
    }

private:
    const IAdsService& ads;
};

} // namespace KV
