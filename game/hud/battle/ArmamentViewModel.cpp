/*
 * Shows the projectiles of an armament as buttons and marks the one that it has selected. A click
 * only calls the armament's Select; the mark moves when its Selected value reports back.
 * RefreshSetup rebuilds the row when the setup differs, then applies the selection again.
 */
#include "game/hud/battle/ArmamentViewModel.h"

#include "game/combat/projectiles/ProjectileConfig.h"

#include <algorithm>

namespace KV
{

// The upgrade step counts from 0, so step 0 shows as level 1. `shown` is moved last because the
// other fields read it.
ProjectileSelectionViewModel::ProjectileSelectionViewModel(Armament& armament, ArmamentEntryPointer shown)
    : Icon(shown->Config->Icon), WeaponId(shown->Config->Id()), Damage(ToInt32(RoundHalfAway(shown->ActionDamage))),
      UpgradeLevel(shown->UpgradeStep + 1), armament(armament), projectile(std::move(shown))
{}

void ProjectileSelectionViewModel::HandleClickCommand()
{
    if (armament) armament->Select(projectile);
}

ArmamentViewModel::ArmamentViewModel(Armament& armament) : armament(armament)
{
    RefreshSetup();
}

void ArmamentViewModel::OnEnabled()
{
    if (!armament) return;
    WhileEnabled(armament->SetupChanged.Subscribe([this] { RefreshSetup(); }));
    WhileEnabled(armament->Selected().Subscribe([this](const ArmamentEntryPointer& now) { Select(now); }));
    // Makes up for changes that came while this was disabled and had no subscriptions.
    RefreshSetup();
}

void ArmamentViewModel::RefreshSetup()
{
    const std::vector<ArmamentEntryPointer>& projectiles = armament->Projectiles();
    // An equal row in the same order keeps its buttons.
    if (!std::ranges::equal(projectiles, Projectiles, {}, {}, &ProjectileSelectionViewModel::Projectile))
    {
        buttons.ClearSelection();
        for (const auto& button : Projectiles)
            buttons.Remove(*button);
        Projectiles.Clear();
        for (const ArmamentEntryPointer& projectile : projectiles)
        {
            const auto button = std::make_shared<ProjectileSelectionViewModel>(*armament, projectile);
            buttons.Add(button);
            Projectiles.Add(button);
        }
    }
    Select(armament->Selected().Value());
}

void ArmamentViewModel::Select(const ArmamentEntryPointer& projectile)
{
    const auto found = std::ranges::find(buttons.Group(), projectile, &ProjectileSelectionViewModel::Projectile);
    // A projectile without a button leaves none marked.
    if (found == buttons.Group().end())
        buttons.ClearSelection();
    else
        buttons.Select(found->get());
}

} // namespace KV
