/*
 * Counts open leases in one shared depth, so that only the end of the last one raises Completed.
 */
#include "game/combat/ledger/CombatDamageBatch.h"

namespace KV
{

CombatDamageBatch::Lease CombatDamageBatch::Begin()
{
    depth++;
    return Lease(*this);
}

CombatDamageBatch::Lease& CombatDamageBatch::Lease::operator=(Lease&& other) noexcept
{
    const Lease previous = std::move(*this);
    batch = std::move(other.batch);
    return *this;
}

void CombatDamageBatch::Lease::End()
{
    // Emptied first, so a second End on the same lease counts nothing down.
    const Ref<CombatDamageBatch> ended = std::exchange(batch, {});
    if (ended && --ended->depth == 0) ended->Completed.RaiseEach("A listener of settled damage failed: {0}");
}

} // namespace KV
