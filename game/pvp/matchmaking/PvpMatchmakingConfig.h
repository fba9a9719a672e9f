#pragma once

#include "game/levels/bots/Limits.h"
#include "game/levels/opponents/AdaptiveDifficulty.h"
#include "game/levels/opponents/OpponentPoolConfig.h"

#include <optional>

namespace KV
{

/// What opponents made on the device may carry, once the player could have it; heavier ones come more often.
struct PvpBotProjectileConfig
{
    std::shared_ptr<PlayerProjectileConfig> Projectile;
    float Weight = 1;

    bool IsValid() const { return Projectile && IsWeight(Weight); }
};
BOOST_DESCRIBE_STRUCT(PvpBotProjectileConfig, (), (Projectile, Weight))

/// How well the opponent of a duel plays.
struct PvpBotChallenge
{
    int Tier = 0;
    std::shared_ptr<BotDifficultyConfig> Config;
};

/// How opponents are found. Strengths are compared as shares: 0.15 lets somebody be 15 % stronger or weaker.
class PvpMatchmakingConfig : public Asset
{
public:
    using Asset::Asset;

    std::shared_ptr<OpponentNamesPoolConfig> Names;
    std::vector<PvpBotProjectileConfig> BotProjectiles;
    std::vector<BotDifficultyTier> DifficultyTiers = std::vector<BotDifficultyTier>(3); // the easiest first
    std::shared_ptr<PlayerProjectileConfig> ReferenceProjectile; // by its shots a duel is measured
    RangeValue PlayableHits{2, 12};                              // that either side may need to destroy the other
    float InitialPowerTolerance = 0.15f;                         // of preferred opponents
    float MaximumPowerTolerance = 0.3f;                          // of any
    float HealthTolerance = 0.3f;                                // of vehicles made on the device
    int CandidateAttempts = 80;                                  // to make one
    RangeValue SearchDurationSeconds{1, 2};                      // at least
    int TrophySpread = 30;

    /// Draws. Nothing without difficulties to draw from.
    std::optional<PvpBotChallenge> PickChallenge(float difficulty) const;

    static bool IsValidSearchDuration(const RangeValue& seconds) { return IsNonnegative(seconds); }

    static bool IsValidPlayableHits(const RangeValue& hits) { return hits.IsFinite() && hits.Min() >= 1; }

    /// What is wrong with it, or an empty text.
    std::string GetFault() const;

    static void Mark(Marks<PvpMatchmakingConfig>& marks);

private:
    BOOST_DESCRIBE_CLASS(PvpMatchmakingConfig, (Asset),
                         (Names, BotProjectiles, DifficultyTiers, ReferenceProjectile, PlayableHits,
                          InitialPowerTolerance, MaximumPowerTolerance, HealthTolerance, CandidateAttempts,
                          SearchDurationSeconds, TrophySpread),
                         (), ())
};

} // namespace KV
