/*
 * Declares the debug options of the shop, which give the base class the name "Shop" and hold
 * references to the services they drive, owning none of them.
 */
#pragma once

#include "engine/async/Task.h"
#include "game/core/debug/DebugOptions.h"

namespace KV
{

class AdFreePassDataManager;
class AdsDataManager;
class CommandsFactory;
class FreeHardOfferService;
class IIapPurchaseService;

/// Lets developers buy, watch and wait as often as they like.
class ShopDebugOptions : public DebugOptions
{
public:
    ShopDebugOptions(CommandsFactory& commands, IIapPurchaseService& purchases, FreeHardOfferService& gifts,
                     AdsDataManager& adverts, AdFreePassDataManager& pass)
        : DebugOptions("Shop"), commands(commands), purchases(purchases), gifts(gifts), adverts(adverts), pass(pass)
    {}

protected:
    void AddOptions(DebugPage& page) override;

private:
    // Its button forgets the task, so the outcome reaches the developer through the log.
    Task<> RestoreAsync();

    CommandsFactory& commands;
    IIapPurchaseService& purchases;
    FreeHardOfferService& gifts;
    AdsDataManager& adverts;
    AdFreePassDataManager& pass;
};

} // namespace KV
