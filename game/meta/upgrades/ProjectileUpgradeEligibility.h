#pragma once

#include "game/core/inventory/InventoryStorage.h"
#include "game/meta/cards/ProjectileCardsDataManager.h"
#include "game/meta/cards/ProjectileCardsRules.h"
#include "game/meta/projectiles/PlayerProjectileData.h"

namespace KV
{

enum class ProjectileUpgradeBlock
{
    None,
    NotOwned,
    Maxed,
    MissingCards,
    InsufficientCurrency
};
BOOST_DESCRIBE_ENUM(ProjectileUpgradeBlock, None, NotOwned, Maxed, MissingCards, InsufficientCurrency)

/// Whether a projectile's next step can be bought, and what it takes.
struct ProjectileUpgradeStatus
{
    ProjectileUpgradeBlock Block = ProjectileUpgradeBlock::None;
    int CardsOwned = 0, CardsRequired = 0;
    ItemValue Cost;

    bool CanUpgrade() const { return Block == ProjectileUpgradeBlock::None; }

    /// From 0 to 1.
    float CardsProgress() const
    {
        if (CardsRequired < 1) return 1;
        return std::min(1.f, static_cast<float>(CardsOwned) / static_cast<float>(CardsRequired));
    }

    bool operator==(const ProjectileUpgradeStatus&) const = default;
};

/// Tells screens, alerts and lessons alike whether a projectile can be improved now, and why not.
class ProjectileUpgradeEligibility
{
public:
    ProjectileUpgradeEligibility(const ProjectileCardsRules& rules, ProjectileCardsDataManager& cards,
                                 InventoryStorage& inventory)
        : rules(rules), cards(cards), inventory(inventory),
          following(cards.Changed.Subscribe([this] { Changed.Raise(); }))
    {}

    /// What is coming is on its way to the player: a reward that is being shown.
    ProjectileUpgradeStatus Evaluate(const PlayerProjectileData& projectile, int comingCards = 0,
                                     std::span<const ItemValue> coming = {}) const;

    /// The player has other cards. Currencies tell of themselves.
    Event<> Changed;

private:
    const ProjectileCardsRules& rules;
    ProjectileCardsDataManager& cards;
    InventoryStorage& inventory;
    Subscription following;
};

} // namespace KV
