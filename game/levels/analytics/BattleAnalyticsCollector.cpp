/*
 * Gathers the numbers of one battle from the events of the combat. OnGameplayStarted describes the
 * player and the first opponent, then subscribes to the action tracker; from there shots go
 * through start, weapon, damage and settlement, and add to their weapon's totals as they go. Harm
 * that the two sides suffer is summed apart, by source. Freeze ends the subscriptions, writes the
 * remaining totals and returns the data.
 */
#include "game/levels/analytics/BattleAnalyticsCollector.h"

#include "game/battle/OpponentEntitySetup.h"
#include "game/battle/VehicleFireSystem.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/levels/IBattleParticipants.h"
#include "game/levels/bots/BotDifficultyConfig.h"
#include "game/meta/cards/ProjectileCardsDataManager.h"
#include "game/meta/cards/ProjectileCardsRules.h"
#include "game/meta/profile/PlayerProfileDataManager.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/meta/upgrades/ProjectileUpgradeEligibility.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

#include <algorithm>

namespace KV
{

BattleAnalyticsCollector::BattleAnalyticsCollector(
    const GameplayRoster& roster, CombatActionTracker& tracker, IBattleParticipants& participants,
    const MetaProgressionConfigProvider& meta, const PlayerProfileDataManager& profile,
    const PlayerProgressionDataManager& progression, const PlayerVehicleDataManager& vehicles,
    const PlayerProjectileDataManager& projectiles, const ProjectileUpgradeEligibility& upgrades,
    const ProjectileCardsRules& cardsRules, const ProjectileCardsDataManager& cards)
    : roster(roster), tracker(tracker), participants(participants), meta(meta), profile(profile),
      progression(progression), vehicles(vehicles), projectiles(projectiles), upgrades(upgrades),
      cardsRules(cardsRules), cards(cards)
{}

void BattleAnalyticsCollector::OnGameplayStarted()
{
    // A second start changes nothing, nor does a start after Freeze.
    if (isFrozen || std::exchange(isStarted, true)) return;
    data.ProfileBefore = {progression.Level(), profile.Wins().Value(), profile.Losses().Value(),
                          profile.Shots().Value(), profile.Hits().Value()};
    data.OpponentCount = static_cast<int>(roster.Opponents().size());
    DescribePlayer();
    // DescribeOpponent takes the front of the list, so the list must not be empty.
    if (!roster.Opponents().empty()) DescribeOpponent();

    shots.reserve(256);
    subscriptions.push_back(
        tracker.ActionStarted.Subscribe([this](const CombatActionContext& action) { OnActionStarted(action); }));
    // A seal matters here when it cancels; otherwise the shot waits for its settlement. When both
    // report a cancellation, Cancel ignores the second.
    subscriptions.push_back(tracker.ActionSealed.Subscribe([this](const CombatActionSeal& seal) {
        if (Shot* shot = FindOpen(seal.ActionId); shot && seal.IsCanceled) Cancel(*shot);
    }));
    subscriptions.push_back(tracker.ActionSettled.Subscribe([this](const CombatActionSettlement& settlement) {
        if (Shot* shot = FindOpen(settlement.ActionId)) settlement.IsCanceled ? Cancel(*shot) : Resolve(*shot);
    }));
    subscriptions.push_back(
        tracker.EntityDamageRecorded.Subscribe([this](const EntityDamageOutcome& damage) { OnDamage(damage); }));
    // A closed shot takes no more direct damage, but stays in the list so that actions which it
    // set off can still find it.
    subscriptions.push_back(tracker.ActionCompleted.Subscribe([this](const CombatActionCompletion& completion) {
        if (Shot* shot = Find(completion.ActionId)) shot->IsOpen = false;
    }));
}

// ---- Who fights

void BattleAnalyticsCollector::Follow(Side& side, const Ref<GameEntityScope>& entity,
                                      BattleParticipantAnalyticsData& record)
{
    // The side keeps a pointer to the record, and shots will point into record.Weapons. Neither
    // may move or grow once the battle runs.
    side.Actor = CombatActor::FromEntity(entity);
    side.Entity = entity;
    side.Data = &record;
    const auto& health = entity->Resolve<EntityHealth>();
    // HpEnd starts with the same value, which stays if the health can't be read at the end.
    record.HpStart = record.HpEnd = health.CurrentHealth().Value();
    record.HpMax = health.MaxHealth().Value();
    if (const auto* armament = entity->TryResolve<Armament>()) side.Weapons = armament->Projectiles();
    // Both weapon lists have the same order, so an index into one holds for the other.
    // DescribePlayer and OnShot rely on it.
    for (const ArmamentEntryPointer& weapon : side.Weapons)
        record.Weapons.push_back({.Id = std::string(weapon->Config->Id()), .ActionDamage = weapon->ActionDamage});
    subscriptions.push_back(entity->Resolve<EntityDamageSystem>().DamageApplied.Subscribe(
        [this, &side](const EntityDamageResult& damage, const DeathContext& context) {
            OnHarm(side, damage, context);
        }));
    if (auto* trigger = entity->TryResolve<VehicleFireSystem>())
        subscriptions.push_back(
            trigger->ShotSequenceStarted.Subscribe([this, &side](const ShotOperation& shot) { OnShot(side, shot); }));
}

void BattleAnalyticsCollector::DescribePlayer()
{
    // Must come first: it fills both weapon lists that the loop below walks.
    Follow(player, roster.Player(), data.Player);
    const std::string id = participants.CreatePlayerSetup().VehicleId;
    const VehicleProgress progress = vehicles.GetVehicleProgress(id);
    data.Player.TankId = id;
    data.Player.Rank = meta.GetVehicle(id)->Rank;
    data.Player.Stars = progress.Stars;
    data.Player.Step = progress.Step;
    for (std::size_t i = 0; i < player.Weapons.size(); i++)
    {
        BattleWeaponAnalyticsData& weapon = data.Player.Weapons[i];
        weapon.UpgradeStep = player.Weapons[i]->UpgradeStep;
        if (const PlayerProjectileData* owned = projectiles.TryGet(weapon.Id))
            weapon.UpgradeBlock = EnumName(upgrades.Evaluate(*owned).Block);
        if (cardsRules.IsEnabled()) weapon.Cards = cards.GetStock(weapon.Id);
    }
    // Each restoration counts as a revive: two of 40 and 60 give 2 revives and 100 restored
    // health.
    subscriptions.push_back(roster.Player()->Resolve<EntityHealth>().HealthRestored.Subscribe([this](int health) {
        data.Player.Revives++;
        data.Player.RestoredHp += health;
    }));
}

void BattleAnalyticsCollector::DescribeOpponent()
{
    const Ref<GameEntityScope>& entity = roster.Opponents().front();
    Follow(opponent, entity, data.Opponent.emplace());
    const auto* setup = entity->TryResolve<OpponentEntitySetup>();
    // Without a setup the record keeps the health and weapons from Follow, and nothing more.
    if (!setup) return;
    data.Opponent->Id = setup->EntityConfig->Id();
    data.Opponent->CanAct = setup->CanTakeTurn();
    if (setup->DifficultyConfig) data.BotConfigs.emplace_back(setup->DifficultyConfig->Name());
}

// ---- What they fire

BattleAnalyticsCollector::Shot* BattleAnalyticsCollector::Find(CombatActionId id)
{
    // Searches by halves, so shots must be in rising order of their ids. They are appended as
    // actions start, hence later actions need higher ids.
    const auto found = std::ranges::lower_bound(shots, id.Value, {}, [](const Shot& shot) { return shot.Id.Value; });
    return found != shots.end() && found->Id == id ? &*found : nullptr;
}

BattleAnalyticsCollector::Shot* BattleAnalyticsCollector::FindOpen(CombatActionId id)
{
    Shot* shot = Find(id);
    return shot && shot->IsOpen ? shot : nullptr;
}

void BattleAnalyticsCollector::OnActionStarted(const CombatActionContext& action)
{
    // An action that another one set off is no shot of its own; OnDamage credits its damage to the
    // source.
    if (action.SourceActionId().IsValid()) return;
    // A side without data isn't followed. Opponents after the first match neither side, and their
    // actions are left out.
    for (Side* side : {&player, &opponent})
        if (side->Data && side->Actor == action.RootActor()) shots.push_back({.Id = action.ActionId(), .By = side});
}

// Ties a shot to its weapon, once. Damage, settlement and cancellation may have come before the
// weapon was known, so what the shot has gathered is added now. With 30 damage already dealt and
// no settlement yet, the weapon gets 1 shot and 30 damage; the hit follows in Resolve.
void BattleAnalyticsCollector::OnShot(Side& side, const ShotOperation& operation)
{
    Shot* shot = FindOpen(operation.ActionId());
    const auto fired = std::ranges::find(side.Weapons, operation.Weapon);
    if (!shot || shot->Weapon || fired == side.Weapons.end()) return;
    BattleWeaponAnalyticsData& weapon = side.Data->Weapons[fired - side.Weapons.begin()];
    shot->Weapon = &weapon;
    weapon.Shots++;
    weapon.Damage += shot->Damage;
    weapon.RawDamage += shot->RawDamage;
    weapon.CancelledShots += shot->IsCancelled;
    weapon.ResolvedShots += shot->IsResolved && !shot->IsCancelled;
    weapon.Hits += shot->IsResolved && !shot->IsCancelled && shot->HasHit;
}

void BattleAnalyticsCollector::Resolve(Shot& shot)
{
    // The flag is set even while the weapon is unknown, so that OnShot can catch up. After a
    // cancellation nothing is counted.
    if (shot.IsCancelled || std::exchange(shot.IsResolved, true) || !shot.Weapon) return;
    shot.Weapon->ResolvedShots++;
    shot.Weapon->Hits += shot.HasHit;
}

void BattleAnalyticsCollector::Cancel(Shot& shot)
{
    if (std::exchange(shot.IsCancelled, true) || !shot.Weapon) return;
    shot.Weapon->CancelledShots++;
    // Takes back what Resolve and OnDamage counted: a settled hit goes from 1 resolved and 1 hit
    // to 0 and 0, with 1 cancelled. Damage already dealt stays in the totals.
    shot.Weapon->ResolvedShots -= shot.IsResolved;
    shot.Weapon->Hits -= shot.IsResolved && shot.HasHit;
}

void BattleAnalyticsCollector::OnDamage(const EntityDamageOutcome& damage)
{
    const CombatActionId source = damage.Context.SourceActionId();
    // Damage of a follow-up action goes to the shot that set it off, even when that one is closed,
    // but it needs a known weapon there. Direct damage needs an open shot.
    Shot* shot = source.IsValid() ? Find(source) : FindOpen(damage.Context.ActionId());
    if (!shot || (source.IsValid() && !shot->Weapon)) return;
    // Harm to the shooter's own side, and damage below 1, count neither as damage nor as a hit.
    if (damage.Target.IsPlayer == shot->By->Actor.IsPlayer || damage.Damage.AppliedDamage < 1) return;
    shot->Damage += damage.Damage.AppliedDamage;
    shot->RawDamage += damage.Damage.RequestedDamage;
    const bool isFirstHit = !std::exchange(shot->HasHit, true);
    if (!shot->Weapon) return;
    shot->Weapon->Damage += damage.Damage.AppliedDamage;
    shot->Weapon->RawDamage += damage.Damage.RequestedDamage;
    // Before the settlement Resolve counts the hit. When the first damage comes after it, Resolve
    // has added 0, so the hit is added here; further damage of the same shot adds none.
    shot->Weapon->Hits += isFirstHit && shot->IsResolved && !shot->IsCancelled;
}

// ---- What they suffer

BattleAnalyticsCollector::DamageSource BattleAnalyticsCollector::SourceOf(const Side& side, const DeathContext& context)
{
    // Water and level bounds are decided by the cause alone, whoever acted.
    if (context.Cause == DeathCause::Water) return DamageSource::Water;
    if (context.Cause == DeathCause::LevelBounds) return DamageSource::OutOfBounds;
    const CombatActor& actor = context.CombatContext.RootActor();
    if (context.Cause != DeathCause::Combat || !actor.IsValid()) return DamageSource::Other;
    // Must come before the comparison of sides, or harm to oneself would count as an ally's.
    if (actor.InstanceId == side.Actor.InstanceId) return DamageSource::Self;
    return actor.IsPlayer == side.Actor.IsPlayer ? DamageSource::Ally : DamageSource::Enemy;
}

void BattleAnalyticsCollector::OnHarm(Side& side, const EntityDamageResult& damage, const DeathContext& context)
{
    // The source serves as an index into Damage, Deaths and SourceNames, so all three must follow
    // the order of the enum.
    const auto source = static_cast<std::size_t>(SourceOf(side, context));
    side.Damage[source] += damage.AppliedDamage;
    side.Deaths[source] += damage.WasKilled();
}

const BattleAnalyticsData& BattleAnalyticsCollector::Freeze()
{
    // Later calls return the same data, without adding the shots a second time.
    if (std::exchange(isFrozen, true)) return data;
    subscriptions.clear();
    for (Side* side : {&player, &opponent})
    {
        if (!side->Data) continue;
        if (const auto* health = TryResolve<EntityHealth>(side->Entity))
            side->Data->HpEnd = health->CurrentHealth().Value();
        // Sources without damage get no entry.
        for (std::size_t source = 0; source < SourceNames.size(); source++)
            if (side->Damage[source] > 0) side->Data->DamageTaken[SourceNames[source]] = side->Damage[source];
    }
    // Deaths are written for the player alone, though both sides count them.
    for (std::size_t source = 0; source < SourceNames.size(); source++)
        if (player.Deaths[source] > 0) data.Player.Deaths[SourceNames[source]] = player.Deaths[source];
    // Sums the shots of the weapons, so an action that never got a weapon is missing from the
    // total.
    for (const BattleWeaponAnalyticsData& weapon : data.Player.Weapons)
        data.PlayerShots += weapon.Shots;
    return data;
}

} // namespace KV
