#include "game/shop/ShopAlertsSystem.h"

#include "engine/async/EverySecond.h"

#include <algorithm>

namespace KV
{

Task<> ShopAlertsSystem::OnEntryPointLoading()
{
    seconds = EverySecond([this] { Refresh(); }); // adverts get ready and days begin without telling
    Refresh();
    return {};
}

void ShopAlertsSystem::Refresh()
{
    count.Set(
        static_cast<int>(std::ranges::count_if(sources, [](IShopAlertSource& source) { return source.HasAlert(); })));
}

} // namespace KV
