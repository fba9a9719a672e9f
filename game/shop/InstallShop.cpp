#include "game/shop/InstallShop.h"

#include "game/core/purchases/IapRequirement.h"
#include "game/shop/purchases/IapPurchaseService.h"
#include "game/shop/purchases/UnavailableIapBackend.h"

namespace KV
{

void InstallShop(Builder& builder)
{
    builder.Add<UnavailableIapBackend>().As<IIapBackend>();
    builder.Add<IapPurchaseService>().As<IIapPurchaseService>();
    builder.Add<IapRequirementExecutor>().As<IRequirementExecutor>();
}

} // namespace KV
