/*
 * Looks for an opponent among the cached rows of the player's league and steps down when a source
 * has nothing. TryPickPlayer rebuilds the vehicles of other players and keeps those that Classify
 * ranks best. Failing that, PickBot supplies a name, avatar and trophies, and the generated
 * provider makes the vehicle. Without a player build, rows or a bot, the whole request goes to the
 * generated provider. Candidates and bots are pointers into the rows, which have to outlive them.
 */
#include "game/pvp/matchmaking/PvpLeagueOpponentProvider.h"

#include "game/common/WeightedRandom.h"
#include "game/pvp/matchmaking/PvpBattleHits.h"

#include <limits>

namespace KV
{

Task<PvpOpponentPointer> PvpLeagueOpponentProvider::Find(VehicleBuildPointer player, PvpBotChallenge challenge,
                                                         Token token)
{
    const int league = leagues.IndexOf(duels.Data().Trophies);
    const std::optional<PvpLeagueRows> rows = table.TryGetRows(league);
    if (!player || !rows) co_return co_await generated.Find(player, challenge, token);

    PvpOpponent opponent{.Difficulty = challenge.Config, .DifficultyTier = challenge.Tier};
    if (const std::optional<Candidate> found = TryPickPlayer(*player, *rows))
    {
        opponent.Name = found->Row->Name;
        opponent.Avatar = avatars.GetByNumber(found->Row->Avatar);
        opponent.Trophies = found->Row->Trophies;
        opponent.Build = found->Build;
        opponent.Source = PvpOpponent::League;
        co_return std::make_shared<PvpOpponent>(std::move(opponent));
    }
    const PvpLeagueCacheRow* const bot = PickBot(*rows, league);
    if (!bot) co_return co_await generated.Find(player, challenge, token);

    opponent.Name = bot->Name;
    opponent.Avatar = avatars.GetRandomPickByNumber(bot->Avatar);
    opponent.Trophies = roster.GetTrophies(league, *bot);
    opponent.Source = PvpOpponent::LeagueBot;
    opponent.Build = co_await generated.GenerateBuild(player, token);
    // GenerateBuild falls back to the player's own build, so null here means that the search was
    // cancelled.
    if (!opponent.Build) co_return nullptr;
    co_return std::make_shared<PvpOpponent>(std::move(opponent));
}

std::optional<PvpLeagueOpponentProvider::Candidate>
PvpLeagueOpponentProvider::TryPickPlayer(const VehicleBuild& player, const PvpLeagueRows& rows) const
{
    std::vector<Candidate> best;
    int bestClass = std::numeric_limits<int>::max();
    for (int i = 0; i < std::ssize(rows.Rows); i++)
    {
        const PvpLeagueCacheRow& row = rows.Rows[static_cast<std::size_t>(i)];
        const VehicleBuildPointer build = i == rows.Self || row.IsBot() ? nullptr : TryCreateBuild(row);
        const std::optional<int> classOfRow = build ? Classify(player, row, *build) : std::nullopt;
        if (!classOfRow || *classOfRow > bestClass) continue;
        // A better class discards all that was gathered, an equal one joins it. Classes 2, 1, 3, 1
        // in this order leave the two rows of class 1, and chance decides between them.
        if (*classOfRow < bestClass) best.clear();
        bestClass = *classOfRow;
        best.push_back({&row, build});
    }
    if (best.empty()) return std::nullopt;
    return PickAny(best);
}

std::optional<int> PvpLeagueOpponentProvider::Classify(const VehicleBuild& player, const PvpLeagueCacheRow& row,
                                                       const VehicleBuild& build) const
{
    if (!PvpBattleHits::ArePlayable(config.PlayableHits, player, player.StrongestActionDamage, build))
        return std::nullopt;
    const double gap =
        std::abs(static_cast<double>(build.CombatPower) - player.CombatPower) / std::max(1, player.CombatPower);
    if (gap > std::max(config.InitialPowerTolerance, config.MaximumPowerTolerance)) return std::nullopt;
    // Power outweighs trophies: 0 is close in both, 1 only in power, 2 only in trophies, 3 in
    // neither. With an initial tolerance of 0.1 and a spread of 100, a power of 1200 against 1000
    // and 150 trophies between them make 2 + 1 = 3.
    return (gap > config.InitialPowerTolerance ? 2 : 0) + (TrophyGap(row.Trophies) > config.TrophySpread ? 1 : 0);
}

std::int64_t PvpLeagueOpponentProvider::TrophyGap(int trophies) const
{
    // Widened before subtracting, as the difference of two ints may not fit into an int.
    return std::abs(static_cast<std::int64_t>(trophies) - duels.Data().Trophies);
}

/// Each projectile takes the next slot that is open to the vehicle.
VehicleBuildPointer PvpLeagueOpponentProvider::TryCreateBuild(const PvpLeagueCacheRow& row) const
{
    if (row.Upgrades.size() < 2 || row.AmmoIds.empty() || row.AmmoIds.size() != row.AmmoSteps.size() ||
        !settings.HasVehicle(row.Tank))
        return nullptr;
    const auto& slots = settings.GetVehicle(row.Tank)->ProjectileSlots;
    std::vector<VehicleBuildProjectile> carried;
    std::size_t slot = 0;
    for (std::size_t i = 0; i < row.AmmoIds.size(); i++, slot++)
    {
        // Skips slots that need more stars than the vehicle has. If the slots need 0, 3 and 1
        // stars and it has 1, two projectiles go to slots 0 and 2; a third finds no slot and the
        // whole row is refused.
        while (slot < slots.size() && slots[slot].RequiredStars > row.Upgrades[0])
            slot++;
        if (slot >= slots.size()) return nullptr;
        carried.push_back({static_cast<int>(slot), row.AmmoIds[i], row.AmmoSteps[i]});
    }
    return builds.TryCalculate(row.Tank, row.Upgrades[0], row.Upgrades[1], carried);
}

const PvpLeagueCacheRow* PvpLeagueOpponentProvider::PickBot(const PvpLeagueRows& rows, int league) const
{
    std::vector<const PvpLeagueCacheRow*> close;
    const PvpLeagueCacheRow* nearest = nullptr;
    std::int64_t nearestGap = std::numeric_limits<std::int64_t>::max();
    for (const PvpLeagueCacheRow& row : rows.Rows)
    {
        if (!row.IsBot()) continue;
        const std::int64_t gap = TrophyGap(roster.GetTrophies(league, row));
        // With a spread of 50, gaps of 30, 45 and 200 leave the first two to chance. If no gap is
        // within it, the nearest bot is taken; null only when there are no bots.
        if (gap <= config.TrophySpread) close.push_back(&row);
        if (gap < nearestGap) nearest = &row, nearestGap = gap;
    }
    return close.empty() ? nearest : PickAny(close);
}

} // namespace KV
