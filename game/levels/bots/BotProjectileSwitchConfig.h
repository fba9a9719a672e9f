#pragma once

#include "game/common/ConfigAsset.h"
#include "game/common/RangeValue.h"

namespace KV
{

/// Projectiles of an opponent that harm about as much.
struct BotProjectileSwitchTier
{
    float DamageShare = 1;             // at least so much of what the strongest one does
    float Weight = 1;                  // how much they are liked, on top of each one's own weight; 0 is never
    RangeValue ChanceStep{0.1f, 0.5f}; // by how much each shot with one of them brings the next change nearer
};
BOOST_DESCRIBE_STRUCT(BotProjectileSwitchTier, (), (DamageShare, Weight, ChanceStep))

/// How long an opponent stays with one projectile.
class BotProjectileSwitchConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

    std::vector<BotProjectileSwitchTier> Tiers{
        {0.33f, 0.3f, {0.5f, 1}}, {0.66f, 1, {0.25f, 0.6f}}, {1, 3, {0.1f, 0.35f}}};

    /// The highest tier that this share of the strongest damage reaches, else the lowest; null without tiers.
    const BotProjectileSwitchTier* GetTier(float damageShare) const;

    std::string GetFault() const;

private:
    BOOST_DESCRIBE_CLASS(BotProjectileSwitchConfig, (ConfigAsset), (Tiers), (), ())
};

} // namespace KV
