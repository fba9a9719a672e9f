/*
 * Turns a short list of points into the strength of opponents at any level, and refuses lists that
 * can't be used. Resolve mixes the points on both sides of the level and relies on what GetFault
 * guarantees: a first point at level 1 and rising level numbers. ApplyProgression changes the
 * config in place, so a provider that shares it resolves with the new values from its next call.
 */
#include "game/levels/opponents/OpponentProgressionConfig.h"

#include "engine/core/Errors.h"
#include "game/levels/bots/Limits.h"

#include <algorithm>
#include <fmt/format.h>
#include <set>

namespace KV
{

namespace
{

std::string FaultOf(const OpponentProgressionPoint& point, const OpponentProgressionPoint& previous)
{
    if (point.LevelNumber <= previous.LevelNumber)
        return fmt::format(
            "stage {} must be greater than the previous stage {}. Change the stage number or reorder the points.",
            point.LevelNumber, previous.LevelNumber);
    // Health and damage may fall from one point to the next; rank and upgrade step may not.
    if (point.Health < 1 || point.BasicShotDamage < 1) return "HP and basic shot damage must be positive.";
    if (point.Rank < previous.Rank || point.Rank > 10)
        return fmt::format("rank must be within 1–10 and must not decrease from the previous point ({}).",
                           previous.Rank);
    if (point.ReferenceAmmoUpgradeStep < previous.ReferenceAmmoUpgradeStep || point.ReferenceAmmoUpgradeStep > 100)
        return fmt::format("ammo upgrade step must be within 0–100 and must not decrease from the previous point ({}).",
                           previous.ReferenceAmmoUpgradeStep);
    return "";
}

std::string FaultOf(const OpponentProgressionConfig& config)
{
    if (config.Points.empty()) return "Points must contain at least one point.";
    if (config.Points[0].LevelNumber != 1) return "Points[0]: the first stage must be 1.";
    // The defaults serve as the point before the first: level 0, rank 1 and step 0 give the first
    // point its lower bounds.
    OpponentProgressionPoint previous;
    for (std::size_t i = 0; i < config.Points.size(); previous = config.Points[i++])
        if (const std::string fault = FaultOf(config.Points[i], previous); !fault.empty())
            return fmt::format("Points[{}]: {}", i, fault);
    if (!config.BasicProjectile || !config.BasicProjectile->SharedConfig)
        return "BasicProjectile must reference a player projectile with a shared config.";
    if (config.ProjectileSchedule.empty()) return "ProjectileSchedule must not be empty.";
    // Compared by address: the same projectile object may not be scheduled twice. The insert comes
    // after the null checks, so a null doesn't get in.
    std::set<const PlayerProjectileConfig*> known;
    for (std::size_t i = 0; i < config.ProjectileSchedule.size(); i++)
    {
        const auto& [projectile, stage, inclusion, shot] = config.ProjectileSchedule[i];
        if (!projectile || !projectile->SharedConfig || !known.insert(projectile.get()).second || stage < 1 ||
            !IsWeight(inclusion) || !IsWeight(shot))
            return fmt::format(
                "ProjectileSchedule[{}] requires a unique projectile, a positive stage and finite positive weights.",
                i);
    }
    if (std::ranges::find(config.ProjectileSchedule, 1, &OpponentProjectileScheduleEntry::StartStage) ==
        config.ProjectileSchedule.end())
        return "ProjectileSchedule must hold a projectile for stage 1, or nobody could shoot there.";
    return "";
}

// A weighted mean where half the span is added before the division, so halves round up: from 100
// to 201, one level into a span of two, is (100 + 201 + 1) / 2 = 151. The 64-bit span and offset
// keep the products from overflowing an int.
int InterpolateRounded(int from, int to, std::int64_t offset, std::int64_t span)
{
    return static_cast<int>((from * (span - offset) + to * offset + span / 2) / span);
}

} // namespace

void OpponentProgressionPoint::Mark(Marks<OpponentProgressionPoint>& marks)
{
    marks.Row();
    marks[&OpponentProgressionPoint::LevelNumber].Required();
    marks[&OpponentProgressionPoint::Health].Required();
    marks[&OpponentProgressionPoint::BasicShotDamage].Required();
    marks[&OpponentProgressionPoint::Rank].Required();
    marks[&OpponentProgressionPoint::ReferenceAmmoUpgradeStep].Required();
}

std::string OpponentProgressionConfig::GetFault() const
{
    const std::string fault = FaultOf(*this);
    return fault.empty() ? "" : fmt::format("OpponentProgressionConfig '{}': {}", Id(), fault);
}

void OpponentProgressionConfig::ApplyProgression(std::vector<OpponentProgressionPoint> points,
                                                 std::shared_ptr<PlayerProjectileConfig> basicProjectile,
                                                 std::vector<OpponentProjectileScheduleEntry> schedule)
{
    // A trial config with the same id, so that a fault names this config while its own fields are
    // still untouched.
    OpponentProgressionConfig next(Id());
    next.Points = std::move(points);
    next.BasicProjectile = std::move(basicProjectile);
    next.ProjectileSchedule = std::move(schedule);
    if (const std::string fault = next.GetFault(); !fault.empty()) throw InvalidOperationError(fault);
    Points = std::move(next.Points);
    BasicProjectile = std::move(next.BasicProjectile);
    ProjectileSchedule = std::move(next.ProjectileSchedule);
}

OpponentProgressionProfile OpponentProgressionProvider::Resolve(int levelNumber) const
{
    if (levelNumber < 1) throw ArgumentOutOfRangeError("levelNumber", std::to_string(levelNumber));
    if (const std::string fault = config->GetFault(); !fault.empty()) throw InvalidOperationError(fault);
    const auto& points = config->Points;
    // The first point beyond the level. With points at 1, 10 and 20, level 10 finds 20 here and 10
    // as the lower point, with an offset of 0.
    const auto upper = std::ranges::upper_bound(points, levelNumber, {}, &OpponentProgressionPoint::LevelNumber);
    const OpponentProgressionPoint& from = *std::prev(upper);
    // Past the last point both are the same one, the span becomes 1 and the offset 0, so the
    // values stay at the last point's.
    const OpponentProgressionPoint& to = upper == points.end() ? from : *upper;
    const std::int64_t span = std::max(to.LevelNumber - from.LevelNumber, 1);
    const std::int64_t offset = &to == &from ? 0 : levelNumber - from.LevelNumber;
    // Rounded down, unlike health and damage: halfway from step 0 to step 5 is 2, so a step
    // doesn't count before it is reached in full.
    const std::int64_t step =
        (from.ReferenceAmmoUpgradeStep * (span - offset) + to.ReferenceAmmoUpgradeStep * offset) / span;
    return {levelNumber, InterpolateRounded(from.Health, to.Health, offset, span),
            InterpolateRounded(from.BasicShotDamage, to.BasicShotDamage, offset, span), from.Rank,
            static_cast<int>(step)};
}

} // namespace KV
