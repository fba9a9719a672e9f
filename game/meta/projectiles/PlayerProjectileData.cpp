/*
 * Holds one projectile's ownership, newness and upgrade step, with the step data and the maximum
 * flag that follow from them. SetState stores the values silently and marks those that changed;
 * PublishChanges announces the marked ones later, so an observer finds all of them up to date.
 */
#include "game/meta/projectiles/PlayerProjectileData.h"

namespace KV
{

PlayerProjectileData::PlayerProjectileData(std::shared_ptr<PlayerProjectileConfig> config, ProjectileSettings settings)
    : config(std::move(config)), settings(std::move(settings))
{
    // Comes first, because SetState reads the step list.
    BuildSteps();
    SetState(false, false, 0);
    // The initial values are no change to announce.
    pending = {};
}

void PlayerProjectileData::BuildSteps()
{
    steps.clear();
    int damage = settings->BaseDamage;
    for (const ProjectileUpgradeStep& step : settings->UpgradeSteps)
    {
        const int next = damage + step.Damage;
        steps.push_back(std::make_shared<ProjectileUpgradeStepData>(damage, next, step.Cost));
        damage = next;
    }
    // The last step has an entry without a cost. With a base of 10 and upgrades of 2 and 3, the
    // list goes 10 to 12, 12 to 15 and 15 to 15.
    steps.push_back(std::make_shared<ProjectileUpgradeStepData>(damage, damage));
}

bool PlayerProjectileData::Reconcile(const ProjectileSettings& next)
{
    if (next == settings) return false;
    settings = next;
    BuildSteps();
    // The rebuilt entries are new objects, so the step data counts as changed even where its
    // figures are the same.
    SetState(isOwned.Value(), isNew.Value(), upgradeStep.Value());
    return true;
}

void PlayerProjectileData::Load(const ProjectileProgressSaveData& saved)
{
    isRevealed = saved.Revealed;
    // A save may hold a step that the present settings don't have, so it is cut to their range.
    SetState(saved.Owned, saved.IsNew, std::clamp(saved.Step, 0, MaxSteps()));
}

ProjectileProgressSaveData PlayerProjectileData::Save() const
{
    return {isOwned.Value(), isNew.Value(), isRevealed, upgradeStep.Value()};
}

bool PlayerProjectileData::Reveal()
{
    if (isOwned.Value() || isRevealed) return false;
    isRevealed = true;
    SetState(false, true, upgradeStep.Value());
    return true;
}

void PlayerProjectileData::GrantOwnership()
{
    // Once revealed and looked at, it doesn't become new again when it is granted; otherwise it
    // does.
    const bool wasSeen = isRevealed && !isNew.Value();
    isRevealed = true;
    SetState(true, !wasSeen, upgradeStep.Value());
}

template <class T>
void PlayerProjectileData::Set(Observable<T>& value, T next, bool& isPending)
{
    if (value.Value() == next) return;
    value.SetSilently(std::move(next));
    isPending = true;
}

void PlayerProjectileData::SetState(bool owned, bool isNewNow, int step)
{
    Set(isOwned, owned, pending.Ownership);
    Set(isNew, isNewNow, pending.New);
    Set(upgradeStep, step, pending.Step);
    Set(stepData, steps[std::min(step, MaxSteps())], pending.StepData);
    Set(isMax, step >= MaxSteps(), pending.Max);
}

void PlayerProjectileData::PublishChanges()
{
    // The marks are emptied before the first observer runs, so a change that an observer makes
    // keeps its mark for the next publishing.
    const auto changed = std::exchange(pending, {});
    if (changed.Ownership) isOwned.Notify();
    if (changed.New) isNew.Notify();
    if (changed.StepData) stepData.Notify();
    if (changed.Step) upgradeStep.Notify();
    if (changed.Max) isMax.Notify();
}

} // namespace KV
