/*
 * Loads what rehearsals share and performs one script from start to result. Perform seats its
 * observers, steps the rehearsal until it ends, and gathers the referee's faults and the logged
 * errors into the Performance.
 */
#include "game/rehearsal/RehearsalStage.h"

#include "engine/core/Log.h"
#include "engine/host/Folders.h"
#include "engine/jobs/RunOnWorker.h"
#include "game/combat/hazards/BattleEffectsSystem.h"
#include "game/lighting/InstallLighting.h"
#include "game/rehearsal/Actors.h"
#include "game/rehearsal/BattleReferee.h"
#include "game/rehearsal/BattleStory.h"
#include "game/rehearsal/proving/Instruments.h"

#include <fmt/format.h>

namespace KV
{

RehearsalStage::RehearsalStage()
{
    // Added before the types are handed to the assets. In the class, types stands before assets
    // and so is destroyed after it.
    types.Add<InstrumentsViewModel>();
    assets = std::make_unique<Assets>(types, FindAssetFolders());
    assets->RunElsewhere = &RunOnWorker;
    AddGameDecoders(*assets);
    UseGamePipeline();
}

Performance Perform(const BattleScript& script, const Audience& audience)
{
    // The log is captured first and the observers are made before Begin, so that they miss nothing
    // of what the beginning raises.
    const LogCapture log;
    const auto rehearsal = std::make_shared<Rehearsal>(script);
    BattleStory story(*rehearsal);
    BattleReferee referee(*rehearsal);
    story.OnLine = audience.HearLine;
    if (audience.TakeSeats) audience.TakeSeats(*rehearsal);

    Performance performance{.Outcome = "left"};
    rehearsal->Begin();
    // The World exists only after Begin. If no session completes, the outcome stays "left".
    const Subscription session = rehearsal->Level().Get<World>().SessionCompleted.Subscribe(
        [&performance](MatchOutcome outcome, MatchEndReason reason) {
            performance.Outcome = fmt::format("{} by {}", EnumName(outcome), EnumName(reason));
        });
    while (rehearsal->Advance())
        referee.LookAround();
    // Read before End, which disposes the level that holds this system.
    performance.Turns = rehearsal->Level().Get<BattleEffectsSystem>().CurrentTurnId();
    performance.Seconds = rehearsal->Now();
    rehearsal->End();
    referee.Conclude();

    performance.Faults = referee.Faults();
    // Errors that the script itself ordered carry "Scripted: " in their text and are no faults.
    for (const LogEntry& entry : log.Entries())
        if (entry.Level >= LogLevel::Error && !entry.Text.contains("Scripted: "))
            performance.Faults.push_back("logged: " + entry.Text);
    // Told before the story's text is taken below, so that the text contains them.
    for (const std::string& fault : performance.Faults)
        story.Tell("FAULT", fault);
    story.Tell("end", fmt::format("{}, {} turns, {}", performance.Outcome, performance.Turns,
                                  performance.Faults.empty() ? "nothing left behind" : "with faults"));
    performance.Story = story.Text();
    return performance;
}

} // namespace KV
