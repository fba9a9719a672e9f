/*
 * Turns the objects of a duel into plain event records and sends them through AnalyticsService.
 * The events of a match share one record, which Describe fills from the match setup; the one for
 * the finish adds the outcome and the figures of the battle. Settled results and repairs have
 * records of their own. Nothing is remembered between calls, so the order and the number of events
 * are up to the caller.
 */
#include "game/pvp/PvpAnalytics.h"

#include "engine/core/Math.h"

#include <cmath>

namespace KV
{

namespace
{

struct PvpMatchEvent
{
    std::string MatchId, MapId, Source;
    std::string PlayerVehicleId, OpponentVehicleId;
    int PlayerCombatPower = 0, OpponentCombatPower = 0;
    int DifficultyTier = 0;
    double Difficulty = 0;
    std::string FirstActor;

    // Known at the end only.
    std::optional<std::string> Outcome, Reason;
    // They are optional so that events sent before the end leave them empty instead of reporting a
    // 0 that looks like a real figure.
    std::optional<int> Turns, PlayerTimeouts, OpponentTimeouts, DurationSeconds;
};
// Boost.Describe shows only the members listed here, so a new field has to be added to the list
// too.
BOOST_DESCRIBE_STRUCT(PvpMatchEvent, (),
                      (MatchId, MapId, Source, PlayerVehicleId, OpponentVehicleId, PlayerCombatPower,
                       OpponentCombatPower, DifficultyTier, Difficulty, FirstActor, Outcome, Reason, Turns,
                       PlayerTimeouts, OpponentTimeouts, DurationSeconds))

struct PvpResultEvent
{
    std::string MatchId, VehicleId;
    bool Won = false, Forfeit = false, Recovered = false;
    int Soft = 0, Components = 0;
    int TrophyDelta = 0, Trophies = 0;
    double Difficulty = 0;
    std::int64_t RepairEndsAtUtcTicks = 0;
};
BOOST_DESCRIBE_STRUCT(PvpResultEvent, (),
                      (MatchId, VehicleId, Won, Forfeit, Recovered, Soft, Components, TrophyDelta, Trophies, Difficulty,
                       RepairEndsAtUtcTicks))

struct PvpRepairEvent
{
    std::string VehicleId;
    int GemsSpent = 0, RemainingSeconds = 0;
};
BOOST_DESCRIBE_STRUCT(PvpRepairEvent, (), (VehicleId, GemsSpent, RemainingSeconds))

/// To three decimals.
double Rounded(float value)
{
    // The value is widened before it is scaled, so that the float nearest to 0.65, which is
    // slightly below it, comes out as 0.65 in double precision.
    return RoundHalfEven(static_cast<double>(value) * 1000) / 1000;
}

int SumOf(const std::vector<ItemValue>& resources, ItemType item)
{
    // An item may stand in the list more than once, and its entries are added up. An item that is
    // missing gives 0.
    int sum = 0;
    for (const ItemValue& resource : resources)
        if (resource.Item == item) sum = SaturatingAdd(sum, resource.Value);
    return sum;
}

PvpMatchEvent Describe(const PvpMatchSetup& match)
{
    // Opponent, its Build, Map and Player are all read without a check, so the setup must be
    // complete, even for a duel whose loading failed.
    const PvpOpponent& opponent = *match.Opponent;
    return {.MatchId = match.Id,
            .MapId = match.Map->Id(),
            .Source = std::string(opponent.Source),
            .PlayerVehicleId = match.Player->VehicleId,
            .OpponentVehicleId = opponent.Build->VehicleId,
            .PlayerCombatPower = match.Player->CombatPower,
            .OpponentCombatPower = opponent.Build->CombatPower,
            .DifficultyTier = opponent.DifficultyTier,
            .Difficulty = Rounded(match.Difficulty),
            .FirstActor = match.PlayerStarts ? "player" : "opponent"};
}

const char* NameOf(MatchEndReason reason)
{
    switch (reason)
    {
    case MatchEndReason::RoundLimit:
        return "round_limit";
    case MatchEndReason::Absence:
        return "absence";
    // Any reason without a case of its own is reported as destroyed, so a new one needs a case
    // here to be told apart.
    default:
        return "destroyed";
    }
}

} // namespace

void PvpAnalytics::TrackMatchFound(const PvpMatchSetup& match)
{
    analytics.TrackEvent("pvp_match_found", Describe(match));
}

void PvpAnalytics::TrackLoadFailed(const PvpMatchSetup& match)
{
    analytics.TrackEvent("pvp_load_failed", Describe(match));
}

void PvpAnalytics::TrackMatchStarted(const PvpMatchSetup& match)
{
    analytics.TrackEvent("pvp_match_started", Describe(match));
}

void PvpAnalytics::TrackMatchFinished(const PvpMatchSetup& match, MatchOutcome outcome, MatchEndReason reason,
                                      const PvpBattleFigures& figures)
{
    PvpMatchEvent event = Describe(match);
    // Whatever isn't a win for the player counts as a loss.
    event.Outcome = outcome == MatchOutcome::PlayerWon ? "win" : "loss";
    event.Reason = NameOf(reason);
    event.Turns = figures.Turns;
    event.PlayerTimeouts = figures.PlayerTimeouts;
    event.OpponentTimeouts = figures.OpponentTimeouts;
    // Negative times become 0, and halves go to the even second: 92.5 is reported as 92, 93.5 as
    // 94.
    event.DurationSeconds = ToInt32(RoundHalfEven(std::max(0.0, figures.Seconds)));
    analytics.TrackEvent("pvp_match_finished", event);
}

void PvpAnalytics::TrackResultSettled(const PvpResultReceipt& receipt, bool recovered)
{
    // Of the resources in the receipt, only soft currency and components are reported. `recovered`
    // comes from the caller, apart from the receipt.
    analytics.TrackEvent("pvp_result_settled",
                         PvpResultEvent{.MatchId = receipt.MatchId,
                                        .VehicleId = receipt.VehicleId,
                                        .Won = receipt.Won,
                                        .Forfeit = receipt.Forfeit,
                                        .Recovered = recovered,
                                        .Soft = SumOf(receipt.Resources, ItemType::SoftCurrency),
                                        .Components = SumOf(receipt.Resources, ItemType::Components),
                                        .TrophyDelta = receipt.TrophyDelta(),
                                        .Trophies = receipt.Trophies,
                                        .Difficulty = Rounded(receipt.Difficulty),
                                        .RepairEndsAtUtcTicks = receipt.RepairEndsAtUtcTicks});
}

void PvpAnalytics::TrackRepair(const std::string& vehicleId, int gemsSpent, double remainingSeconds)
{
    // Rounded up, unlike the duration of a match, so that a repair with 0.2 seconds left is
    // reported with 1 and not as already over. A negative rest counts as 0.
    analytics.TrackEvent("pvp_repair",
                         PvpRepairEvent{vehicleId, gemsSpent, ToInt32(std::ceil(std::max(0.0, remainingSeconds)))});
}

} // namespace KV
