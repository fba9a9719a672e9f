#pragma once

#include "engine/core/Living.h"
#include "game/battle/revive/IReviveOffer.h"
#include "game/common/UsingEngine.h"

namespace Engine
{
class Scope;
class UIFrame;
} // namespace Engine

namespace KV
{

class IAdsService;
class IViewFactory;
class RestrictionsProcessor;
class ReviveConfig;
class ReviveDataManager;
class RevivePurchaseService;
class ReviveScreenViewModel;

/// Decides whether a destroyed player is offered a second chance, and makes the offer. Nobody sees one that he couldn't
/// pay for.
class TryShowReviveCommand : public Living, public IReviveOffer
{
public:
    TryShowReviveCommand(Scope& scope, UIFrame& uiFrame, IViewFactory& viewFactory, const ReviveConfig& config,
                         const RestrictionsProcessor& restrictions, const ReviveDataManager& data, IAdsService& ads,
                         const RevivePurchaseService& payment)
        : scope(scope), uiFrame(uiFrame), viewFactory(viewFactory), config(config), restrictions(restrictions),
          data(data), ads(ads), payment(payment)
    {}

    Task<bool> ExecuteAsync(DeathContext deathContext, float opponentsHealthPercent, Token token) override;

private:
    bool IsDue(const DeathContext& deathContext, float opponentsHealthPercent) const;
    Task<bool> AskAsync(Token token);

    Scope& scope;
    UIFrame& uiFrame;
    IViewFactory& viewFactory;
    const ReviveConfig& config;
    const RestrictionsProcessor& restrictions;
    const ReviveDataManager& data;
    IAdsService& ads;
    const RevivePurchaseService& payment;
    std::shared_ptr<ReviveScreenViewModel> screen; // from the first offer on
};

} // namespace KV
