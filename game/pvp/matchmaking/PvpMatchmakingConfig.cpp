/*
 * Draws how hard a bot plays from the difficulty tiers, and guards the matchmaking settings twice:
 * GetFault names the first problem it meets as text, while Mark sets bounds on single numeric
 * fields.
 */
#include "game/pvp/matchmaking/PvpMatchmakingConfig.h"

namespace KV
{

std::optional<PvpBotChallenge> PvpMatchmakingConfig::PickChallenge(float difficulty) const
{
    const AdaptiveDifficulty::Choice choice = AdaptiveDifficulty::Pick(DifficultyTiers, difficulty);
    // A draw without a config becomes nullopt, so a challenge that is returned has a non-null
    // Config.
    if (!choice.Config) return std::nullopt;
    return PvpBotChallenge{choice.Tier, choice.Config};
}

std::string PvpMatchmakingConfig::GetFault() const
{
    if (!Names || Names->Names.empty()) return "Duels need names for opponents.";
    if (!ReferenceProjectile) return "Duels need a reference projectile.";
    // all_of holds for an empty list, hence the separate test for emptiness.
    if (BotProjectiles.empty() || !std::ranges::all_of(BotProjectiles, &PvpBotProjectileConfig::IsValid))
        return "Opponents need projectiles, each with a positive weight.";
    if (DifficultyTiers.empty() ||
        !std::ranges::all_of(DifficultyTiers, [](const auto& tier) { return KV::IsValid(tier.Difficulties); }))
        return "Each tier needs difficulties with positive weights.";
    // The default of 2 to 12 hits passes; a minimum of 0.5 fails, since it has to be at least 1.
    if (!IsValidPlayableHits(PlayableHits)) return "Nobody is destroyed by less than one hit.";
    if (!IsValidSearchDuration(SearchDurationSeconds)) return "A search can't last less than no time.";
    return {};
}

void PvpMatchmakingConfig::Mark(Marks<PvpMatchmakingConfig>& marks)
{
    marks[&PvpMatchmakingConfig::InitialPowerTolerance].Range(0, 1);
    marks[&PvpMatchmakingConfig::MaximumPowerTolerance].Range(0, 1);
    marks[&PvpMatchmakingConfig::HealthTolerance].Range(0, 1);
    marks[&PvpMatchmakingConfig::CandidateAttempts].AtLeast(1);
    marks[&PvpMatchmakingConfig::TrophySpread].AtLeast(0);
}

} // namespace KV
