/*
 * Makes up a whole BattleScript from one Random: rules, healths, turns, events, revives and the
 * pace of the frames. DrawBattle gives each battle a Draw of its own, whose Battle() fixes the
 * number of participants first, since turns and events pick their victims from it. Last come the
 * blows that make sure of an end. As every choice takes from the same Random, a draw that is added
 * or moved changes all that follow it.
 */
#include "game/rehearsal/RandomBattle.h"

#include "engine/data/Assets.h"
#include "game/combat/projectiles/ProjectileConfig.h"

#include <initializer_list>

namespace KV
{

namespace
{

class Draw
{
public:
    explicit Draw(Random& random) : random(random) {}

    BattleScript Battle()
    {
        BattleScript script{.Rules = Rules(), .Health = {Health()}};
        // One to four opponents, since Range leaves out its upper end; with the player that makes
        // two to five participants. About one opponent in ten begins with no health at all.
        for (int i = random.Range(1, 5); i > 0; i--)
            script.Health.push_back(Chance(0.1f) ? 0 : Health());
        // Has to be set before the first Turn() or Event(): until then Participant() would have
        // nobody to choose from.
        participants = static_cast<int>(script.Health.size());
        // Starts at 1, so the player, who is participant 0, is never idle.
        for (int i = 1; i < participants; i++)
            if (Chance(0.15f)) script.Idle.push_back(i);

        for (int i = random.Range(1, 8); i > 0; i--)
            script.Turns.push_back(Turn());
        for (int i = Chance(0.7f) ? random.Range(1, 7) : 0; i > 0; i--)
            script.Events.push_back(Event());
        for (int i = random.Range(0, 4); i > 0; i--)
            script.Revives.push_back({.IsAccepted = Chance(0.7f), .Fails = Chance(0.1f)});
        // Comes after the revives are drawn, because it counts them.
        AddEnd(script);

        script.MovementDuringShots = Chance(0.5f);
        script.Start = One({0.f, 0.5f, 2.f});
        // A value that is listed twice is twice as likely: half of all battles get 0 here.
        // MaxRounds does the same with its zeros.
        script.Camera = One({0.f, 0.f, 0.3f, 2.f});
        script.Frame = One({1.f / 60, 0.05f, 0.1f, 0.3f, 0.7f});
        script.Barrels = Chance(0.3f) ? random.Range(1, 9) : 0;
        return script;
    }

private:
    bool Chance(float share) { return random.Value() < share; }

    template <class T>
    T One(std::initializer_list<T> choices)
    {
        // The list must not be empty. The index stays below its size, as Range never gives the
        // upper end.
        return choices.begin()[random.Range(0, static_cast<int>(choices.size()))];
    }

    int Health() { return random.Range(1, 120); }

    int Participant() { return random.Range(0, participants); }

    BattleRules Rules()
    {
        return {.PlayerStarts = Chance(0.5f),
                .ReviveEnabled = Chance(0.6f),
                .TurnDurationSeconds = One({0.f, 2.f, 10.f}),
                .TurnWarningSeconds = 1,
                .MaxRounds = One({0, 0, 2, 5}),
                .SkippedTurnDurationSeconds = One({0.f, 1.f}),
                .MaxSkippedTurns = One({0, 2, 3})};
    }

    ScriptedTurn Turn()
    {
        // Three shots in four land, and the other ends share the rest, about 8 in 100 each. The
        // answers work alike: 80 in 100 are normal, and about 7 go to each of the others.
        ScriptedTurn turn{
            .OpenDamage = Chance(0.25f) ? One({0.1f, 2.f, 6.f}) : 0,
            .End = Chance(0.75f) ? ShotEnd::Lands : One({ShotEnd::Drowns, ShotEnd::IsCancelled, ShotEnd::Fails}),
            .Answer = Chance(0.8f) ? OpponentAnswer::Normal
                                   : One({OpponentAnswer::Late, OpponentAnswer::IsCancelled, OpponentAnswer::Fails})};
        // About one turn in seven keeps the default of After.
        if (Chance(0.85f)) turn.After = One({0.f, 0.5f, 1.5f, 2.f});
        for (int i = Chance(0.5f) ? random.Range(1, 4) : 0; i > 0; i--)
            turn.Strokes.push_back(Stroke());
        if (Chance(0.5f)) turn.Weapon = AnyWeapon();
        // Up to three hits, drawn whatever the end of the shot. The victim may be anybody, the
        // player too, and the same one more than once.
        for (int i = random.Range(0, 4); i > 0; i--)
            turn.Hits.push_back({Participant(), random.Range(0.f, 90.f)});
        return turn;
    }

    std::string AnyWeapon()
    {
        const auto& all = Assets::Current().Load<ProjectilesConfig>("Configs/Projectiles")->Configs;
        return all[static_cast<std::size_t>(random.Range(0, static_cast<int>(all.size())))]->Id();
    }

    /// From anywhere, a drive button too, to anywhere.
    KV::Stroke Stroke()
    {
        const auto place = [this] { return Vec2(random.Value(), random.Value()); };
        return {.From = Chance(0.15f) ? Vec2(0.13f, 0.22f) : place(),
                .To = place(),
                .Duration = One({0.f, 0.1f, 0.4f, 1.f}),
                .Lift = One({0.f, 0.1f, 0.45f, 0.6f, 1.f, 3.f})};
    }

    ScriptedEvent Event()
    {
        ScriptedEvent event;
        // The product of two draws crowds the events towards the start: 16 seconds times 0.25
        // gives 4. The average is 5 seconds rather than 10, and none comes as late as the blows of
        // AddEnd.
        if (Chance(0.4f))
            event.At = random.Range(0.f, 20.f) * random.Value();
        else
            event.On = static_cast<BattleMoment>(random.Range(0, static_cast<int>(BattleMoment::Finished) + 1));
        event.Time = random.Range(1, 4);
        if (Chance(0.2f)) event.OpenDamage = One({0.05f, 3.f});
        // Fourteen equal chances: destroying and strokes have two each, and 12 and 13 fall to the
        // default.
        switch (random.Range(0, 14))
        {
        case 0:
            // Favours the player: with two participants he is the one in 75 of 100 cases, half of
            // them outright and half of the remainder by lot.
            event.Drown = Chance(0.5f) ? 0 : Participant();
            break;
        case 1:
        case 2:
            event.Destroy = Participant();
            break;
        case 3:
            event.Abandon = true;
            break;
        case 4:
            event.Leave = true;
            break;
        case 5:
            event.Dispose = true;
            break;
        case 6:
            event.ChangeVehicle = true;
            break;
        case 7:
        case 8:
            event.Stroke = Stroke();
            break;
        case 9:
            event.LockAim = One({0.05f, 0.5f, 3.f});
            break;
        case 10:
            event.RefuseShots = One({0.5f, 5.f});
            break;
        case 11:
            event.LookAway = One({0.05f, 0.5f, 3.f});
            break;
        default:
            // Only an event tied to a moment throws. One with a time is left with nothing but its
            // OpenDamage, if it drew that.
            event.Throw = event.On.has_value();
        }
        return event;
    }

    /// A battle in which nobody hurts anybody would last for ever.
    static void AddEnd(BattleScript& script)
    {
        // One blow more than there are revives, so that even a player who is revived each time
        // falls in the end: two revives give blows at 60, 80 and 100 seconds.
        for (std::size_t i = 0; i <= script.Revives.size(); i++)
            script.Events.push_back({.At = 60.f + 20 * static_cast<float>(i), .Destroy = 0});
        // Well beyond the last blow, which with three revives, the most there can be, comes at
        // 120.
        script.Patience = 300;
    }

    Random& random;
    int participants = 0;
};

} // namespace

BattleScript DrawBattle(Random& random)
{
    return Draw(random).Battle();
}

} // namespace KV
