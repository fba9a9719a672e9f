/*
 * Lets a computer opponent fire at the player's tank again and again, and counts the shots that
 * take health. MeasureBots hands the difficulties of the remote configuration to MeasureBot, which
 * holds one Marksman and calls Shoot and Replace on it. Shoot restores the lane, lets the opponent
 * play one turn and steps the application until the shot is over, so a call returns only when all
 * that game time has passed.
 */
#include "game/rehearsal/proving/BotTrials.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "game/battle/IOpponentControllers.h"
#include "game/battle/drive/TankController.h"
#include "game/battle/input/BotVehicleInputController.h"
#include "game/combat/ledger/CombatActionFactory.h"
#include "game/levels/RemoteConfig.h"
#include "game/levels/bots/BotMovementConfig.h"
#include "game/levels/bots/InstallBot.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr float Distance = 30;
constexpr int Practice = 3;   // shots before those that count as later ones
constexpr int LaterShots = 6; // of one marksman; most battles are over by then

// Thirty metres along the aim of the lane's start and turned by 180° about the vertical, so that
// the two tanks face each other. The direction is negated to match the rotation.
VehicleSpawnPose GetPlace(const ProvingGround& ground)
{
    const SpawnPoint& start = ground.StartOf("Range");
    const Vec3 forward = start.AimForward();
    return {start.Position() + forward * Distance, AngleAxis(180, Axis::Up) * start.Rotation(), -forward};
}

/// Fires at the player's tank at the beginning of the range.
class Marksman
{
public:
    Marksman(ProvingGround& ground, std::shared_ptr<BotDifficultyConfig> difficulty)
        : ground(ground), difficulty(std::move(difficulty))
    {
        ground.Enter("Range");
        // The parameter has been moved from, so the member is read. Enter comes first, since it
        // brings the tank to shoot at.
        tank = AddOpponent(ground, this->difficulty);
    }

    ~Marksman() { tank->Dispose(); }

    /// From now on it is somebody who has never fired.
    void Replace()
    {
        tank->Dispose();
        tank = AddOpponent(ground, difficulty);
    }

    /// True when the shot has hurt.
    bool Shoot()
    {
        Application& application = Application::Current();
        // Craters of earlier shots are filled and both tanks put back, so that shots are compared
        // over the same ground and distance.
        application.Finish(ground.Mend());
        const SpawnPoint& start = ground.StartOf("Range");
        ground.Get<TankController>().SetPositionAndRotation(start.Position(), start.Rotation());
        const VehicleSpawnPose place = GetPlace(ground); // it has driven
        tank->Resolve<TankController>().SetPositionAndRotation(place.Position, place.Rotation);
        application.Finish(Delay(0.5));

        auto& health = ground.Get<EntityHealth>();
        // Full health before the turn is what lets the comparison at the end tell that this shot
        // has hurt.
        health.Heal(health.MaxHealth().Value());
        auto& hand = tank->Resolve<BotVehicleInputController>();
        hand.IsActive().Set(true);
        hand.IsMovementActive().Set(true);
        // Only the turn up to the shot is timed; the flight, awaited further down, does not count.
        const double turn = Clock::Current().Now();
        Task<std::optional<ShotOperation>> shot =
            tank->Resolve<IOpponentTurnController>().ExecuteTurnAsync(ground.Tank(), {});
        application.Finish(shot);
        seconds += Clock::Current().Now() - turn;
        turns++;
        hand.IsActive().Set(false);
        hand.IsMovementActive().Set(false);
        application.Finish(Settle(shot.Result()->Completion));
        application.Finish(Delay(0.2));
        return health.CurrentHealth().Value() < health.MaxHealth().Value();
    }

    /// Until the shot, on average.
    double SecondsOfTurn() const { return seconds / turns; }

private:
    ProvingGround& ground;
    std::shared_ptr<BotDifficultyConfig> difficulty;
    Ref<VehicleScope> tank;
    double seconds = 0; // of all turns
    int turns = 0;
};

} // namespace

VehicleScope& AddOpponent(ProvingGround& ground, const std::shared_ptr<BotDifficultyConfig>& difficulty,
                          const std::string& projectile)
{
    OpponentEntitySetup setup{.DifficultyConfig = difficulty};
    setup.Projectiles = {{Assets::Current().Load<ProjectileConfig>("Configs/Projectiles/" + projectile), 10}};
    return ground.AddTank(GetPlace(ground), [&](Builder& builder) {
        // A copy goes to the builder, because setup is still read below.
        builder.Use(auto(setup));
        builder.Use(Assets::Current().Load<BotMovementConfig>("Configs/BotMovement"));
        builder.Add<BotVehicleInputController>().As<IVehicleInputController>();
        builder.Use(ArmamentSetup(
            {std::make_shared<const ArmamentEntry>(setup.Projectiles[0].Config, setup.Projectiles[0].ActionDamage)}));
        builder.Add<CombatActionFactory>().As<ICombatActionFactory>();
        InstallBot(builder, setup);
        VehicleScope::ConfigureArmedComposition(builder);
    });
}

// Each first shot comes from a new opponent. For the later ones, every sixth pass brings a new one
// that spends three uncounted shots, so the counted ones are its fourth to ninth. With 20 shots
// that makes 20 first ones, 20 later ones and 4 × 3 for practice, 52 in all.
BotAim MeasureBot(ProvingGround& ground, const std::shared_ptr<BotDifficultyConfig>& difficulty, int shots)
{
    Marksman marksman(ground, difficulty);
    int first = 0, later = 0;
    for (int i = 0; i < shots; i++)
    {
        first += marksman.Shoot();
        marksman.Replace();
    }
    for (int i = 0; i < shots; i++)
    {
        if (i % LaterShots == 0)
        {
            marksman.Replace();
            for (int practice = 0; practice < Practice; practice++)
                marksman.Shoot();
        }
        later += marksman.Shoot();
    }
    // Whole percents, cut down: 7 hits of 15 give 46. As the divisor, shots must be above 0. The
    // seconds are averaged over the practice turns too.
    return {100 * first / shots, 100 * later / shots, marksman.SecondsOfTurn()};
}

std::string MeasureBots(ProvingGround& ground, int shots)
{
    std::string lines;
    for (const auto& [name, difficulty] : Assets::Current().Load<RemoteConfig>("Configs/Remote")->BotDifficulties)
    {
        const BotAim aim = MeasureBot(ground, difficulty, shots);
        lines += fmt::format("{:<8}  first shots {} %, from the fourth on {} %, after {:.1f} s\n", name, aim.FirstShots,
                             aim.LaterShots, aim.Seconds);
    }
    return lines;
}

} // namespace KV
