#pragma once

#include "engine/core/ObservableCollection.h"
#include "engine/ui/Sprite.h"
#include "game/combat/shots/Armament.h"
#include "game/hud/widgets/SelectableButton.h"

namespace KV
{

/// The button of one projectile. A click asks the armament, whose selection the button then follows: it may be locked.
class ProjectileSelectionViewModel : public SelectableButtonViewModel<ProjectileSelectionViewModel>
{
public:
    ProjectileSelectionViewModel(Armament& armament, ArmamentEntryPointer projectile);

    Observable<std::shared_ptr<Sprite>> Icon;
    Observable<std::string> WeaponId;
    Observable<int> Damage;       // of a whole shot
    Observable<int> UpgradeLevel; // from 1 on

    const ArmamentEntryPointer& Projectile() const { return projectile; }

protected:
    void HandleClickCommand() override;

private:
    Ref<Armament> armament;
    ArmamentEntryPointer projectile;

    BOOST_DESCRIBE_CLASS(ProjectileSelectionViewModel, (SelectableButtonViewModel<ProjectileSelectionViewModel>),
                         (Icon, WeaponId, Damage, UpgradeLevel), (), ())
};

/// All that the player can fire, as a row of buttons.
class ArmamentViewModel : public ViewModel
{
public:
    explicit ArmamentViewModel(Armament& armament);

    ObservableCollection<ProjectileSelectionViewModel> Projectiles;

protected:
    void OnEnabled() override;

private:
    void RefreshSetup();
    void Select(const ArmamentEntryPointer& projectile);

    Ref<Armament> armament;
    SelectableButtonsViewModelsGroup<ProjectileSelectionViewModel> buttons;

    BOOST_DESCRIBE_CLASS(ArmamentViewModel, (ViewModel), (Projectiles), (), ())
};

} // namespace KV
