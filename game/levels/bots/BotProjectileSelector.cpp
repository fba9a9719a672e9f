/*
 * Turns each projectile's damage into a weight and a chance step once, in the constructor, and
 * then answers SelectNext from that table. A target nearer than the direct-fire distance gets the
 * strongest contact projectile without a roll; otherwise a growing chance decides whether Pick
 * draws another entry. Changes pass through Switch, which restarts that chance. Entries keep the
 * order of setup.Projectiles, so one index fits both.
 */
#include "game/levels/bots/BotProjectileSelector.h"

#include "game/levels/bots/BotDifficultyConfig.h"

namespace KV
{

namespace
{

/// For opponents who make no difference between their projectiles.
constexpr BotProjectileSwitchTier OnlyTier;

} // namespace

BotProjectileSelector::BotProjectileSelector(const OpponentEntitySetup& setup, const BotDifficultyConfig& difficulty)
    : directFireDistance(difficulty.DirectFireDistance)
{
    for (const OpponentProjectileSetup& projectile : setup.Projectiles)
        entries.push_back({.Damage = projectile.ActionDamage, .IsDirect = projectile.Config->DetonatesOnContact()});
    strongest = FindStrongest(false);
    strongestDirect = FindStrongest(true);

    // Shares need the strongest entry first. With no projectiles it is still None, and at()
    // throws.
    const double most = entries.at(strongest).Damage;
    for (std::size_t i = 0; i < entries.size(); i++)
    {
        // Damages of 50 and 100 give shares of 0.5 and 1. If nothing does damage, each entry
        // counts as a full share, which avoids dividing by zero.
        const float share = most > 0 ? static_cast<float>(entries[i].Damage / most) : 1;
        const auto* tier = difficulty.ProjectileSwitch ? difficulty.ProjectileSwitch->GetTier(share) : nullptr;
        if (!tier) tier = &OnlyTier;
        entries[i].Weight = static_cast<double>(tier->Weight) * setup.Projectiles[i].ShotWeight;
        entries[i].ChanceStep = tier->ChanceStep;
    }
}

/// The first of equals.
int BotProjectileSelector::FindStrongest(bool isDirect) const
{
    int best = None;
    for (int i = 0; i < std::ssize(entries); i++)
        if ((!isDirect || entries[i].IsDirect) && (best == None || entries[i].Damage > entries[best].Damage)) best = i;
    return best;
}

int BotProjectileSelector::SelectNext(float targetDistance)
{
    if (targetDistance < directFireDistance && strongestDirect != None)
    {
        if (current != strongestDirect) Switch(strongestDirect);
        return current;
    }
    if (current == None)
    {
        Switch(Pick(None));
        return current;
    }
    // The step is added before the roll: with a step of 0.3 the turns after a switch have chances
    // of 0.3, 0.6 and 0.9, then certainty. If Pick finds no other entry, the chance stays and
    // keeps growing.
    switchChance += chanceStep;
    if (Random::Current().Value() >= switchChance) return current;
    if (const int next = Pick(current); next != None) Switch(next);
    return current;
}

void BotProjectileSelector::Switch(int index)
{
    current = index;
    switchChance = 0;
    chanceStep = entries[index].ChanceStep.GetRandom();
}

/// By weight. When nothing has any, the first choice is the strongest, and there is no other later.
int BotProjectileSelector::Pick(int excluded) const
{
    double total = 0;
    for (int i = 0; i < std::ssize(entries); i++)
        if (i != excluded) total += entries[i].Weight;
    if (total <= 0) return excluded == None ? strongest : None;

    // With weights 1 and 3, a roll of 0.5 gives a rest of 2, then 1, then -2, so the second is
    // picked. If rounding keeps the rest from falling below zero, last still holds a valid entry.
    double rest = total * Random::Current().Value();
    int last = None;
    for (int i = 0; i < std::ssize(entries); i++)
    {
        if (i == excluded || entries[i].Weight <= 0) continue;
        last = i;
        rest -= entries[i].Weight;
        if (rest < 0) break;
    }
    return last;
}

} // namespace KV
