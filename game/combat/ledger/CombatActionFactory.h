/*
 * Narrows the tracker to the three calls that someone who fires needs, and forwards them
 * unchanged.
 */
#pragma once

#include "game/combat/ledger/CombatActionTracker.h"

namespace KV
{

/// Begins and ends the actions of whoever fires.
class ICombatActionFactory
{
public:
    virtual ~ICombatActionFactory() = default;
    virtual CombatActionContext Begin(const Ref<GameEntityScope>& entity) = 0;
    // Whichever of Seal and Cancel comes first decides; the tracker ignores the later one.
    virtual void Seal(const CombatActionContext& context) = 0;
    virtual void Cancel(const CombatActionContext& context) = 0;
};

class CombatActionFactory : public Living, public ICombatActionFactory
{
public:
    explicit CombatActionFactory(CombatActionTracker& tracker) : tracker(tracker) {}

    CombatActionContext Begin(const Ref<GameEntityScope>& entity) override { return tracker.Begin(entity); }

    void Seal(const CombatActionContext& context) override { tracker.Seal(context); }

    void Cancel(const CombatActionContext& context) override { tracker.Cancel(context); }

private:
    // A plain reference, so the tracker has to outlive the factory.
    CombatActionTracker& tracker;
};

} // namespace KV
