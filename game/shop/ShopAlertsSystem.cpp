#include "game/shop/ShopAlertsSystem.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"

#include <algorithm>

namespace KV
{

Task<> ShopAlertsSystem::OnEntryPointLoading()
{
    Refresh();
    Forget(KeepFresh(lifetime.GetToken()), this);
    return {};
}

/// Adverts get ready and days begin without telling.
Task<> ShopAlertsSystem::KeepFresh(Token token)
{
    while (true)
    {
        co_await Delay(1, token, Time::Unscaled);
        Refresh();
    }
}

void ShopAlertsSystem::Refresh()
{
    count.Set(
        static_cast<int>(std::ranges::count_if(sources, [](IShopAlertSource& source) { return source.HasAlert(); })));
}

} // namespace KV
