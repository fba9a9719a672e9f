/*
 * Runs an opponent's bot in a child scope of the player's services and carries its wishes over to
 * the player's controls. When those controls open, the subscriptions start a turn, or a dodge if
 * only movement is open. UseControlsAsync then reads hand and flightHand once a frame and passes
 * on aim, fire, taps and throttle, the last as key events. Turn and dodge share one action, so
 * whichever starts ends the other.
 */
#include "game/rehearsal/PlayerBot.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/host/Application.h"
#include "game/battle/IOpponentControllers.h"
#include "game/battle/VehicleFireSystem.h"
#include "game/battle/input/BotVehicleInputController.h"
#include "game/battle/input/PlayerProjectileInputController.h"
#include "game/battle/input/PlayerVehicleInputController.h"
#include "game/combat/shots/Armament.h"
#include "game/levels/bots/InstallBot.h"

namespace KV
{

namespace
{

constexpr float WhimChance = 0.02f; // of another throttle, each frame
constexpr double OutingTime = 5;    // seconds that a curious one drives before he plays

} // namespace

PlayerBot::PlayerBot(const GameplayRoster& roster, std::shared_ptr<BotDifficultyConfig> difficulty, DriveHabit habit)
    : roster(roster), controls(roster.Player()->Resolve<PlayerVehicleInputController>()),
      flightControls(roster.Player()->Resolve<PlayerProjectileInputController>()),
      trigger(roster.Player()->Resolve<VehicleFireSystem>()), habit(habit)
{
    OpponentEntitySetup setup{.DifficultyConfig = std::move(difficulty)};
    // The bot gets the projectiles that the player's vehicle carries, with their damage, so it
    // chooses among what can really be fired.
    for (const ArmamentEntryPointer& entry : roster.Player()->Resolve<Armament>().Projectiles())
        setup.Projectiles.push_back({entry->Config, entry->ActionDamage});
    brain = roster.Player()->Services().CreateChild([&](Builder& builder) {
        builder.Name("PlayerBot");
        builder.Use(auto(setup));
        builder.Add<BotVehicleInputController>();
        InstallBot(builder, setup);
    });
    hand = &brain->Get<BotVehicleInputController>();
    flightHand = &brain->Get<BotProjectileInputController>();
    Forget(UseControlsAsync(lifetime.GetToken()), this);
    activity = controls.IsActive().Subscribe([this](bool isActive) {
        hand->IsActive().Set(isActive);
        // Controls also close when a shot is under way. The action is then kept, or the turn would
        // be cancelled in the middle of the flight; without a shot it ends here.
        const bool hasFired = !isActive && trigger.CurrentShot(); // and still watches the flight
        if (!hasFired) action.reset();
        if (isActive) Forget(TakeTurnAsync(BeginAction()), this);
    });
    mobility = controls.IsMovementActive().Subscribe([this](bool mayDrive) {
        hand->IsMovementActive().Set(mayDrive);
        // Movement without fire means that somebody else is shooting. Should movement open first
        // in the player's own turn, the dodge begun here is replaced as soon as the turn begins.
        const bool isUnderFire = mayDrive && !controls.IsActive().Value();
        if (isUnderFire) Forget(brain->Get<IOpponentEvasionController>().ExecuteEvasionAsync(BeginAction()), this);
    });
    flight = flightControls.IsActive().Subscribe([this](bool isActive) { flightHand->IsActive().Set(isActive); });
}

PlayerBot::~PlayerBot()
{
    // Subscriptions go first, so that no callback starts another action during the rest. The loop
    // is cancelled before Press(0), which lets go of a key that would otherwise stay down, and
    // brain goes last, as hand and flightHand point into it.
    flight.Reset();
    activity.Reset();
    mobility.Reset();
    action.reset();
    lifetime.Cancel();
    Press(0);
    if (brain) brain->Dispose();
}

/// Ends the one before.
Token PlayerBot::BeginAction()
{
    action = std::make_unique<CancellationScope>();
    return action->GetToken();
}

Task<> PlayerBot::TakeTurnAsync(Token token)
{
    // The outing is set once and never cleared, so only the first turn waits these five seconds.
    if (habit == DriveHabit::Curious && !outing)
    {
        outing.emplace(OutingTime, Time::Scaled);
        co_await Delay(OutingTime, token);
    }
    // The first living opponent in the order of the roster, chosen after the outing. If none is
    // left, the turn ends without a shot.
    const auto target = std::ranges::find_if(roster.Opponents(), &IsAlive);
    if (target == roster.Opponents().end()) co_return;
    co_await brain->Get<IOpponentTurnController>().ExecuteTurnAsync(*target, token);
}

/// Does with the player's controls what the bot does with its own.
Task<> PlayerBot::UseControlsAsync(Token token)
{
    while (co_await UnlessCancelled(NextFrame(token)))
    {
        if (!brain) co_return;
        if (const auto aim = hand->DesiredTrajectory()) controls.SetTrajectory(*aim);
        if (hand->ConsumeFireRequest()) controls.RequestFire();
        const std::uint64_t wanted = flightHand->State().PrimaryActionSequence;
        // Only a change of the count matters, not its size: from 3 to 5 within a frame is one tap.
        if (wanted != std::exchange(taps, wanted)) flightControls.RequestPrimaryAction();
        Press(ChooseThrottle());
    }
}

float PlayerBot::ChooseThrottle()
{
    switch (habit)
    {
    case DriveHabit::Sensible:
        break;
    case DriveHabit::Forward:
        return 1;
    case DriveHabit::Back:
        return -1;
    case DriveHabit::Chance:
        // A new choice comes about once in 50 frames. Range leaves out its upper end, so it's -1,
        // 0 or 1, and may be the one already pressed.
        return Random::Current().Value() < WhimChance ? static_cast<float>(Random::Current().Range(-1, 2)) : pressed;
    case DriveHabit::Curious:
        // Before the first turn, and once the five seconds are over, this falls through to what
        // the bot wants.
        if (outing && !outing->HasCome()) return 1;
    }
    return hand->Move().y;
}

void PlayerBot::Press(float throttle)
{
    // Sends keys only when the throttle changes, and always both: from 1 to -1, W goes up before S
    // goes down. Keys know no halves, so 0.3 presses W as fully as 1.
    if (throttle == std::exchange(pressed, throttle)) return;
    Application::Current().Send(KeyEvent{.Key = "W", .IsDown = throttle > 0});
    Application::Current().Send(KeyEvent{.Key = "S", .IsDown = throttle < 0});
}

} // namespace KV
