#include "engine/jobs/Workers.h"

#include "engine/core/Log.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <fmt/format.h>
#include <mutex>
#include <sched.h>
#include <semaphore.h>
#include <system_error>
#include <thread>
#include <utility>
#include <vector>

namespace Engine
{

namespace
{

struct Call
{
    void (*Task)(void*);
    void* Argument;
};

/// Guards a few instructions at a time: whoever waits for it is in no danger of falling asleep.
class ShortLock
{
public:
    void lock()
    {
        for (int tries = 1; isTaken.test_and_set(std::memory_order_acquire); tries++)
            if (tries % 1000 == 0) std::this_thread::yield(); // its holder may have lost the processor
    }

    void unlock() { isTaken.clear(std::memory_order_release); }

private:
    std::atomic_flag isTaken;
};

/// Lets one sleeper go for each ring. The standard's own semaphore wakes them all.
class Bell
{
public:
    Bell() { sem_init(&semaphore, 0, 0); }

    ~Bell() { sem_destroy(&semaphore); }

    Bell(const Bell&) = delete;
    Bell& operator=(const Bell&) = delete;

    void Ring() { sem_post(&semaphore); }

    void Await()
    {
        while (sem_wait(&semaphore) != 0) // a signal came between
        {
        }
    }

private:
    sem_t semaphore;
};

/// Where a thread sleeps: on a processor of its own. Left alone, several are often woken on the same one and wait there
/// for each other for a millisecond or more, while the rest stand idle. Awake it may run anywhere.
class Berth
{
public:
    /// For the calling thread.
    explicit Berth(int number)
    {
        CPU_ZERO(&own);
        if (sched_getaffinity(0, sizeof(allowed), &allowed) != 0) return;
        int skipped = number % CPU_COUNT(&allowed), processor = 0;
        for (; !CPU_ISSET(processor, &allowed) || skipped > 0; processor++)
            if (CPU_ISSET(processor, &allowed)) skipped--;
        CPU_SET(processor, &own);
    }

    void Enter() const { Allow(own); }

    void Leave() const { Allow(allowed); }

private:
    static void Allow(const cpu_set_t& processors)
    {
        if (CPU_COUNT(&processors) > 0) sched_setaffinity(0, sizeof(processors), &processors);
    }

    cpu_set_t allowed{}, own{};
};

/// All threads and what they have to do, in the order of the calls. Waking a thread takes several microseconds, so a
/// caller wakes two at most, and the first of them the others. A thread that has nothing to do looks around for a
/// moment before it falls asleep.
class Crew
{
public:
    static Crew& Instance()
    {
        static Crew crew;
        return crew;
    }

    /// What still runs when the program ends uses things that are about to go.
    ~Crew()
    {
        isOver = true;
        WakeAll();
        for (std::thread& thread : threads)
            thread.join();
    }

    int Count() const { return count; }

    void SetCount(int value)
    {
        count = value;
        WakeAll();
    }

    void Add(Call call)
    {
        if (!hasAskedForThreads) MakeThreads();
        if (threads.empty()) return call.Task(call.Argument);
        std::unique_lock lock(guard);
        calls.push_back(call);
        waiting++;
        Wake(lock, 2);
    }

private:
    using Lock = std::unique_lock<ShortLock>;

    void MakeThreads()
    {
        hasAskedForThreads = true;
        try
        {
            while (static_cast<int>(threads.size()) < Workers::MaxCount())
                threads.emplace_back([this, number = static_cast<int>(threads.size()) + 1] { Work(Berth(number)); });
        }
        catch (const std::system_error& error)
        {
            Log::Warning(fmt::format("The system gives jobs {} of {} threads: {}.", threads.size(), Workers::MaxCount(),
                                     error.what()));
        }
    }

    bool HasWork() const { return waiting > 0 && (busy < count || isOver); }

    /// For what those can't take who are awake, as long as no more than `most` are on their way.
    void Wake(Lock& lock, int most)
    {
        const int useful = std::min<int>(waiting, count - busy) - looking - waking;
        const int woken = std::clamp(std::min(useful, most - waking), 0, asleep);
        asleep -= woken;
        waking += woken;
        lock.unlock();
        for (int i = 0; i < woken; i++)
            bell.Ring();
    }

    void WakeAll()
    {
        Lock lock(guard);
        const int woken = std::exchange(asleep, 0);
        waking += woken;
        lock.unlock();
        for (int i = 0; i < woken; i++)
            bell.Ring();
    }

    void Work(const Berth& berth)
    {
        Lock lock(guard);
        while (true)
        {
            while (HasWork() || LookAround(lock))
                RunNext(lock);
            if (isOver) return;
            asleep++;
            lock.unlock();
            berth.Enter();
            bell.Await();
            berth.Leave();
            lock.lock();
            waking--;
        }
    }

    void RunNext(Lock& lock)
    {
        const Call call = Take();
        busy++;
        Wake(lock, Workers::MaxCount());
        call.Task(call.Argument);
        lock.lock();
        busy--;
    }

    /// For some tens of microseconds: the next call often follows soon.
    bool LookAround(Lock& lock)
    {
        looking++;
        lock.unlock();
        const auto end = std::chrono::steady_clock::now() + std::chrono::microseconds(30);
        while (waiting == 0 && !isOver && std::chrono::steady_clock::now() < end)
        {
        }
        lock.lock();
        looking--;
        return HasWork();
    }

    Call Take()
    {
        constexpr std::size_t many = 4096;
        const Call first = calls[next++];
        waiting--;
        if (next == calls.size() || next == many)
        {
            calls.erase(calls.begin(), calls.begin() + static_cast<std::ptrdiff_t>(next));
            next = 0;
        }
        return first;
    }

    std::atomic<int> waiting = 0; // calls that nobody has taken
    std::atomic<int> count = Workers::MaxCount();
    std::atomic<bool> isOver = false;
    Bell bell;

    ShortLock guard; // of what follows
    std::vector<Call> calls;
    std::size_t next = 0;                              // the first one that waits
    int busy = 0, looking = 0, asleep = 0, waking = 0; // threads

    bool hasAskedForThreads = false;
    std::vector<std::thread> threads; // as many as the system has given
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
    Crew::Instance().Add({task, argument});
}

} // namespace Engine
