/*
 * Compares what the battle's screen shows with what the battle itself knows, and hands each
 * finding to `require`. When a battle is made, FollowBattle sets the counts back and subscribes to
 * damage, toasts and settled actions; LookAround then compares controls, panels, arrows and damage
 * numbers with the present state. When the battle is disposed of, the subscriptions end and the
 * models of its screen join the list `gone`. Conclude goes through that list at the very end and
 * reports those that still live.
 */
#include "game/rehearsal/HudReferee.h"

#include "engine/input/Input.h"
#include "engine/render/camera/Camera.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/text/Text.h"
#include "game/battle/GameplaySystem.h"
#include "game/battle/GameplayTurnTimer.h"
#include "game/battle/input/AimDragScreenControl.h"
#include "game/battle/input/PlayerVehicleInputController.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/combat/level/GameplayFlowConfig.h"
#include "game/combat/shots/Armament.h"
#include "game/core/scenes/GameCamera.h"
#include "game/hud/GameplayScreen.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr double LongestFade = 0.2; // seconds

/// A finger in its middle would touch it.
bool TakesTouch(Transform& control)
{
    const Rect place = control.As<RectTransform>()->ScreenRect();
    const std::vector<ElementHit> hits = Pointers::Current().HitTest((place.Min + place.Max) / 2);
    if (hits.empty()) return control.Get<AimDragScreenControl>(); // that takes what nothing else does
    // A silent element in front keeps the touch from whatever lies below it.
    if (hits.front().IsSilent) return false;
    // What is hit may be a part of the control, such as a label on a button, so its parents are
    // followed upwards. Anything else in front covers the control.
    for (const Transform* part = &hits.front().Element->GetTransform(); part; part = part->Parent())
        if (part == &control) return true;
    return false;
}

int HealthOf(const Ref<GameEntityScope>& entity)
{
    return entity->Resolve<EntityHealth>().CurrentHealth().Value();
}

} // namespace

HudReferee::HudReferee(Rehearsal& rehearsal, Require require)
    : rehearsal(rehearsal), require(std::move(require)),
      made(rehearsal.BattleMade.Subscribe([this] { FollowBattle(); })),
      disposed(rehearsal.BattleDisposed.Subscribe([this] {
          inBattle.clear();
          // Added to the list, not put in its place: the next battle overwrites `present`, and
          // what the earlier ones left behind has to stay known until Conclude.
          gone.insert(gone.end(), present.begin(), present.end());
      }))
{}

void HudReferee::FollowBattle()
{
    controls.clear();
    // Asked grows when a blow lands, shown when its number appears. CheckNumbers compares the two,
    // so both have to start from zero together.
    damageAsked = damageShown = ownActions = 0;
    toasts.clear();
    auto& hud = rehearsal.BattleScope().Get<GameplayScreenViewModel>();
    present = {
        Keep<ViewModel>(hud),        hud.Pitch.Value(),         hud.Yaw.Value(),           hud.PlayerStatus.Value(),
        hud.OpponentsStatus.Value(), hud.PlayerWeapons.Value(), hud.DamageNumbers.Value(), hud.Wind.Value(),
        hud.EmojiPicker.Value(),     hud.Toasts.Value()};
    inBattle.push_back(hud.DamageNumbers.Value()->SpawnRequested.Subscribe(
        [this](const std::shared_ptr<DamageNumberViewModel>& number) { damageShown += number->Value.Value(); }));
    inBattle.push_back(hud.Toasts.Value()->ShowStarted.Subscribe(
        [this, banner = hud.Toasts.Value()] { CheckToast(banner->Title.Value().ToText()); }));
    inBattle.push_back(rehearsal.Level().Get<CombatActionTracker>().ActionSettled.Subscribe(
        [this](const CombatActionSettlement& settlement) {
            // Toasts praise the player, so only his own actions can be a reason for one.
            // CheckToast needs their count and the time of the last.
            if (!settlement.IsPlayerAction()) return;
            ownActions++;
            lastOwnAction = rehearsal.Now();
        }));
    for (const Ref<GameEntityScope>& entity : rehearsal.Roster().Entities())
        inBattle.push_back(entity->Resolve<EntityCombatAttribution>().DamageApplied.Subscribe(
            [this](const EntityDamageApplication& blow) {
                // A blow outside the picture isn't expected to have a number. For the others the
                // requested damage counts, not what the target really lost.
                if (!rehearsal.Level().Get<GameCamera>().Camera().Shows(blow.WorldPosition)) return;
                damageAsked += blow.Damage.RequestedDamage;
                lastBlow = rehearsal.Now();
            }));
}

void HudReferee::LookAround()
{
    // Without a screen there is nothing to compare, and the checks below would have no place to
    // look in.
    if (!rehearsal.Screen()) return;
    CheckControls();
    CheckPanels();
    CheckArrows();
    CheckNumbers();
}

void HudReferee::CheckControls()
{
    auto& hud = rehearsal.BattleScope().Get<GameplayScreenViewModel>();
    // Forgetting the controls gives each of them its time to appear again once the picker has
    // closed.
    if (hud.EmojiPicker.Value()->IsOpen.Value()) return controls.clear(); // its card lies over everything
    const Ref<VehicleScope>& player = rehearsal.Roster().Player();
    auto& hand = player->Resolve<PlayerVehicleInputController>();
    const bool mayChoose = rehearsal.Battle()->CanSelectPlayerWeapon().Value();
    CheckControl("Safe/Driving/Buttons/Drive/Forward",
                 hand.IsMovementActive().Value() && !hand.MovementLock.IsHeld().Value());
    CheckControl("Safe/Choosing/Projectiles/Projectile",
                 mayChoose && !player->Resolve<Armament>().SelectionLock.IsHeld().Value());
    // Aiming has to be possible at any time, also when it isn't the player's turn.
    CheckControl("Aim", true);
}

/// What has just changed has a frame to appear, and a moment to fade.
void HudReferee::CheckControl(const std::string& path, bool isFree)
{
    Control& control = controls[path];
    // A new entry has no frames yet and is treated like a change. The count goes back to 0 here
    // and to 1 in the next line, so two frames pass without a verdict and the third is the first
    // to be judged.
    if (control.Frames == 0 || control.IsFree != isFree) control = {.IsFree = isFree, .Since = rehearsal.Now()};
    if (++control.Frames < 3) return;
    Transform* place = Find(path);
    const bool isThere = place && place->Object().IsActive();
    const bool isHeld = Input::Current().Screen().Primary(); // and perhaps slid off to aim
    // A free control has to be there and take a touch, unless a finger is already down. One that
    // isn't free may linger for less than 0.2 s after the change, and then has to be gone.
    if (isFree)
        require(isThere && (isHeld || TakesTouch(*place)), path + " can't be touched");
    else
        require(!isThere || rehearsal.Now() - control.Since < LongestFade, path + " stays, and can't be used");
}

void HudReferee::CheckPanels() const
{
    const std::span<const Ref<GameEntityScope>> entities = rehearsal.Roster().Entities();
    int opponents = 0;
    // The player stands first and is left out. The panel shows the sum of the others: opponents
    // with 40 and 25 have to read 65.
    for (const Ref<GameEntityScope>& opponent : entities.subspan(1))
        opponents += HealthOf(opponent);
    CheckText("Safe/PlayerStatus/Health/Label", fmt::to_string(HealthOf(entities.front())));
    CheckText("Safe/OpponentsStatus/Health/Label", fmt::to_string(opponents));

    auto& timer = rehearsal.BattleScope().Get<GameplayTurnTimer>();
    // Both ways count: a timer without a turn is as wrong as a turn without a timer. Its seconds
    // are compared only while it runs.
    require(Find("Safe/Timer")->Object().IsActive() == timer.Active().Value(), "the timer isn't there with the turn");
    if (timer.Active().Value()) CheckText("Safe/Timer/Seconds", fmt::to_string(timer.Seconds().Value()));
}

void HudReferee::CheckText(const std::string& path, const std::string& expected) const
{
    const std::string shown = Find(path)->Get<Text>()->Content.ToText();
    // Compared letter by letter, so a unit or a sign beside the number would be reported too.
    require(shown == expected, fmt::format("{} says {}, not {}", path, shown, expected));
}

/// One hangs over each opponent that the player could hit now.
void HudReferee::CheckArrows() const
{
    const bool isTurn = rehearsal.Roster().Player()->Resolve<PlayerVehicleInputController>().IsActive().Value();
    for (const Ref<GameEntityScope>& opponent : rehearsal.Roster().Opponents())
    {
        const bool isThere = opponent->GetTransform().Find("TargetIndicator/Sign")->Object().IsActive();
        // An arrow over a dead opponent, or outside the player's turn, is reported just like a
        // missing one.
        require(isThere == (isTurn && IsAlive(opponent)),
                fmt::format("the arrow over {} is {}there", rehearsal.NameOf(opponent), isThere ? "" : "not "));
    }
}

void HudReferee::CheckNumbers() const
{
    const double hold = rehearsal.Level().Get<GameplayFlowConfig>().PassThroughDamageNumberHold;
    // Numbers may come late, but never tell of more than was asked. If the hold were 0.5 s and a
    // frame 0.02 s, 30 shown of 50 would be fine until 0.54 s after the last blow and a fault from
    // then on; 60 of 50 would be one at once.
    const bool isAllShown = rehearsal.Now() - lastBlow > hold + 2 * rehearsal.Script().Frame;
    require(damageShown <= damageAsked && (damageShown == damageAsked || !isAllShown),
            fmt::format("numbers tell of {} damage, not {}", damageShown, damageAsked));
}

void HudReferee::CheckToast(const std::string& title)
{
    constexpr double longestWait = 5; // seconds
    require(rehearsal.Now() - lastOwnAction < longestWait, fmt::format("\"{}\" praises nobody", title));
    // The same title may come as often as the player has had settled actions: after two of them,
    // its third showing is a fault. The count goes up before the comparison, so the present toast
    // is included.
    require(++toasts[title] <= ownActions, fmt::format("\"{}\" praises a deed again", title));
}

void HudReferee::Conclude() const
{
    // A model can be locked only while somebody still owns it. Call this when the last battle has
    // been disposed of, as only then its models are on the list.
    for (const std::weak_ptr<ViewModel>& part : gone)
        if (const std::shared_ptr<ViewModel> remains = part.lock())
            require(false, fmt::format("a {} outlived its battle", ShortClassName(*remains)));
}

// Needs a screen. CheckControl takes a missing place for an answer, while the other callers rely
// on their paths being there.
Transform* HudReferee::Find(const std::string& path) const
{
    return rehearsal.Screen()->GetTransform().Find(path);
}

} // namespace KV
