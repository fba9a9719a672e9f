/*
 * Teaches lessons one by one, in the order of the config. TeachAsync admits one round at a time,
 * and TeachAllAsync repeats it: FindNext picks a lesson, TeachOneAsync runs a copy of its flow,
 * and the end decides what follows. A completed lesson is tracked and saved, a failed one rests
 * for as long as the classroom exists, and a declined one waits until another is completed.
 */
#include "game/tutorials/TutorialController.h"

#include "engine/async/Combine.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Template.h"

#include <algorithm>
#include <fmt/format.h>

namespace KV
{

std::string TutorialsConfig::GetFault() const
{
    // The count includes the lesson itself, so 1 is normal and 2 means a duplicate.
    for (const TutorialData& tutorial : Tutorials)
        if (tutorial.Id.empty() || std::ranges::count(Tutorials, tutorial.Id, &TutorialData::Id) > 1)
            return fmt::format("Each tutorial needs an id of its own, and one has \"{}\"", tutorial.Id);
    return {};
}

Task<> TutorialController::TeachAsync(std::shared_ptr<Classroom> room, Token token)
{
    // A call that comes too late or too early gets a finished task, not an error.
    if (isTeaching || token.IsCancelled()) return {};
    isTeaching = true;
    // The flag falls however the round ends, or no later round could begin.
    return Finally(TeachAllAsync(std::move(room), std::move(token)), [this] { isTeaching = false; });
}

Task<> TutorialController::TeachAllAsync(std::shared_ptr<Classroom> room, Token token)
{
    Ids declined; // until another lesson has changed something
    while (const TutorialData* next = FindNext(*room, declined))
    {
        // A copy, since it is still needed after the wait.
        const std::string id = next->Id;
        Log::Info("Activate tutorial " + id, this);
        activeId = id;
        activeContext = room->Context;
        // Settle turns an exception into an outcome, so the active id and context are cleared in
        // any case and one broken lesson doesn't end the round.
        const Outcome<LessonEnd> outcome = co_await Settle(TeachOneAsync(next->Flow, room, token));
        activeId.clear();
        activeContext.reset();
        // Comes before the outcome is judged, so a cancelled lesson isn't put to rest as a failed
        // one.
        token.ThrowIfCancelled();
        if (outcome.IsFailed()) Log::Exception(outcome.Failure(), this);
        const LessonEnd end = outcome.HasValue() ? outcome.Value() : LessonEnd::Failed;
        Log::Info(fmt::format("Finish tutorial {}, success:{}", id, end == LessonEnd::Completed ? "True" : "False"),
                  this);
        if (end == LessonEnd::Failed) room->Resting.Add(id);
        if (end == LessonEnd::Declined) declined.Add(id);
        if (end != LessonEnd::Completed) continue;
        // What was completed may have opened the way for the others. If A declines and B
        // completes, A is asked again; if B declines too, the round ends.
        declined.Clear();
        Complete(id);
    }
}

const TutorialData* TutorialController::FindNext(const Classroom& room, const Ids& declined) const
{
    // Ends the whole round, not just one lesson.
    if (room.MayBegin && !room.MayBegin()) return nullptr;
    const auto next = std::ranges::find_if(config->Tutorials, [&](const TutorialData& tutorial) {
        return tutorial.Context == room.Context && !completed.Contains(tutorial.Id) &&
               !declined.Contains(tutorial.Id) && !room.Resting.Contains(tutorial.Id) &&
               restrictions->IsPassed(tutorial.Restrictions);
    });
    return next == config->Tutorials.end() ? nullptr : &*next;
}

Task<LessonEnd> TutorialController::TeachOneAsync(ResourceReference<TutorialFlow> model,
                                                  std::shared_ptr<Classroom> room, Token token)
{
    const Ref<TutorialFlow> flow = Instantiate(model.Load(), {.Services = &room->Services});
    // Destroys the copy however the lesson ends. The check covers one that is already gone.
    co_return co_await Finally(flow->TeachAsync(std::move(token)), [flow] {
        if (flow) Destroy(flow->Object());
    });
}

void TutorialController::Complete(const std::string& id)
{
    analytics.TrackTutorialCompleted(id);
    // Saves only when the id is new to the set.
    if (completed.Add(id)) persistence->Save();
}

void TutorialController::TrackTutorialStep(std::string_view step)
{
    // Steps reported outside a lesson are dropped.
    if (!activeId.empty()) analytics.TrackTutorialStep(activeId, step);
}

} // namespace KV
