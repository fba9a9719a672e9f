/*
 * Plays duels, repairs and trouble with the server at random, and checks that every duel is
 * settled and paid once. Act works on the services and lets time or frames go by, so that answers
 * may come late or fail. Judge compares the duel data of two saves with the receipts of battles,
 * and books league rewards and repairs. Now and then AskServer ends the trouble and compares the
 * trophies on both sides.
 */
#include "engine/core/Encoding.h"
#include "engine/host/Application.h"
#include "game/core/clock/TrustedClock.h"
#include "game/pvp/PvpService.h"
#include "game/rehearsal/career/CareerSubject.h"
#include "partners/GameServer.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

class Duels : public CareerSubject
{
public:
    std::string Act(CareerGame& game, Random& random) override
    {
        auto& duels = game.Get<PvpService>();
        // A copy, because the calls below may end the match. They are made even when there is
        // none, and Judge then expects that nothing was settled.
        const std::optional<PvpActiveMatch> active = game.Get<PvpDataManager>().Data().ActiveMatch;
        const std::string id = active ? active->MatchId : "";
        switch (random.Range(0, 12))
        {
        case 0:
        case 1:
        case 2:
            return Begin(game) ? "begin a duel" : "want a duel";
        case 3:
        case 4:
            duels.CompleteMatch(id, true);
            return "win a duel";
        case 5:
            duels.CompleteMatch(id, false);
            return "lose a duel";
        case 6:
            duels.ForfeitMatch(id, random.Value() < 0.5f);
            return "leave a duel";
        case 7:
            return Repair(game);
        case 8:
            game.Get<TrustedClock>().DebugOffset += std::chrono::minutes(random.Range(0, 90));
            return "wait";
        case 9:
            return Disturb(random);
        case 10:
            Application::Current().Step(random.Range(0.01f, 3.0f));
            return "let the server answer";
        default:
            // One step in twelve comes here and one in five of those asks, so it is about one in
            // sixty.
            return random.Value() < 0.2f ? AskServer(game) : "look at the league";
        }
    }

    void Judge(const CareerGame& game, const SaveData& before, const SaveData& after, CareerBooks& books,
               std::vector<std::string>& faults) const override
    {
        const PvpSaveData &old = before.Pvp, &now = after.Pvp;
        const int settled = now.Matches - old.Matches, won = now.Wins - old.Wins;
        // A duel is over when it is gone or another has taken its place. Between two saves that
        // may happen once, and it must add exactly one win or one loss.
        const bool isOver = old.ActiveMatch && now.ActiveMatch != old.ActiveMatch;
        if (settled != (isOver ? 1 : 0) || settled != won + now.Losses - old.Losses)
            faults.push_back("A duel wasn't settled exactly once.");
        const auto& rewards = game.Get<PvpRewardsConfig>();
        const int gain = settled == 0 ? 0 : won > 0 ? rewards.WinTrophies : rewards.LossTrophies;
        // Trophies stop at 0: if a loss is worth -10, somebody with 4 falls to 0 and not to -6.
        if (now.Trophies != std::max(0, old.Trophies + gain))
            faults.push_back(fmt::format("Trophies went from {} to {}.", old.Trophies, now.Trophies));

        // The duel and its battle are kept apart, so both must tell the same result. A missing
        // receipt counts as not won.
        if (isOver && IsPaidAsWin(after, old.ActiveMatch->RewardBattleId) != (won > 0))
            faults.push_back("A duel counts as something else than was paid.");
        if (now.ActiveMatch && IsPaidAsWin(after, now.ActiveMatch->RewardBattleId))
            faults.push_back("A duel was paid and is still going on.");

        // A league is booked in the save in which its id first appears. Its entry in
        // LeagueRewardsGranted must be there by then, as it is read without a check.
        for (const std::string& league : now.RewardedLeagueIds)
            if (std::ranges::count(old.RewardedLeagueIds, league) == 0)
                for (const ItemValue& reward : *now.LeagueRewardsGranted.Find(league))
                    books[reward.Item] += reward.Value;
        // An end that moves back is taken for a repair that was paid for, at the price that Repair
        // noted last.
        if (now.RepairEndsAtUtcTicks.Count() < old.RepairEndsAtUtcTicks.Count())
            books[ItemType::HardCurrency] -= repairPrice;
    }

private:
    static bool IsPaidAsWin(const SaveData& state, const std::string& battleId)
    {
        const auto& receipts = state.BattleRewards.Receipts;
        const auto found = std::ranges::find(receipts, battleId, &BattleRewardReceipt::BattleId);
        return found != receipts.end() && found->Outcome == MatchOutcome::PlayerWon;
    }

    /// Against the player's own vehicle.
    static bool Begin(CareerGame& game)
    {
        game.Get<PvpConfig>().ActivityRestrictions.clear(); // beginners may fight, too
        auto& duels = game.Get<PvpService>();
        const VehicleBuildPointer build = game.Get<PlayerVehicleDataManager>().GetBuild(duels.SelectedVehicleId());
        // Both sides drive the same build, and a new id keeps each of these opponents apart from
        // the last.
        return duels.TryBeginMatch({.Id = NewSecret(),
                                    .Player = build,
                                    .Opponent = std::make_shared<PvpOpponent>(PvpOpponent{.Build = build})});
    }

    std::string Repair(CareerGame& game)
    {
        auto& duels = game.Get<PvpService>();
        const std::string vehicle = duels.SelectedVehicleId();
        // Asked before the repair, as afterwards the price may be another. It is also in place if
        // the repair saves, and Judge is called, before TryRepair returns.
        repairPrice = duels.GetRepairPrice(vehicle);
        return duels.TryRepair(vehicle) ? "repair" : "want a repair";
    }

    static std::string Disturb(Random& random)
    {
        auto& server = Partners::GameServer::Internal();
        if (random.Value() < 0.5f)
        {
            // Between one and five calls in a row fail, with one of the HTTP statuses for a
            // timeout, too many requests, an error or an overloaded server.
            server.FailNext(random.Range(1, 6), OneOf<int>(random, {408, 429, 500, 503}));
            return "the server fails";
        }
        server.ExpireSessions(random.Value() < 0.5f);
        return "the server forgets who is there";
    }

    /// Whatever went wrong before: once nothing is owed, it knows the truth.
    static std::string AskServer(CareerGame& game)
    {
        const PvpSaveData& data = game.Get<PvpDataManager>().Data();
        // Takes back failures that Disturb ordered and that haven't been used up, or they would
        // hit the calls below.
        Partners::GameServer::Internal().FailNext(0, 0);
        game.Get<PvpSnapshotSync>().SendPending();
        // `data` is a reference, so each frame sees the current flag. After 100 frames of half a
        // second the waiting ends in any case, and the comparison decides.
        for (int frames = 0; data.SnapshotPending && frames < 100; frames++)
            Application::Current().Step(0.5);
        if (data.SnapshotVehicleId.empty()) return "nothing is known to the server";
        const PvpServerResponse reply =
            Application::Current().Finish(game.Get<PvpServerClient>().CallAsync("pvp_table", "{}", {}));
        const PvpTableReply table = PvpTableReply::Read(reply.Payload);
        const int known = table.Table.Rows.at(static_cast<std::size_t>(table.Table.Self)).Trophies;
        // Act has no list of faults to write to, so a difference is thrown.
        if (known != data.Trophies)
            throw InvalidOperationError(fmt::format("The server knows {} trophies of {}.", known, data.Trophies));
        return "the server knows all";
    }

    int repairPrice = 0; // of the last one
};

} // namespace

std::unique_ptr<CareerSubject> DuelsOfCareer()
{
    return std::make_unique<Duels>();
}

} // namespace KV
