#pragma once

#include "engine/core/Living.h"
#include "game/battle/OpponentEntitySetup.h"
#include "game/levels/bots/BotProjectileSwitchConfig.h"

namespace KV
{

/// Chooses what an opponent fires next. It stays with one projectile for a while, and each turn makes a change
/// likelier; whoever stands right before it gets the strongest one that goes off on contact.
class BotProjectileSelector : public Living
{
public:
    /// There has to be at least one projectile.
    BotProjectileSelector(const OpponentEntitySetup& setup, const BotDifficultyConfig& difficulty);

    /// Once for each turn: an index into the arsenal. The distance is that of a map.
    int SelectNext(float targetDistance);

private:
    static constexpr int None = -1;

    struct Entry
    {
        double Damage = 0;
        double Weight = 0;
        RangeValue ChanceStep;
        bool IsDirect = false; // goes off on contact
    };

    int FindStrongest(bool isDirect) const;
    int Pick(int excluded) const;
    void Switch(int index);

    std::vector<Entry> entries;
    int strongest = None, strongestDirect = None;
    float directFireDistance = 0;
    int current = None;
    float switchChance = 0, chanceStep = 0;
};

} // namespace KV
