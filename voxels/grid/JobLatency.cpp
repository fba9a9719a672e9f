/*
 * Lets tasks wait for jobs or conditions by asking in several phases of each frame. A wait that
 * isn't over at once joins a linked list, and each look goes through that list, resuming those
 * that are over and putting the others back. Nothing locks the list, so adding and looking must
 * happen on one thread.
 */
#include "voxels/grid/JobLatency.h"

#include "engine/async/FrameLoop.h"
#include "engine/host/Application.h"

#include <array>

namespace Cindrel
{

using namespace Engine;

namespace
{

/// A task that ends when somebody looks and finds that there is nothing left to wait for.
class JobWait : public TaskState, public Link
{
public:
    virtual bool IsOver() = 0;
};

class WaitForHandle final : public JobWait
{
public:
    WaitForHandle(JobHandle handle, Token token) : handle(std::move(handle)), token(std::move(token)) {}

    // A cancelled token ends the wait with a value, too; the job may still be running then.
    bool IsOver() override { return handle.IsCompleted() || token.IsCancelled(); }

private:
    JobHandle handle;
    Token token;
};

class WaitForCondition final : public JobWait
{
public:
    explicit WaitForCondition(std::move_only_function<bool()> shouldWait) : shouldWait(std::move(shouldWait)) {}

    bool IsOver() override { return !shouldWait(); }

private:
    std::move_only_function<bool()> shouldWait;
};

/// All such waits of the application.
class JobWaits
{
public:
    JobWaits()
    {
        // Each look points back to this object, which therefore must stay where it is.
        for (Look& look : looks)
            look.Waits = this;
    }

    Task<> Add(boost::intrusive_ptr<JobWait> wait)
    {
        intrusive_ptr_add_ref(wait.get()); // the list's own
        wait->JoinBefore(waits);
        constexpr std::array phases{Phase::Initialization, Phase::EarlyUpdate,   Phase::PreUpdate,
                                    Phase::Update,         Phase::PreLateUpdate, Phase::PostLateUpdate};
        // Only looks that stand in no list are added, so further waits don't register them twice.
        for (std::size_t i = 0; i < looks.size(); i++)
            if (looks[i].IsAlone()) FrameLoop::Current().Add(phases[i], looks[i]);
        return Task<>(std::move(wait));
    }

private:
    /// Stands in one phase of the frame.
    struct Look final : Polled
    {
        bool Poll() override
        {
            Waits->EndThoseOver();
            return true;
        }

        void Stop() override { Waits->CancelAll(); }

        JobWaits* Waits = nullptr;
    };

    void EndThoseOver()
    {
        Link asked; // those behind it have been asked, or have come meanwhile
        asked.JoinBefore(waits);
        while (waits.Next() != &asked)
        {
            // Taken out before it is asked or resumed, because that code may add waits of its own.
            // Those join behind the marker and have their turn at the next look, so this loop
            // ends.
            const boost::intrusive_ptr<JobWait> wait = TakeFirst();
            try
            {
                if (!wait->IsOver())
                {
                    // TakeFirst has passed the list's reference to the local pointer; back in the
                    // list, the wait needs a new one.
                    intrusive_ptr_add_ref(wait.get());
                    wait->JoinBefore(waits);
                    continue;
                }
                wait->NoteValue();
            }
            catch (...)
            {
                // An error of the condition goes to the task that waits, and the remaining waits
                // are still asked.
                wait->NoteExceptionInFlight();
            }
            wait->Publish().resume();
        }
    }

    void CancelAll()
    {
        // Runs until the list is empty, so waits that resumed code adds meanwhile are cancelled as
        // well.
        while (!waits.IsAlone())
        {
            const boost::intrusive_ptr<JobWait> wait = TakeFirst();
            wait->NoteCancelled();
            wait->Publish().resume();
        }
    }

    boost::intrusive_ptr<JobWait> TakeFirst()
    {
        JobWait* wait = static_cast<JobWait*>(waits.Next());
        wait->Leave();
        // Takes over the reference that Add made for the list, without counting again. The list
        // must not be empty: its head is no JobWait.
        return {wait, false};
    }

    Link waits;
    std::array<Look, 6> looks;
};

} // namespace

Task<> JobLatency::WaitAsync(JobHandle handle, Token token)
{
    if (handle.IsCompleted() || token.IsCancelled()) return {};
    return Application::Current().Shared<JobWaits>().Add(new WaitForHandle(std::move(handle), std::move(token)));
}

Task<> JobLatency::WaitWhileAsync(std::move_only_function<bool()> shouldWait)
{
    boost::intrusive_ptr<JobWait> wait = new WaitForCondition(std::move(shouldWait));
    try
    {
        // Asked here first, so a condition that is already false, or throws, gives a finished task
        // that never enters the list.
        if (!wait->IsOver()) return Application::Current().Shared<JobWaits>().Add(std::move(wait));
        wait->NoteValue();
    }
    catch (...)
    {
        wait->NoteExceptionInFlight();
    }
    (void)wait->Publish();
    return Task<>(std::move(wait));
}

} // namespace Cindrel
