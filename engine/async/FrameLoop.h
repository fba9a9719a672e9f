#pragma once

#include "engine/async/Link.h"
#include "engine/async/Phase.h"
#include "engine/async/TaskState.h"
#include "engine/core/Clock.h"

#include <array>
#include <functional>
#include <string>
#include <vector>

namespace Engine
{

/// Asked each time a phase comes, for as long as it lives and says so. Its owner brings the memory.
class Polled : public Link
{
public:
    /// False: don't ask again. It may have destroyed itself by then.
    virtual bool Poll() = 0;

    /// The program ends, and nobody will ask any more.
    virtual void Stop() {}

protected:
    ~Polled() = default;
};

/// A moment on one of the clocks, which never comes within the frame in which it was set.
class Moment
{
public:
    Moment(double secondsFromNow, Time time);

    bool HasCome() const;

private:
    std::int64_t ticks, frame;
    Time time;
};

/// What tasks wait for when they wait for the frame. The application owns the one loop and calls it from its frame;
/// everybody else uses the functions of Waits.h.
class FrameLoop
{
public:
    static FrameLoop& Current();

    FrameLoop();

    /// Does what CancelAll does, logs the names of tasks that still haven't ended as an error, and lets go of them.
    ~FrameLoop();
    FrameLoop(const FrameLoop&) = delete;
    FrameLoop& operator=(const FrameLoop&) = delete;

    /// Runs what was posted, and cancels the tasks of abandoned sources. Once, at the start of a frame.
    void RunPosted();

    /// Ends the waits that are due. What is added meanwhile waits for the next time.
    void Run(Phase phase);

    /// For the end of the program: ends all waits as cancelled, and those that come in answer to that.
    void CancelAll();

    /// The names of all coroutines that have started and not ended, the oldest first.
    static std::vector<std::string> Pending();

    void Add(Phase phase, Polled& item) { item.JoinBefore(phases[static_cast<std::size_t>(phase)]); }

    /// From any thread. After the end of the loop nothing runs any more.
    static void Post(std::move_only_function<void()> function);

    void CancelNextFrame(boost::intrusive_ptr<TaskState> state) { abandoned.push_back(std::move(state)); }

private:
    bool IsIdle() const;

    std::array<Link, static_cast<std::size_t>(Phase::Count)> phases;
    std::vector<boost::intrusive_ptr<TaskState>> abandoned;
    std::vector<std::move_only_function<void()>> posted; // guarded by the mutex of Post
    bool isRunning = false;
};

} // namespace Engine
