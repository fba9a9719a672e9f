/*
 * Plays small battles in turns to check that tasks, cancellation and nested scopes end together.
 * Battle picks a vehicle for each turn; its Crew drives and fires at the same time, the Gun waits
 * for the Umpire, and the damage returns to Battle through the Radio. Flows counts the beginning
 * and end of the tasks handed to it, and the two numbers must agree once a scope is gone. One test
 * plays undisturbed and compares totals, the other breaks battles at random moments.
 */
#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/inject/Builder.h"

#include <deque>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{

constexpr int VehicleCount = 4;
constexpr double TurnSeconds = 10, FlightSeconds = 2, DriveSeconds = 1;

/// Every flow that begins has to end, and only once.
struct Flows
{
    int Begun = 0, Ended = 0;

    // Counts the end in a cleanup step, so failed and cancelled flows count as well. The cleanup
    // holds this object, which must outlive the flow.
    Task<> Follow(Task<> flow)
    {
        Begun++;
        return Finally(std::move(flow), [this] { Ended++; });
    }
};

/// The world outside: says late, wrongly or never how much harm a shot did.
class Umpire
{
public:
    // Calls queue up, and the oldest is answered first.
    Task<int> Judge() { return calls.emplace_back().GetTask(); }

    bool IsAsked() const { return !calls.empty(); }

    // Needs an open call: ask IsAsked() before, as taking from an empty queue is undefined.
    void Answer(int damage) { TakeCall().TrySetResult(damage); }

    void Fail() { TakeCall().TrySetFailed(std::make_exception_ptr(Error("The umpire fell asleep."))); }

    void Leave() { calls.clear(); }

private:
    // Takes the call out of the queue before it is answered, because an answer resumes the waiting
    // gun at once, and what follows may reach the umpire again.
    CompletionSource<int> TakeCall()
    {
        CompletionSource<int> call = std::move(calls.front());
        calls.pop_front();
        return call;
    }

    std::deque<CompletionSource<int>> calls;
};

/// What the vehicles of a battle tell each other.
class Radio : public Living
{
public:
    Event<int> Hit; // damage
};

class Motor : public Living, public IFixedTickable
{
public:
    void FixedTick() override { Position += Speed * Clock::Current().Delta(); }

    Task<> Drive(double seconds, Token token)
    {
        Speed = 3;
        // The motor stops even if the turn is cancelled halfway. A full turn moves it 3 * 1 = 3.
        co_await Finally(Delay(seconds, token), [this] { Speed = 0; });
    }

    double Position = 0, Speed = 0;
};

class Gun : public Living
{
public:
    Gun(Umpire& umpire, Radio& radio) : umpire(umpire), radio(radio) {}

    Task<int> Fire(Token token)
    {
        co_await Delay(FlightSeconds, token);
        // The umpire knows no token, so the wait is abandoned instead; a late answer then raises
        // no Hit.
        const int damage = co_await Abandonable(umpire.Judge(), token);
        radio.Hit.Raise(damage);
        co_return damage;
    }

private:
    Umpire& umpire;
    Radio& radio;
};

class Crew : public Living, public IDisposable
{
public:
    Crew(Motor& motor, Gun& gun, Flows& flows) : motor(motor), gun(gun), flows(flows) {}

    // Ends a turn that is under way when the vehicle's scope is disposed.
    void Dispose() override { duty.Cancel(); }

    Task<> TakeTurn(Token turn)
    {
        // Either the end of the turn or the end of the vehicle stops both tasks.
        const CancellationSource both = CancellationSource::Linked({turn, duty.GetToken()});
        // Both tasks begin before the wait, so an answered turn lasts as long as the longer one,
        // about 2 seconds and not 3.
        const Task<> drive = flows.Follow(motor.Drive(DriveSeconds, both.GetToken()));
        const Task<> shot = flows.Follow(gun.Fire(both.GetToken()));
        co_await WhenAll(drive, shot);
    }

private:
    Motor& motor;
    Gun& gun;
    Flows& flows;
    CancellationSource duty;
};

/// Four vehicles, each in a scope of its own, take turns until the battle's scope ends.
class Battle : public Living, public IStartable, public IDisposable
{
public:
    Battle(Scope& scope, Radio& radio, Flows& flows) : flows(flows)
    {
        hits = radio.Hit.Subscribe([this](int damage) { Damage += damage; });
        for (int i = 0; i < VehicleCount; i++)
            Vehicles.emplace_back(scope.CreateChild([](Builder& builder) {
                // Crew may stand before the Gun and Motor that it takes. Umpire, Radio and Flows
                // come from the scope around.
                builder.Add<Crew>();
                builder.Add<Gun>();
                builder.Add<Motor>();
            }));
    }

    // The loop is a flow itself: after five whole turns, 1 + 5 * 3 = 16 have begun.
    void Start() override { Forget(flows.Follow(Run()), this); }

    void Dispose() override { end.Cancel(); }

    std::vector<Ref<Scope>> Vehicles;
    CancellationSource Turn;
    int Turns = 0, TimeOuts = 0, Damage = 0;

private:
    Task<> Run()
    {
        while (!end.IsCancelled())
        {
            // Gives up the frame even when the vehicle is gone; without it, a battle with no
            // vehicles left would spin forever.
            co_await NextFrame(end.GetToken());
            // Counts the turns of lost vehicles too. The Ref is empty once its scope is disposed.
            const Ref<Scope> vehicle = Vehicles[static_cast<std::size_t>(Turns++ % VehicleCount)];
            if (!vehicle) continue;
            Turn = CancellationSource::Linked({end.GetToken()});
            Turn.CancelAfter(TurnSeconds);
            // Counts each cancelled turn, whether its time ran out or something else stopped it.
            if (!co_await UnlessCancelled(flows.Follow(vehicle->Get<Crew>().TakeTurn(Turn.GetToken())))) TimeOuts++;
        }
    }

    Flows& flows;
    Subscription hits;
    CancellationSource end;
};

class SmallBattle : public testing::Test
{
protected:
    Scope& Begin()
    {
        return application.Services().CreateChild([this](Builder& builder) {
            builder.Name("Battle");
            builder.Use(std::ref(umpire));
            builder.Use(std::ref(flows));
            builder.Add<Radio>();
            builder.Add<Battle>();
        });
    }

    // Members are destroyed in reverse, so the application and its scopes go first, while the
    // umpire and the counts still exist.
    Flows flows;
    Umpire umpire;
    Application application;
};

TEST_F(SmallBattle, PlaysTenMinutes)
{
    Scope& scope = Begin();
    Battle& battle = scope.Get<Battle>();
    for (int frame = 0; frame < 600 * 60; frame++)
    {
        application.Step(1.0 / 60);
        // The call left over from a turn that timed out is answered when the next turn begins, to
        // no effect.
        if (umpire.IsAsked() && battle.Turns % 5 != 0) umpire.Answer(10); // each fifth shot is never judged
    }
    // Four turns of two seconds and one of ten: 18 s, and a frame between two of them.
    EXPECT_NEAR(battle.Turns, 5 * 600 / 18, 3);
    EXPECT_NEAR(battle.TimeOuts, 600 / 18, 1);
    // The last turn is still under way: 167 turns with 33 time-outs would give 10 * 133 = 1330.
    EXPECT_EQ(battle.Damage, 10 * (battle.Turns - battle.TimeOuts - 1));
    EXPECT_NEAR(battle.Vehicles[0]->Get<Motor>().Position, 3 * DriveSeconds * battle.Turns / VehicleCount, 4);
    scope.Dispose();
    // No Step comes in between, so disposing has to end the loop and the turn by itself.
    EXPECT_EQ(flows.Begun, flows.Ended);
}

/// Something goes wrong in the middle of a battle.
void Disturb(Scope& scope, Umpire& umpire, std::vector<Subscription>& saboteurs, Random& random)
{
    Battle& battle = scope.Get<Battle>();
    const Ref<Scope>& vehicle = battle.Vehicles[static_cast<std::size_t>(random.Range(0, VehicleCount))];
    // Range leaves out its upper bound, as the index above requires. The default thus covers 6 and
    // 7, two cases in eight.
    switch (random.Range(0, 8))
    {
    case 0:
        battle.Turn.Cancel();
        break;
    case 1:
        if (vehicle) vehicle->Dispose();
        break;
    case 2:
        saboteurs.push_back(scope.Get<Radio>().Hit.Subscribe([](int) { throw Error("The radio is broken."); }));
        break;
    case 3:
        // Ends the battle from within the event that its own gun is raising.
        saboteurs.push_back(scope.Get<Radio>().Hit.Subscribe([&scope](int) { scope.Dispose(); }));
        break;
    case 4:
        if (umpire.IsAsked()) umpire.Fail();
        break;
    case 5:
        umpire.Leave();
        break;
    default:
        if (umpire.IsAsked()) umpire.Answer(1);
        break;
    }
}

TEST_F(SmallBattle, EndsEveryFlowOnceWhateverHappens)
{
    LogCapture log; // failed battles are logged
    // A fixed seed makes a failed round repeatable.
    Random random(7);
    for (int round = 0; round < 1000; round++)
    {
        std::vector<Subscription> saboteurs;
        const Ref<Scope> scope = Begin();
        // At most 11 disturbances with up to 39 steps before each: 42.9 seconds, enough for
        // several turns. A saboteur may end the scope during a step, hence the repeated checks.
        for (int event = random.Range(1, 12); event > 0 && scope; event--)
        {
            for (int frame = random.Range(1, 40); frame > 0; frame--)
                application.Step(0.1);
            if (scope) Disturb(*scope, umpire, saboteurs, random);
        }
        if (scope && random.Range(0, 2) == 0) scope->Dispose();
        if (random.Range(0, 2) == 0) umpire.Leave();
        application.Step(0.1);
        // If the battle is already gone, its flows must have ended without the Dispose below.
        if (!scope) ASSERT_EQ(flows.Begun, flows.Ended) << round;
        if (scope) scope->Dispose();
        // Answers after the end must not finish a flow a second time.
        while (umpire.IsAsked())
            umpire.Answer(1); // too late
        ASSERT_EQ(flows.Begun, flows.Ended) << round;
    }
    for (const LogEntry& entry : log.Entries())
        EXPECT_TRUE(entry.Text == "The radio is broken." || entry.Text == "The umpire fell asleep.") << entry.Text;
}

} // namespace
