#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace Cindrel
{

enum class DamageTurnKind : std::uint8_t
{
    Alone,
    Shared // with others of this kind that follow each other
};

/// A place in the line of those who want a turn.
class DamageTicket
{
public:
    using Line = std::shared_ptr<std::vector<const DamageTicket*>>;

    DamageTicket(Line line, DamageTurnKind kind);
    ~DamageTicket();
    DamageTicket(const DamageTicket&) = delete;
    DamageTicket& operator=(const DamageTicket&) = delete;

    bool IsUp() const;

private:
    const Line line;
    const DamageTurnKind kind;
};

/// The turn lasts as long as somebody holds this.
using DamageTurn = std::shared_ptr<const DamageTicket>;

} // namespace Cindrel
