#pragma once

#include "game/combat/ledger/CombatActionTracker.h"
#include "game/rehearsal/AimReferee.h"
#include "game/rehearsal/HudReferee.h"

#include <map>
#include <string>
#include <vector>

namespace KV
{

class ProjectileController;

/// Watches a battle for what must hold in every one of them.
class BattleReferee
{
public:
    explicit BattleReferee(Rehearsal& rehearsal);

    /// After each frame.
    void LookAround();

    /// After the end.
    void Conclude();

    const std::vector<std::string>& Faults() const { return faults; }

private:
    struct ActionLife
    {
        bool IsSealed = false, IsSettled = false;
        std::map<int, double> Dealt; // by target
        std::map<int, int> Lost;
    };

    void FollowBattle();
    void FollowActions();
    void FollowShots();
    bool Has(BattleMoment moment) const;
    void CheckMoment(BattleMoment moment);
    void CheckDisposal();
    void CheckRemains();
    void CheckPassage(const ProjectileController& projectile);
    void Require(bool holds, const std::string& what);

    Rehearsal& rehearsal;
    AimReferee aim{rehearsal, [this](bool holds, const std::string& what) { Require(holds, what); }};
    HudReferee hud{rehearsal, [this](bool holds, const std::string& what) { Require(holds, what); }};
    std::vector<std::string> faults;
    std::vector<Subscription> subscriptions, inLevel;
    std::vector<BattleMoment> moments; // of the present battle, as they came
    std::map<std::int64_t, ActionLife> actions;
    std::map<std::int64_t, double> budgets; // of the shots, by their actions
    std::vector<Subscription> shots;
};

} // namespace KV
