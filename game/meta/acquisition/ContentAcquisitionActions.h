#pragma once

#include "engine/ui/Sprite.h"
#include "engine/ui/binding/ViewModel.h"
#include "game/core/adverts/IAdsService.h"
#include "game/core/inventory/ItemValue.h"

namespace KV
{

enum class ContentAcquisitionActionKind
{
    Automatic,
    Currency,
    Rewarded,
    Iap
};
BOOST_DESCRIBE_ENUM(ContentAcquisitionActionKind, Automatic, Currency, Rewarded, Iap)

/// How the player gets a piece of content, for a button to show. This one is free.
class ContentAcquisitionActionViewModel : public ViewModel
{
public:
    explicit ContentAcquisitionActionViewModel(
        ContentAcquisitionActionKind kind = ContentAcquisitionActionKind::Automatic)
        : Kind(kind)
    {}

    Observable<ContentAcquisitionActionKind> Kind;

    BOOST_DESCRIBE_CLASS(ContentAcquisitionActionViewModel, (ViewModel), (Kind), (), ())
};

/// A price in coins, diamonds and the like.
class CurrencyAcquisitionActionViewModel : public ContentAcquisitionActionViewModel
{
public:
    CurrencyAcquisitionActionViewModel(const ItemValue& price, std::shared_ptr<Sprite> icon)
        : ContentAcquisitionActionViewModel(ContentAcquisitionActionKind::Currency), Currency(price.Item),
          Price(price.Value), Icon(std::move(icon))
    {}

    Observable<ItemType> Currency;
    Observable<int> Price;
    Observable<std::shared_ptr<Sprite>> Icon;

    BOOST_DESCRIBE_CLASS(CurrencyAcquisitionActionViewModel, (ContentAcquisitionActionViewModel),
                         (Currency, Price, Icon), (), ())
};

/// An advert.
class RewardedAcquisitionActionViewModel : public ContentAcquisitionActionViewModel
{
public:
    explicit RewardedAcquisitionActionViewModel(AdsPlacement placement)
        : ContentAcquisitionActionViewModel(ContentAcquisitionActionKind::Rewarded), Placement(placement)
    {}

    Observable<AdsPlacement> Placement;
    Observable<bool> IsFree{false}; // the reward comes without the advert

    BOOST_DESCRIBE_CLASS(RewardedAcquisitionActionViewModel, (ContentAcquisitionActionViewModel), (Placement, IsFree),
                         (), ())
};

/// Money. The store may not have told its price yet.
class IapAcquisitionActionViewModel : public ContentAcquisitionActionViewModel
{
public:
    IapAcquisitionActionViewModel(std::string productId, std::string localizedPrice)
        : ContentAcquisitionActionViewModel(ContentAcquisitionActionKind::Iap), ProductId(std::move(productId)),
          LocalizedPrice(std::move(localizedPrice)), HasLocalizedPrice(!LocalizedPrice.Value().empty())
    {}

    Observable<std::string> ProductId, LocalizedPrice;
    Observable<bool> HasLocalizedPrice;

    BOOST_DESCRIBE_CLASS(IapAcquisitionActionViewModel, (ContentAcquisitionActionViewModel),
                         (ProductId, LocalizedPrice, HasLocalizedPrice), (), ())
};

/// What keeps a piece of content from the player for now. This one tells nothing more.
class ContentAcquisitionGateViewModel : public ViewModel
{
public:
    BOOST_DESCRIBE_CLASS(ContentAcquisitionGateViewModel, (ViewModel), (), (), ())
};

/// He must reach a level.
class PlayerLevelAcquisitionGateViewModel : public ContentAcquisitionGateViewModel
{
public:
    explicit PlayerLevelAcquisitionGateViewModel(int requiredPlayerLevel) : RequiredPlayerLevel(requiredPlayerLevel) {}

    Observable<int> RequiredPlayerLevel;

    BOOST_DESCRIBE_CLASS(PlayerLevelAcquisitionGateViewModel, (ContentAcquisitionGateViewModel), (RequiredPlayerLevel),
                         (), ())
};

} // namespace KV
