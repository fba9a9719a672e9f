/*
 * Checks the numbers that shape an opponent and draws its misses from them. Each check returns the
 * first fault it meets as a sentence, or an empty text; the larger checks call the smaller ones
 * and pass their text on, some with the number of the phase or variant in front. New settings are
 * checked as a whole before they replace the old ones. The draws rely on what the checks demand,
 * such as positive weights and at least one shot variant in a phase.
 */
#include "game/levels/bots/BotDifficultyConfig.h"

#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "game/levels/bots/Limits.h"

#include <fmt/format.h>
#include <set>

namespace KV
{

namespace
{

/// Draws twice.
float SignedOffset(const RangeValue& spread)
{
    const float magnitude = spread.GetRandom();
    return Random::Current().Range(0, 2) == 1 ? magnitude : -magnitude;
}

// An insert that finds the count already there reports false, so sizes 1, 2, 1 fail at the third
// entry. An empty list passes; the checks for automatic arsenals reject it where it matters.
std::string FaultOf(const std::vector<BotProjectileCountConfig>& options)
{
    std::set<int> counts;
    for (const BotProjectileCountConfig& option : options)
        if (option.Count < 1 || !counts.insert(option.Count).second || !IsWeight(option.Weight))
            return "Arsenal sizes must be unique and positive, with finite positive weights.";
    return "";
}

// A first phase at 1 and strictly rising numbers after it put each shot into exactly one phase:
// with phases from 1, 4 and 8, shots 4 to 7 belong to the second. GetShotPhase depends on this.
std::string FaultOf(const std::vector<BotShotPhaseConfig>& phases)
{
    if (phases.empty()) return "At least one shot phase is required.";
    for (std::size_t i = 0; i < phases.size(); i++)
    {
        if (i == 0 ? phases[i].FromShot != 1 : phases[i].FromShot <= phases[i - 1].FromShot)
            return "Shot phases must start at 1 and have strictly increasing first shot numbers.";
        if (const std::string fault = phases[i].GetFault(); !fault.empty())
            return fmt::format("Phase {}: {}", i + 1, fault);
    }
    return "";
}

// Compares addresses, so two separate styles with equal contents pass, while the same one listed
// twice doesn't. An empty list is no fault.
template <class T>
std::string FaultOf(const std::vector<Weighted<T>>& styles, std::string_view field)
{
    std::set<const T*> known;
    for (const Weighted<T>& style : styles)
        if (!style.Style || !known.insert(style.Style.get()).second || !IsWeight(style.Weight))
            return fmt::format("{} require unique styles with finite positive weights.", field);
    return "";
}

} // namespace

Vec2 BotShotConfig::GetRandomOffset() const
{
    const float along = SignedOffset(LongitudinalSpread);
    const float across = SignedOffset(LateralSpread);
    return {along, across};
}

std::string BotShotConfig::GetFault() const
{
    if (!IsWeight(Weight)) return "Shot weight must be finite and greater than zero.";
    if (!IsNonnegative(LongitudinalSpread) || !IsNonnegative(LateralSpread))
        return "Shot spread must contain finite nonnegative distances in metres.";
    return "";
}

const BotShotConfig& BotShotPhaseConfig::SelectShot() const
{
    double total = 0;
    for (const BotShotConfig& shot : ShotConfigs)
        total += shot.Weight;
    // With weights 1 and 3 and a draw of 0.5, the rest starts at 2 and is still 1 after the first
    // variant, so the second is taken.
    double rest = Random::Current().Value() * total;
    // The last variant is the fallback rather than a test, so rounding can't leave the draw
    // without a result. The list must not be empty, or the size minus one would wrap around.
    for (const BotShotConfig& shot : std::span(ShotConfigs).first(ShotConfigs.size() - 1))
    {
        rest -= shot.Weight;
        if (rest < 0) return shot;
    }
    return ShotConfigs.back();
}

std::string BotShotPhaseConfig::GetFault() const
{
    if (FromShot < 1 || ShotConfigs.empty())
        return "A phase requires a positive first shot number and at least one shot variant.";
    for (std::size_t i = 0; i < ShotConfigs.size(); i++)
        if (const std::string fault = ShotConfigs[i].GetFault(); !fault.empty())
            return fmt::format("Variant {}: {}", i + 1, fault);
    return "";
}

std::string BotDifficultySettings::GetFault() const
{
    if (std::string fault = FaultOf(ArsenalSizeOptions); !fault.empty()) return fault;
    if (std::string fault = FaultOf(ShotPhases); !fault.empty()) return fault;
    // Comparisons with NaN are false, so the lower bounds alone would let it pass.
    if (!std::isfinite(AngularSpeed) || !std::isfinite(AngularEpsilon) || AngularSpeed < 0.01f ||
        AngularEpsilon < 0.01f)
        return "AngularSpeed and AngularEpsilon must be finite and at least 0.01.";
    if (!IsShare(WindCorrection)) return "WindCorrection must contain finite values within [0, 1].";
    if (!IsNonnegative(ShotDelay)) return "ShotDelay must contain finite nonnegative values.";
    if (!IsNonnegative(BotLandingWaitTimeout) || BotLandingWaitTimeout > MaxBotLandingWaitTimeout)
        return fmt::format("BotLandingWaitTimeout must be finite and within [0, {}].", MaxBotLandingWaitTimeout);
    if (!IsChance(OwnTurnMovementChance) || !IsChance(PlayerShotMovementChance))
        return "OwnTurnMovementChance and PlayerShotMovementChance must be finite and within [0, 1].";
    if (!IsNonnegative(MovementDistance))
        return "MovementDistance must contain finite nonnegative distances in metres.";
    if (!IsNonnegative(SpreadDistanceRange))
        return "SpreadDistanceRange must contain finite nonnegative distances in metres.";
    if (!IsNonnegative(DirectFireDistance))
        return "DirectFireDistance must be a finite nonnegative distance in metres.";
    if (std::string fault = FaultOf(AimStyles, "AimStyles"); !fault.empty()) return fault;
    return FaultOf(DrivingStyles, "DrivingStyles");
}

float BotDifficultySettings::GetSpreadMultiplier(float distance) const
{
    // With a range from 10 to 50 metres, a target at 30 gets half of the spread. Testing the upper
    // end first gives a range without width a plain 1 from its end on.
    return distance >= SpreadDistanceRange.Max() ? 1 : SpreadDistanceRange.InverseLerp(distance);
}

// The result refers into ShotPhases, so it must not be kept across ApplySettings, which assigns
// that list anew.
const BotShotPhaseConfig& BotDifficultySettings::GetShotPhase(int shotNumber) const
{
    if (shotNumber < 1) throw ArgumentOutOfRangeError("shotNumber", std::to_string(shotNumber));
    if (const std::string fault = FaultOf(ShotPhases); !fault.empty()) throw InvalidOperationError(fault);
    // Finds the first phase that starts after this shot; the one before it applies. With phases
    // from 1 and 4, shot 3 finds the second and steps back to the first. The checks above rule out
    // a result at the beginning, so stepping back is valid.
    const auto next = std::ranges::upper_bound(ShotPhases, shotNumber, {}, &BotShotPhaseConfig::FromShot);
    return *std::prev(next);
}

std::string BotDifficultyConfig::GetFault() const
{
    // The qualified name is needed: without it the method would call itself without end.
    if (std::string fault = BotDifficultySettings::GetFault(); !fault.empty()) return fault;
    if (std::string fault = FaultOf(EmojiStyles, "EmojiStyles"); !fault.empty()) return fault;
    return GetArsenalFault();
}

std::string BotDifficultyConfig::GetArsenalFault() const
{
    std::set<const PlayerProjectileConfig*> known;
    for (std::size_t i = 0; i < ExplicitProjectiles.size(); i++)
    {
        const auto& [projectile, weight] = ExplicitProjectiles[i];
        if (!projectile || !projectile->SharedConfig || !known.insert(projectile.get()).second || !IsWeight(weight))
            return fmt::format(
                "ExplicitProjectiles[{}] requires a unique projectile and a finite positive shot weight.", i);
    }
    // Explicit projectiles make the sizes irrelevant here, so an empty size list is a fault only
    // without them.
    if (!UsesAutomaticArsenal()) return "";
    if (ArsenalSizeOptions.empty()) return "Automatic arsenals require at least one weighted count.";
    return FaultOf(ArsenalSizeOptions);
}

// Judges the settings together with this opponent's own projectiles, which the settings don't
// contain: the same empty size list can suit one opponent and not another.
std::string BotDifficultyConfig::GetSettingsFault(const BotDifficultySettings& settings) const
{
    if (std::string fault = settings.GetFault(); !fault.empty()) return fault;
    if (UsesAutomaticArsenal() && settings.ArsenalSizeOptions.empty())
        return "Automatic arsenals require at least one weighted size option.";
    return "";
}

bool BotDifficultyConfig::ApplySettings(const BotDifficultySettings& settings)
{
    const std::string fault = GetSettingsFault(settings);
    // Assigning through the base replaces the settings only; explicit projectiles, the projectile
    // switch and the emoji styles stay. After a fault the old settings remain whole.
    if (fault.empty())
        static_cast<BotDifficultySettings&>(*this) = settings;
    else
        Log::Error(fmt::format("Bot difficulty '{}': {}", Id(), fault));
    return fault.empty();
}

} // namespace KV
