#pragma once

#include "game/combat/ledger/CombatActionContext.h"

namespace KV
{

enum class DeathCause : std::uint8_t
{
    Other,
    Combat,
    Water,
    LevelBounds
};
BOOST_DESCRIBE_ENUM(DeathCause, Other, Combat, Water, LevelBounds)

/// Why an entity was harmed, and perhaps died.
struct DeathContext
{
    DeathCause Cause = DeathCause::Other;
    CombatActionContext CombatContext;

    static DeathContext FromCombat(const CombatActionContext& context) { return {DeathCause::Combat, context}; }

    /// What sank or left the level is gone for good.
    bool AllowsRecovery() const { return Cause != DeathCause::Water && Cause != DeathCause::LevelBounds; }
};

} // namespace KV
