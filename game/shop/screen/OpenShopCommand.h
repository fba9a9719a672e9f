#pragma once

#include "engine/ui/UIFrame.h"
#include "game/core/commands/ICommand.h"
#include "game/hud/IViewFactory.h"
#include "game/shop/screen/ShopScreen.h"

namespace KV
{

/// Leads the player into the shop, to the page of what he wants.
class OpenShopCommand : public IAsyncCommand
{
public:
    OpenShopCommand(UIFrame& uiFrame, IViewFactory& views, ShopScreenViewModel& shop)
        : uiFrame(uiFrame), views(views), shop(shop)
    {}

    std::shared_ptr<OpenShopCommand> WithSection(ShopSection value);

    /// Where "back" shall lead.
    std::shared_ptr<OpenShopCommand> WithBackDestination(ViewClass value);

    Task<> ExecuteAsync() override;

private:
    bool IsBehind() const;

    UIFrame& uiFrame;
    IViewFactory& views;
    ShopScreenViewModel& shop;
    ShopSection section = ShopSection::HardCurrency;
    ViewClass backTo;
};

} // namespace KV
