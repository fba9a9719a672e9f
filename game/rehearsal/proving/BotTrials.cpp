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
constexpr int Practice = 3; // shots before those that count as later ones

/// Fires at the player's tank at the beginning of the range.
class Marksman
{
public:
    Marksman(ProvingGround& ground, std::shared_ptr<BotDifficultyConfig> difficulty)
        : ground(ground), difficulty(std::move(difficulty))
    {
        ground.Enter("Range");
        Come();
    }

    ~Marksman() { tank->Dispose(); }

    /// From now on it is somebody who has never fired.
    void Replace()
    {
        tank->Dispose();
        Come();
    }

    /// True when the shot has hurt.
    bool Shoot()
    {
        Application& application = Application::Current();
        const SpawnPoint& start = ground.StartOf("Range");
        application.Finish(ground.Mend());
        ground.Get<TankController>().SetPositionAndRotation(start.Position(), start.Rotation());
        application.Finish(Delay(0.5));

        auto& health = ground.Get<EntityHealth>();
        health.Heal(health.MaxHealth().Value());
        auto& hand = tank->Resolve<BotVehicleInputController>();
        hand.IsActive().Set(true);
        const double turn = Clock::Current().Now();
        Task<std::optional<ShotOperation>> shot =
            tank->Resolve<IOpponentTurnController>().ExecuteTurnAsync(ground.Tank(), {});
        application.Finish(shot);
        seconds += Clock::Current().Now() - turn;
        hand.IsActive().Set(false);
        application.Finish(Settle(shot.Result()->Completion));
        application.Finish(Delay(0.2));
        return health.CurrentHealth().Value() < health.MaxHealth().Value();
    }

    /// Of all its turns, until their shots.
    double Seconds() const { return seconds; }

private:
    void Come()
    {
        OpponentEntitySetup setup{.DifficultyConfig = difficulty};
        setup.Projectiles = {{Assets::Current().Load<ProjectileConfig>("Configs/Projectiles/Shell"), 10}};
        const SpawnPoint& start = ground.StartOf("Range");
        const Vec3 forward = start.AimForward();
        tank = ground.AddTank(
            {start.Position() + forward * Distance, AngleAxis(180, Axis::Up) * start.Rotation(), -forward},
            [&](Builder& builder) {
                builder.Use(auto(setup));
                builder.Use(Assets::Current().Load<BotMovementConfig>("Configs/BotMovement"));
                builder.Add<BotVehicleInputController>().As<IVehicleInputController>();
                builder.Use(ArmamentSetup({std::make_shared<const ArmamentEntry>(setup.Projectiles[0].Config,
                                                                                 setup.Projectiles[0].ActionDamage)}));
                builder.Add<CombatActionFactory>().As<ICombatActionFactory>();
                InstallBot(builder, setup);
                VehicleScope::ConfigureArmedComposition(builder);
            });
    }

    ProvingGround& ground;
    std::shared_ptr<BotDifficultyConfig> difficulty;
    Ref<VehicleScope> tank;
    double seconds = 0;
};

} // namespace

std::string MeasureBots(ProvingGround& ground, int shots)
{
    std::string lines;
    for (const auto& [name, difficulty] : Assets::Current().Load<RemoteConfig>("Configs/Remote")->BotDifficulties)
    {
        Marksman marksman(ground, difficulty);
        int first = 0, later = 0;
        for (int i = 0; i < shots; i++)
        {
            first += marksman.Shoot();
            marksman.Replace();
        }
        for (int i = 0; i < Practice; i++)
            marksman.Shoot();
        for (int i = 0; i < shots; i++)
            later += marksman.Shoot();
        lines += fmt::format("{:<8}  first shots {} %, from the fourth on {} %, after {:.1f} s\n", name,
                             100 * first / shots, 100 * later / shots, marksman.Seconds() / (2 * shots + Practice));
    }
    return lines;
}

} // namespace KV
