/*
 * Resumes waiting tasks from the application's frame. Polled items sit in one list for each phase;
 * Run asks them and keeps those that want to be asked again. Posted functions and the states of
 * abandoned sources are collected until RunPosted handles them. At the end CancelAll stops the
 * waits, and the destructor destroys the coroutine frames that are still left.
 */
#include "engine/async/FrameLoop.h"

#include "engine/async/CompletionSource.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <limits>
#include <mutex>

namespace Engine
{

namespace
{

constinit FrameLoop* current = nullptr;
constinit std::mutex postMutex; // guards `current` against other threads, and all that they post

// Keeps one failing call from stopping those after it; a cancellation passes in silence.
template <class Call>
void LogErrorsOf(Call call)
{
    try
    {
        call();
    }
    catch (const Cancelled&)
    {}
    catch (...)
    {
        Log::Exception(std::current_exception());
    }
}

} // namespace

Moment::Moment(double secondsFromNow, Time time)
    : ticks(Clock::Current().Ticks(time)), frame(Clock::Current().Frame()), time(time)
{
    const std::int64_t span = std::max<std::int64_t>(0, Clock::ToTicks(secondsFromNow));
    // On overflow the sum has wrapped around, so the latest possible moment replaces it.
    if (__builtin_add_overflow(ticks, span, &ticks)) ticks = std::numeric_limits<std::int64_t>::max();
}

bool Moment::HasCome() const
{
    const Clock& clock = Clock::Current();
    // The frame check makes even a span of 0, whose ticks are reached already, wait for another
    // frame.
    return clock.Frame() != frame && clock.Ticks(time) >= ticks;
}

FrameLoop& FrameLoop::Current()
{
    if (!current) throw InvalidOperationError("There is no frame to wait for, because no application is running.");
    return *current;
}

FrameLoop::FrameLoop()
{
    const std::scoped_lock lock(postMutex);
    if (current) throw InvalidOperationError("Only one frame loop can run at a time.");
    current = this;
}

FrameLoop::~FrameLoop()
{
    CancelAll();
    if (const auto names = Pending(); !names.empty())
    {
        std::string text = "Tasks that never ended:";
        for (const std::string& name : names)
            text += "\n    " + name;
        Log::Error(text);
    }
    // Starts from the head each time, since destroying one frame may destroy others.
    while (!RunningTask::All.IsAlone())
        static_cast<RunningTask&>(*RunningTask::All.Next()).Frame.destroy();

    // Declared before the lock and so destroyed after its release: a captured object whose
    // destructor calls Post would otherwise lock the mutex twice.
    std::vector<std::move_only_function<void()>> neverRun;
    const std::scoped_lock lock(postMutex);
    current = nullptr;
    neverRun.swap(posted);
}

void FrameLoop::Post(std::move_only_function<void()> function)
{
    const std::scoped_lock lock(postMutex);
    if (current) current->posted.push_back(std::move(function));
}

void CancelAbandoned(boost::intrusive_ptr<TaskState> state) noexcept
{
    if (current) current->CancelNextFrame(std::move(state));
}

void FrameLoop::RunPosted()
{
    std::vector<std::move_only_function<void()>> functions;
    {
        const std::scoped_lock lock(postMutex);
        functions.swap(posted);
    }
    // Moves each function out, so that its captures go right after its call. The mutex is free by
    // now, and what a function posts waits for the next RunPosted.
    for (auto& function : functions)
        LogErrorsOf([&] { std::exchange(function, nullptr)(); });

    // Resumed waiters may abandon further sources; those collect in the emptied member for the
    // next time.
    for (const auto& state : std::exchange(abandoned, {}))
    {
        state->NoteCancelled();
        state->Publish().resume();
    }
}

void FrameLoop::Run(Phase phase)
{
    Link& items = phases[static_cast<std::size_t>(phase)];
    if (items.IsAlone()) return;
    if (isRunning) throw InvalidOperationError("A frame can't run inside a wait of another one.");
    isRunning = true;

    Link next, end; // the items between them have not been asked yet
    // With A, B and C the list becomes next A B C end. If A wants to be asked again, it becomes A
    // next B C end, which keeps the order. Items added meanwhile go behind end.
    next.JoinBefore(*items.Next());
    end.JoinBefore(items);
    while (next.Next() != &end)
    {
        Polled& item = static_cast<Polled&>(*next.Next());
        // Leaves before Poll, which may destroy it. An item that throws isn't put back.
        item.Leave();
        LogErrorsOf([&] {
            if (item.Poll()) item.JoinBefore(next);
        });
    }
    isRunning = false;
}

void FrameLoop::CancelAll()
{
    if (isRunning) throw InvalidOperationError("The program can't end inside a wait for its frame.");
    // A task that answers each cancellation with another wait ends up among those that never ended.
    for (int round = 0; round < 1000 && !IsIdle(); round++)
    {
        RunPosted();
        for (Link& items : phases)
        {
            // Waits that begin in answer to Stop go behind this marker and are left for the next
            // round.
            Link end;
            end.JoinBefore(items);
            while (items.Next() != &end)
            {
                Polled& item = static_cast<Polled&>(*items.Next());
                item.Leave();
                item.Stop();
            }
        }
    }
}

bool FrameLoop::IsIdle() const
{
    const std::scoped_lock lock(postMutex);
    return posted.empty() && abandoned.empty() && std::ranges::all_of(phases, &Link::IsAlone);
}

std::vector<std::string> FrameLoop::Pending()
{
    std::vector<std::string> names;
    for (const Link* link = RunningTask::All.Next(); link != &RunningTask::All; link = link->Next())
    {
        const std::source_location& place = static_cast<const RunningTask*>(link)->Place;
        names.push_back(std::string(place.function_name()) + " in " + place.file_name() + ":" +
                        std::to_string(place.line()));
    }
    return names;
}

} // namespace Engine
