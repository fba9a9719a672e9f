#include "engine/jobs/Workers.h"

#include <algorithm>
#include <atomic>
#include <optional>
#include <tbb/global_control.h>
#include <tbb/task_arena.h>
#include <thread>

namespace Engine
{

namespace
{

class Crew
{
public:
    static Crew& Instance()
    {
        static Crew crew;
        return crew;
    }

    Crew() { SetCount(Workers::MaxCount()); }

    /// What still runs when the program ends uses things that are about to go.
    ~Crew()
    {
        for (int running = called; running > 0; running = called)
            called.wait(running);
    }

    int Count() const { return count; }

    void SetCount(int value)
    {
        if (value == count) return;
        count = value;
        limit.reset(); // limits that live side by side would both count
        limit.emplace(tbb::global_control::max_allowed_parallelism, static_cast<std::size_t>(value) + 1);
    }

    void Call(void (*task)(void*), void* argument)
    {
        called++;
        arena.enqueue([this, task, argument] {
            task(argument);
            if (--called == 0) called.notify_all();
        });
    }

private:
    std::atomic<int> count = 0;
    std::atomic<int> called = 0;
    std::optional<tbb::global_control> limit;
    tbb::task_arena arena{Workers::MaxCount() + 1, 1};
};

} // namespace

int Workers::Count()
{
    return Crew::Instance().Count();
}

void Workers::SetCount(int count)
{
    Crew::Instance().SetCount(std::clamp(count, 1, MaxCount()));
}

int Workers::MaxCount()
{
    static const int most = std::max(1, static_cast<int>(std::thread::hardware_concurrency()) - 1);
    return most;
}

void Workers::Call(void (*task)(void*), void* argument)
{
    Crew::Instance().Call(task, argument);
}

} // namespace Engine
