/*
 * Tickets join a shared line when made, leave it when destroyed, and ask it whether their turn has
 * come.
 */
#include "voxels/damage/DamageTurn.h"

#include <algorithm>

namespace Cindrel
{

DamageTicket::DamageTicket(Line line, DamageTurnKind kind) : line(std::move(line)), kind(kind)
{
    this->line->push_back(this);
}

DamageTicket::~DamageTicket()
{
    std::erase(*line, this);
}

bool DamageTicket::IsUp() const
{
    const auto isBefore = [this](const DamageTicket* other) {
        return other != this && other->kind == DamageTurnKind::Shared && kind == DamageTurnKind::Shared;
    };
    // In a line of Shared, Shared, Alone, Shared the first two are up, while the last waits behind
    // Alone.
    return *std::ranges::find_if_not(*line, isBefore) == this;
}

} // namespace Cindrel
