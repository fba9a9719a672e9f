/*
 * Puts a duel together: the player's build, a bot challenge for his difficulty, an opponent from
 * the provider, a weighted random map and who starts. Builds, maps and the challenge are checked
 * before the search, so a bad setup fails without a wait. The finished match is reported to
 * analytics and later turned into a level by CreateLevelSetup.
 */
#include "game/pvp/matchmaking/PvpMatchmaker.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Encoding.h"
#include "engine/core/Log.h"
#include "game/common/WeightedRandom.h"
#include "game/pvp/battle/PvpLevelMode.h"
#include "game/pvp/matchmaking/PvpBattleHits.h"

namespace KV
{

Task<PvpMatchPointer> PvpMatchmaker::FindMatchAsync(std::string vehicleId, Token token)
{
    const VehicleBuildPointer player = vehicles.GetBuild(vehicleId);
    if (!player || player->Projectiles.empty()) co_return nullptr;
    if (!config.HasValidMaps())
    {
        Log::Error("PvP matchmaking requires maps, each with a level and a positive weight.");
        co_return nullptr;
    }
    const float difficulty = duels.Difficulty();
    const std::optional<PvpBotChallenge> challenge = matchmaking.PickChallenge(difficulty);
    if (!challenge)
    {
        Log::Error("PvP matchmaking requires difficulty tiers with bot configs.");
        co_return nullptr;
    }

    // Created before the search but awaited after it, so an opponent found at once is still held
    // back until the delay is over. When nobody is found, the method returns without awaiting it.
    const Task<> shown = Delay(matchmaking.SearchDurationSeconds.GetRandom(), token, Time::Real);
    PvpOpponentPointer opponent = co_await opponents.Find(player, *challenge, token);
    if (!opponent || !co_await UnlessCancelled(shown)) co_return nullptr;

    const auto match = std::make_shared<PvpMatchSetup>(
        PvpMatchSetup{.Id = NewSecret().substr(0, 32),
                      .Player = player,
                      .Opponent = opponent,
                      .Map = WeightedRandom::Pick(config.Maps, &WeightedLevelConfig::Weight)->Level,
                      .PlayerStarts = IsPlayerFirst(*player, *opponent->Build),
                      .Difficulty = difficulty});
    analytics.TrackMatchFound(*match);
    co_return match;
}

bool PvpMatchmaker::IsPlayerFirst(const VehicleBuild& player, const VehicleBuild& opponent)
{
    const double needed = PvpBattleHits::Calculate(opponent.Stats.Health, player.StrongestActionDamage);
    const double neededByOpponent = PvpBattleHits::Calculate(player.Stats.Health, opponent.StrongestActionDamage);
    // A player who needs 5 hits against an opponent who needs 4 begins. Two sides that do no
    // damage both need infinitely many, which counts as equal.
    return needed == neededByOpponent ? Random::Current().Value() < 0.5f : needed > neededByOpponent;
}

ResolvedLevelSetup PvpMatchmaker::CreateLevelSetup(const PvpMatchPointer& match) const
{
    return {match->Map, std::make_shared<EffectiveWindSettings>(wind, true, 0.0f, WindWeathers()),
            std::make_shared<PvpLevelMode>(match)};
}

} // namespace KV
