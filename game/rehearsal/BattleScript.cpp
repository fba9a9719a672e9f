/*
 * Turns the text of a scripted battle into a BattleScript and back. The Mark methods set the form
 * and limits of single values, while ScriptCheck holds the rules that need several values at once,
 * such as an index against the number of participants. Reading goes from text to tree to script
 * and ends with the check, which needs a filled script.
 */
#include "game/rehearsal/BattleScript.h"

#include "engine/data/JsonReader.h"

namespace KV
{

void ScriptedHit::Mark(Marks<ScriptedHit>& marks)
{
    marks.Row();
    marks[&ScriptedHit::Target].AtLeast(0);
    marks[&ScriptedHit::Damage].AtLeast(0);
}

void ScriptedTurn::Mark(Marks<ScriptedTurn>& marks)
{
    marks[&ScriptedTurn::OpenDamage].AtLeast(0);
}

void ScriptedEvent::Mark(Marks<ScriptedEvent>& marks)
{
    marks[&ScriptedEvent::Time].AtLeast(1);
}

void ScriptedRevive::Mark(Marks<ScriptedRevive>& marks)
{
    marks[&ScriptedRevive::IsAccepted].Main();
}

void BattleScript::Mark(Marks<BattleScript>& marks)
{
    marks[&BattleScript::Barrels].Range(0, 20);
    // A frame of zero length would never bring the battle's time forward, so the range starts
    // above it.
    marks[&BattleScript::Frame].Range(0.001, 10);
}

namespace
{

/// Fails at the value that names a participant who doesn't exist.
class ScriptCheck
{
public:
    ScriptCheck(JsonReader& reader, const BattleScript& script) : reader(reader), script(script) {}

    void Run()
    {
        if (script.Health.size() < 2) At("Health", [&] { reader.Fail("A battle needs the player and an opponent"); });
        Each("Idle", script.Idle, [&](int index) { Participant(index); });
        Each("Turns", script.Turns, [&](const ScriptedTurn& turn) {
            Each("Hits", turn.Hits, [&](const ScriptedHit& hit) { Participant(hit.Target); });
        });
        Each("Events", script.Events, [&](const ScriptedEvent& event) {
            if (event.Drown) At("Drown", [&] { Participant(*event.Drown); });
            if (event.Destroy) At("Destroy", [&] { Participant(*event.Destroy); });
            // Equal means that both are given or neither is: At 12 alone passes, At 12 together
            // with On Damage fails.
            if (event.At.has_value() == event.On.has_value()) reader.Fail("An event needs either a time or a moment");
        });
    }

private:
    template <class Function>
    void At(std::string_view key, Function check)
    {
        reader.Enter(key, check);
    }

    template <class List, class Function>
    void Each(std::string_view key, const List& list, Function check)
    {
        // Enters the key, then the index, so nested checks add up to a path: a bad target in the
        // second hit of the first turn fails at Turns, 0, Hits, 1.
        At(key, [&] {
            for (std::size_t i = 0; i < list.size(); i++)
                reader.Enter(i, [&] { check(list[i]); });
        });
    }

    void Participant(int index)
    {
        // With two entries in Health, 0 and 1 pass while -1 and 2 fail.
        if (index < 0 || index >= static_cast<int>(script.Health.size())) reader.Fail("There is no such participant");
    }

    JsonReader& reader;
    const BattleScript& script;
};

} // namespace

BattleScript ReadBattleScript(std::string_view text)
{
    BattleScript script;
    const JsonValue tree = ParseTree(text, {.HasComments = true});
    JsonReader reader(Json::Authored, text);
    reader.Read(tree, TypeOf<BattleScript>(), &script);
    ScriptCheck(reader, script).Run();
    return script;
}

std::string WriteBattleScript(const BattleScript& script)
{
    return WriteJson(script, Json::Authored);
}

} // namespace KV
