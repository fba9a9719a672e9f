#pragma once

#include "game/meta/acquisition/ContentAcquisitionViewModel.h"

namespace KV
{

/// What it takes to get a vehicle or projectile, as members by which buttons show it: a base of its view model.
class ContentOffer
{
public:
    explicit ContentOffer(std::shared_ptr<ContentAcquisitionViewModel> acquisition)
        : Acquisition(std::move(acquisition))
    {}

    Observable<std::shared_ptr<ContentAcquisitionViewModel>> Acquisition;
    Observable<int> PurchasePrice;
    Observable<ItemType> PurchaseCurrency; // None where it isn't for sale
    Observable<std::string> IapPrice;
    Observable<bool> ShowIapPurchase;
    Observable<std::shared_ptr<RewardedAcquisitionActionViewModel>> Advert; // pays for it, or null
    Observable<bool> ShowAdvert;
    Observable<int> RequiredPlayerLevel;
    Observable<bool> ShowPlayerLevelRequirement;

protected:
    ~ContentOffer() = default;

    void ShowPrice(bool isForSale);
    void ShowGate(bool isOwned);

private:
    BOOST_DESCRIBE_CLASS(ContentOffer, (),
                         (Acquisition, PurchasePrice, PurchaseCurrency, IapPrice, ShowIapPurchase, Advert, ShowAdvert,
                          RequiredPlayerLevel, ShowPlayerLevelRequirement),
                         (), ())
};

} // namespace KV
