/*
 * Works out the fallback price in whole cents, writes it as dollars, and finds products of the
 * catalogue by their id.
 */
#include "game/core/purchases/IapProductsConfig.h"

#include "engine/core/Math.h"
#include "engine/core/Text.h"

#include <cmath>
#include <fmt/format.h>

namespace KV
{

/// A float tells seven digits. They are what the author wrote: 0.125 is halfway between two cents, 0.29 is 29 of them.
int IapProductConfig::FallbackPriceCents() const
{
    const double written = ParseNumber<double>(fmt::format("{:.7g}", FallbackPrice)).value_or(0);
    // Rounding to seven decimals first keeps binary errors out of the halves: 0.125 becomes
    // 1250000 and then exactly 12.5 cents, which goes to the even 12.
    const double cents = std::round(written * 1e7) / 1e5;
    return ToInt32(RoundHalfEven(cents));
}

std::string IapProductConfig::FallbackLocalizedPrice() const
{
    const int cents = FallbackPriceCents();
    // Two digits keep the zero: 1205 cents read "$12.05".
    return fmt::format("${}.{:02}", cents / 100, cents % 100);
}

void IapProductConfig::Mark(Marks<IapProductConfig>& marks)
{
    marks[&IapProductConfig::FallbackPrice].Formerly("editorPrice").AtLeast(0);
}

std::shared_ptr<IapProductConfig> IapProductsConfig::Find(std::string_view productId) const
{
    for (const auto& product : Configs)
        if (product && product->Id() == productId) return product;
    return nullptr;
}

bool IapProductsConfig::Contains(const std::shared_ptr<IapProductConfig>& product) const
{
    // Pointers are compared, so a later entry whose id is already taken isn't contained either.
    return product && Find(product->Id()) == product;
}

} // namespace KV
