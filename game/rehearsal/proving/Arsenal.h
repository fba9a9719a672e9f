#pragma once

#include "engine/core/Random.h"
#include "game/combat/projectiles/flight/ProjectileFlight.h"
#include "game/rehearsal/proving/ProvingGround.h"

namespace KV
{

/// What each kind of projectile does on the range; from the project's top. The program proving-ground renews it.
constexpr const char* ArsenalFile = "game/rehearsal/proving/Arsenal.txt";

/// The names of all kinds, in the order of their catalogue.
std::vector<std::string> ListArsenal();

/// Fires all of them, and gives a line of figures for each.
std::string MeasureArsenal(ProvingGround& ground);

/// One shot of one kind at two tanks that stand 30 m away, with the taps and drags that a player would make. It notes
/// the ways of all that flies, and what they have done:
///
///     ArsenalTrial trial(ground, "Cluster");
///     while (trial.Advance()) …
///     trial.Figures(); // Cluster  1.6 s, 4 m high, damage 30 and 12, 240 cells, 7 projectiles, over after 3.1 s
class ArsenalTrial : public Living
{
public:
    /// Of one projectile, a place for each frame.
    struct Way
    {
        std::shared_ptr<ProjectileFlight> Flight;
        std::vector<Vec3> Places;
        bool HasEnded = false;
    };

    ArsenalTrial(ProvingGround& ground, const std::string& kind);

    /// Steps one frame. False when nothing more will come of the shot.
    bool Advance();

    const std::vector<Way>& Ways() const { return ways; }

    /// Since the trigger; negative before.
    double Seconds() const;

    const std::optional<ShotOperation>& Shot() const { return shot; }

    std::string Figures() const;

private:
    void Follow();
    void UseFinger();

    Random random{7}; // each trial is alike
    const Subscription seed = Random::MakeCurrent(random);
    ProvingGround& ground;
    const std::string kind;
    const std::shared_ptr<ProjectileConfig> config;
    std::vector<Ref<VehicleScope>> targets;
    std::vector<Subscription> subscriptions;
    std::optional<ShotOperation> shot;
    std::vector<Way> ways;
    std::vector<int> damage{0, 0};
    int cells = 0;
    double start = 0, settled = 0, landed = 0;
    float peak = 0;
    bool hasTapped = false;
};

} // namespace KV
