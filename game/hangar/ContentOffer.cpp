/*
 * Sorts an offer's action and gate by their dynamic type into plain values for buttons. A kind
 * that doesn't apply gets a neutral value, so nothing of an earlier offer stays behind.
 */
#include "game/hangar/ContentOffer.h"

namespace KV
{

void ContentOffer::ShowPrice(bool isForSale)
{
    const ContentAcquisitionAction& action = Acquisition.Value()->Action.Value();
    // A null action passes through here as well: the casts then give null, and all the values
    // become neutral.
    const auto* items = dynamic_cast<const CurrencyAcquisitionActionViewModel*>(action.get());
    const auto* money = dynamic_cast<const IapAcquisitionActionViewModel*>(action.get());
    IapPrice.Set(money ? money->LocalizedPrice.Value() : "");
    ShowIapPurchase.Set(isForSale && money);
    // The price is set even when it isn't for sale; the currency None marks that.
    PurchasePrice.Set(items ? items->Price.Value() : 0);
    PurchaseCurrency.Set(isForSale && items ? items->Currency.Value() : ItemType::None);
    Advert.Set(std::dynamic_pointer_cast<RewardedAcquisitionActionViewModel>(action));
    ShowAdvert.Set(isForSale && Advert.Value());
}

void ContentOffer::ShowGate(bool isOwned)
{
    const ContentAcquisitionViewModel& offer = *Acquisition.Value();
    const auto* level = dynamic_cast<const PlayerLevelAcquisitionGateViewModel*>(offer.Gate.Value().get());
    RequiredPlayerLevel.Set(level ? level->RequiredPlayerLevel.Value() : 0);
    // A gate that is already open keeps its level in RequiredPlayerLevel, but the requirement
    // isn't shown.
    ShowPlayerLevelRequirement.Set(!isOwned && level && offer.IsGateLocked.Value());
}

} // namespace KV
