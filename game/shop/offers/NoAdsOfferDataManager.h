#pragma once

#include "engine/inject/Lazy.h"
#include "game/core/save/SaveData.h"
#include "game/shop/offers/NoAdsOfferConfig.h"

namespace KV
{

class AdFreePassDataManager;
class AdsDataManager;
class IAdsService;
class RestrictionsProcessor;

/// When the offer against adverts may open by itself: once before the first of them, and again after so many more.
class NoAdsOfferDataManager : public Living, public ISavable
{
public:
    /// Some restrictions ask those who are saved, so they are made later.
    NoAdsOfferDataManager(const NoAdsOfferConfig& config, Lazy<RestrictionsProcessor> restrictions,
                          const IAdsService& ads, const AdsDataManager& views, const AdFreePassDataManager& pass)
        : config(config), restrictions(std::move(restrictions)), ads(ads), views(views), pass(pass)
    {}

    const NoAdsOfferConfig& Config() const { return config; }

    bool IsAvailable() const;

    /// Nor does it disturb those whose pass runs.
    bool CanAutoShow() const;

    bool IsFirstOffer() const { return !saved.HasBeenShown; }

    bool IsRepeatDue() const;

    void MarkShown();

    void Load(const SaveData& data) override { saved = data.NoAdsOffer; }

    void Save(SaveData& data) override { data.NoAdsOffer = saved; }

private:
    const NoAdsOfferConfig& config;
    Lazy<RestrictionsProcessor> restrictions;
    const IAdsService& ads;
    const AdsDataManager& views;
    const AdFreePassDataManager& pass;
    NoAdsOfferSaveData saved;
};

} // namespace KV
