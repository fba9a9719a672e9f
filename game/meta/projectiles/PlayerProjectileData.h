#pragma once

#include "engine/core/Observable.h"
#include "game/core/save/PlayerProjectilesSaveData.h"
#include "game/meta/MetaProgressionConfigProvider.h"

namespace KV
{

/// What an upgrade step is worth, and what the next one costs. At the last step nothing is left to buy.
struct ProjectileUpgradeStepData
{
    int Damage = 0, NextDamage = 0;
    ItemValue UpgradeCost;
};

using ProjectileUpgradeStepPointer = std::shared_ptr<const ProjectileUpgradeStepData>;

/// One kind of projectile as the player has it. Screens watch its values. They change together and are announced
/// together, when its manager tells of a change.
class PlayerProjectileData : public Living
{
public:
    PlayerProjectileData(std::shared_ptr<PlayerProjectileConfig> config, ProjectileSettings settings);

    const std::string& Id() const { return config->Id(); }

    const std::shared_ptr<PlayerProjectileConfig>& Config() const { return config; }

    int MaxSteps() const { return settings->MaxStep(); }

    const ReadOnly<bool>& IsOwned() const { return isOwned; }

    /// Owned, or about to be obtainable, and not yet looked at.
    const ReadOnly<bool>& IsNew() const { return isNew; }

    const ReadOnly<int>& UpgradeStep() const { return upgradeStep; }

    const ReadOnly<ProjectileUpgradeStepPointer>& StepData() const { return stepData; }

    const ReadOnly<bool>& IsMax() const { return isMax; }

private:
    friend class PlayerProjectileDataManager;

    /// False when these are the settings that it has.
    bool Reconcile(const ProjectileSettings& next);

    void Load(const ProjectileProgressSaveData& saved);
    ProjectileProgressSaveData Save() const;

    bool Reveal();
    void GrantOwnership();
    void SetState(bool owned, bool isNewNow, int step);
    void PublishChanges();

    template <class T>
    void Set(Observable<T>& value, T next, bool& isPending);

    void BuildSteps();

    std::shared_ptr<PlayerProjectileConfig> config;
    ProjectileSettings settings;
    std::vector<ProjectileUpgradeStepPointer> steps; // one more than there are upgrades
    bool isRevealed = false;

    Observable<bool> isOwned{false}, isNew{false}, isMax{false};
    Observable<int> upgradeStep{0};
    Observable<ProjectileUpgradeStepPointer> stepData{nullptr};

    struct
    {
        bool Ownership = false, New = false, StepData = false, Step = false, Max = false;
    } pending;
};

} // namespace KV
