#pragma once

#include "game/combat/ledger/CombatActionTracker.h"

namespace KV
{

struct CombatMotionAttributionRecord
{
    CombatActionId ActionId;
    float RecordedAt = 0; // unscaled time
};

/// Remembers which of the player's actions pushed a vehicle last: if it then rolls onto a mine, the player is credited.
class CombatMotionAttribution : public Living, public IDisposable
{
public:
    explicit CombatMotionAttribution(CombatActionTracker& tracker);

    void RecordImpulse(const CombatActionContext& context, Vec3 appliedImpulse);

    /// None when that action is over.
    const std::optional<CombatMotionAttributionRecord>& TryGetLatest() const { return latest; }

    void Clear(CombatActionId actionId);

    void Clear() { latest.reset(); }

    void Dispose() override;

private:
    CombatActionTracker& tracker;
    std::optional<CombatMotionAttributionRecord> latest;
    Subscription completed;
    bool isDisposed = false;
};

} // namespace KV
