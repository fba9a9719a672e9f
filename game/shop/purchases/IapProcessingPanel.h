#pragma once

#include "engine/ui/UIFrame.h"
#include "game/common/CancellationScope.h"
#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/hud/IViewFactory.h"

namespace KV
{

class IIapPurchaseService;

/// Takes all touches while the store works.
class IapProcessingPanel : public Panel<>
{};

/// Shows the panel while a purchase or a restore runs. A panel that fails once doesn't come again.
class IapProcessingPresentationController : public Living, public IGameEntryPointLoadable
{
public:
    IapProcessingPresentationController(IIapPurchaseService& purchases, UIFrame& uiFrame, IViewFactory& views)
        : purchases(purchases), uiFrame(uiFrame), views(views)
    {}

    int Priority() const override { return 201; } // after the purchases, whose state it shows

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    Task<> OnEntryPointLoading() override;

private:
    void Follow();
    Task<> FollowAsync(Token token);

    IIapPurchaseService& purchases;
    UIFrame& uiFrame;
    IViewFactory& views;
    bool isShown = false, isFollowing = false;
    Subscription changed;
    CancellationScope lifetime;
};

} // namespace KV
