#pragma once

#include "engine/inject/Factory.h"
#include "game/hud/items/RewardContentViewModel.h"
#include "game/meta/projectiles/PlayerProjectileDataManager.h"
#include "game/meta/upgrades/ProjectileUpgradeEligibility.h"

namespace KV
{

/// So many cards, for tiles. They are granted with the line of their projectile, and not as content.
class ProjectileCardsContent : public IGameContent
{
public:
    explicit ProjectileCardsContent(int amount = 0) : Amount(amount) {}

    int Amount;
};

/// The tile of a projectile's cards:
///
///     cards.Create(grant, false, none)         of some that the player has got
///     cards.Create(grant, true, resources)     of some that he gets in a moment, with these resources
class ProjectileCardsRewardViewModel : public RewardContentViewModel
{
public:
    using Factory = Engine::Factory<ProjectileCardsRewardViewModel>;

    ProjectileCardsRewardViewModel(const ProjectileCardsGrant& grant, bool isComing,
                                   const std::vector<ItemValue>& resources, PlayerProjectileDataManager& projectiles,
                                   ProjectileUpgradeEligibility& eligibility)
        : RewardContentViewModel(std::make_shared<ProjectileCardsContent>(grant.Amount)), Quantity(grant.Amount)
    {
        const PlayerProjectileData& projectile = projectiles.Get(grant.ProjectileId);
        const ProjectileUpgradeStatus status = eligibility.Evaluate(projectile, isComing ? grant.Amount : 0, resources);
        Icon.Set(projectile.Config()->SharedConfig->Icon);
        Name.Set(projectile.Config()->DisplayName);
        ShowUpgrade.Set(status.CanUpgrade());
        CardsProgress.Set(status.CardsProgress());
    }

    Observable<int> Quantity;
    Observable<std::shared_ptr<Sprite>> Icon;
    Observable<LocalizedString> Name;
    Observable<bool> ShowUpgrade;
    Observable<float> CardsProgress; // towards the next step, from 0 to 1

private:
    BOOST_DESCRIBE_CLASS(ProjectileCardsRewardViewModel, (RewardContentViewModel),
                         (Quantity, Icon, Name, ShowUpgrade, CardsProgress), (), ())
};

} // namespace KV
