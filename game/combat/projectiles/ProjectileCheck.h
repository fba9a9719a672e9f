#pragma once

#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/common/RangeValue.h"

#include <limits>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{
class NoiseProfile;
}

namespace KV
{

struct ProjectileDamageConfig;

/// Looks for faults in a kind of projectile and in all that it may bring forth. Each configuration says its own rules,
/// and each breach becomes a line that begins with the way to the member:
///
///     void RicochetProjectileContactConfig::Check(ProjectileCheck& check) const
///     {
///         check.Within("SpeedRetention", SpeedRetention, 0.01f, 1);
///     }
class ProjectileCheck
{
public:
    /// One line for each fault.
    static std::vector<std::string> FindFaults(const ProjectileConfig& config);

    void AtLeast(std::string_view member, float value, float least);
    void Count(std::string_view member, int value); // at least 1
    void Within(std::string_view member, float value, float least, float most);
    void Within(std::string_view member, const RangeValue& range, float least, float most);

    struct CurveLimits
    {
        float Least = 0, Most = std::numeric_limits<float>::max();
        bool IsRequired = true;
        bool EndsAtOne = false; // its time runs from 0 to 1
    };

    void Curve(std::string_view member, const AnimationCurve& curve, const CurveLimits& limits);
    void Noise(std::string_view member, const std::shared_ptr<NoiseProfile>& profile);

    void Damage(std::string_view member, const ProjectileDamageConfig& damage);

    /// A projectile that this effect lets go as a free body.
    void Child(std::string_view member, const std::shared_ptr<ProjectileConfig>& config);

    /// An effect within this one.
    void Effect(std::string_view member, const std::shared_ptr<BaseProjectileTerminalEffectConfig>& effect);

    /// By which several effects share the damage.
    void Weights(std::string_view member, double sum, std::string_view message);

    /// Anything else.
    void Fault(std::string_view member, std::string_view message);

    /// Checks a member that has members of its own.
    template <class Call>
    void In(std::string_view member, Call call)
    {
        const std::size_t length = path.size();
        path += '.';
        path += member;
        call();
        path.resize(length);
    }

    /// The projectile to which this configuration belongs.
    const ProjectileConfig& Projectile() const { return *projectiles.back(); }

private:
    void Check(const ProjectileConfig& config);

    std::string path;
    std::vector<std::string> faults;
    std::vector<const ProjectileConfig*> projectiles; // from the outermost to this one
    std::vector<const BaseProjectileTerminalEffectConfig*> effects;
    std::vector<const void*> seen;
};

/// How many of its flight modifiers are of that class.
template <class Modifier>
std::ptrdiff_t CountModifiers(const ProjectileConfig& config)
{
    return std::ranges::count_if(config.FlightModifiers, [](const auto& modifier) {
        return dynamic_cast<const Modifier*>(modifier.get()) != nullptr;
    });
}

/// Throws when it has faults, with all of them.
void ValidateProjectile(const ProjectileConfig& config);

} // namespace KV
