#pragma once

#include "game/core/purchases/IapProductsConfig.h"
#include "game/core/restrictions/IRestriction.h"

#include <chrono>

namespace KV
{

/// The pass as it is sold.
class AdFreePassOfferConfig : public Asset
{
public:
    using Asset::Asset;

    std::shared_ptr<IapProductConfig> Product;
    int DurationDays = 7;              // for one purchase
    Restrictions ActivityRestrictions; // when the shop offers it

    TimeSpan Duration() const { return std::chrono::days(Limited(&AdFreePassOfferConfig::DurationDays, DurationDays)); }

    static void Mark(Marks<AdFreePassOfferConfig>& marks) { marks[&AdFreePassOfferConfig::DurationDays].Range(1, 365); }

private:
    BOOST_DESCRIBE_CLASS(AdFreePassOfferConfig, (Asset), (Product, DurationDays, ActivityRestrictions), (), ())
};

} // namespace KV
