#pragma once

#include "engine/core/CountedLock.h"
#include "engine/core/Living.h"
#include "game/combat/shots/ArmamentEntry.h"

#include <vector>

namespace KV
{

/// What a vehicle takes into the battle, in the order in which the player sees it.
class ArmamentSetup
{
public:
    ArmamentSetup() = default;

    explicit ArmamentSetup(std::vector<ArmamentEntryPointer> entries) : entries(std::move(entries)) {}

    const std::vector<ArmamentEntryPointer>& Entries() const { return entries; }

    std::vector<std::shared_ptr<ProjectileConfig>> Projectiles() const;

    /// The same kinds in the same order, with the same strength.
    bool operator==(const ArmamentSetup& other) const;

private:
    std::vector<ArmamentEntryPointer> entries;
};

/// The projectiles on board, and the one that is fired next. Nothing runs out.
class Armament : public Living
{
public:
    explicit Armament(const ArmamentSetup& setup) { ApplySetup(setup); }

    const std::vector<ArmamentEntryPointer>& Projectiles() const { return projectiles; }

    bool HasProjectiles() const { return !projectiles.empty(); }

    /// Null while there is none.
    const ReadOnly<ArmamentEntryPointer>& Selected() const { return selected; }

    /// Only what is on board can be selected, and nothing while the selection is locked.
    void Select(const ArmamentEntryPointer& entry);

    /// Keeps the player from choosing.
    CountedLock SelectionLock;

    /// Replaces everything, but keeps the selected kind where the new setup has it. False when nothing differs.
    bool ApplySetup(const ArmamentSetup& setup);

    /// Comes before the selection tells of its change.
    Event<> SetupChanged;

private:
    std::vector<ArmamentEntryPointer> projectiles;
    Observable<ArmamentEntryPointer> selected{nullptr};
};

} // namespace KV
