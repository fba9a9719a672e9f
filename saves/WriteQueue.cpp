/*
 * Hands states from callers to a writing thread through two structures under one mutex: the states
 * themselves by file, and an order of file names. Run takes a name, moves its state out and writes
 * with the mutex released, so callers can queue newer states meanwhile. Each state gets a rising
 * number, by which late results are told from newer ones. A failed state goes back among the
 * waiting ones, marked, until Wait or a newer state revives its file.
 */
#include "saves/WriteQueue.h"

#include <algorithm>
#include <system_error>

using std::filesystem::path;

namespace Durabel
{

WriteQueue::WriteQueue(SaveFolder& folder) : folder(folder)
{
    try
    {
        thread = std::thread([this] { Run(); });
    }
    catch (const std::system_error&)
    {
        isImmediate = isEnding = true; // Run writes what is ready, and returns
    }
}

WriteQueue::~WriteQueue()
{
    {
        const std::scoped_lock lock(mutex);
        isEnding = true;
    }
    changed.notify_all();
    // Run leaves only once ready is empty, so this lasts until the queued writes have been tried.
    if (thread.joinable()) thread.join();
}

void WriteQueue::Add(const path& file, PendingWrite write)
{
    {
        const std::scoped_lock lock(mutex);
        if (!isImmediate)
        {
            Number(file, write);
            const auto waiting = pending.find(file);
            // A state that waits and hasn't failed still has its name in ready, so replacing it
            // must not add another.
            if (waiting == pending.end() || waiting->second.Failed) ready.push_back(file);
            pending.insert_or_assign(file, std::move(write));
            changed.notify_all();
            return;
        }
    }
    WriteNow(file, std::move(write));
}

void WriteQueue::Number(const path& file, PendingWrite& write)
{
    // The caller holds the mutex.
    write.Sequence = ++lastSequence;
    progress[file].Given = write.Sequence;
}

void WriteQueue::WriteNow(const path& file, PendingWrite write)
{
    {
        const std::scoped_lock lock(mutex);
        Number(file, write);
        pending.erase(file);
    }
    Write(file, std::move(write));
}

/// What fails waits for somebody who tries again, unless a newer state has come.
void WriteQueue::Write(const path& file, PendingWrite write)
{
    const bool isWritten = folder.Write(file, write);
    const std::scoped_lock lock(mutex);
    if (isWritten)
    {
        // WriteNow may finish state 8 while the thread is still busy with 7; the number must not
        // fall back.
        progress[file].Written = std::max(progress[file].Written, write.Sequence);
        return;
    }
    write.Failed = true;
    PendingWrite& waiting = pending[file];
    // If 5 fails while 7 waits, 5 is dropped.
    if (waiting.Sequence < write.Sequence) waiting = std::move(write);
}

void WriteQueue::StopWaiting()
{
    const std::scoped_lock lock(mutex);
    isImmediate = true;
}

void WriteQueue::Run()
{
    std::unique_lock lock(mutex);
    while (true)
    {
        changed.wait(lock, [this] { return isEnding || !ready.empty(); });
        if (ready.empty()) return;
        const path file = std::move(ready.front());
        ready.pop_front();
        const auto waiting = pending.find(file);
        // WriteNow may have removed the state whose name is still queued.
        if (waiting == pending.end() || waiting->second.Failed) continue;
        PendingWrite write = std::move(waiting->second);
        pending.erase(waiting);

        // Set under the same lock that took the state out of pending, so IsBusy finds the file in
        // one place or the other.
        inFlight = file;
        lock.unlock();
        Write(file, std::move(write));
        lock.lock();
        inFlight.clear();
        changed.notify_all();
    }
}

bool WriteQueue::Wait(const path& file, std::chrono::milliseconds limit)
{
    std::unique_lock lock(mutex);
    for (auto& [name, write] : pending)
        if (write.Failed && (file.empty() || file == name))
        {
            write.Failed = false;
            ready.push_back(name);
        }
    changed.notify_all();
    if (!thread.joinable())
    {
        // Without a thread isEnding is set, so Run empties ready here and returns. It locks the
        // mutex itself, so it must be free.
        lock.unlock();
        Run();
        lock.lock();
    }
    return changed.wait_for(lock, limit, [&] { return !IsBusy(file); }) && !HasFailed(file);
}

std::int64_t WriteQueue::LatestState(const path& file) const
{
    const std::scoped_lock lock(mutex);
    const auto found = progress.find(file);
    return found == progress.end() ? 0 : found->second.Given;
}

std::optional<bool> WriteQueue::IsWritten(const path& file, std::int64_t state) const
{
    const std::scoped_lock lock(mutex);
    const auto found = progress.find(file);
    // A file never given here has nothing outstanding, so it counts as written.
    if (found == progress.end() || found->second.Written >= state) return true;
    const auto waiting = pending.find(file);
    const bool hasFailed = waiting != pending.end() && waiting->second.Failed && waiting->second.Sequence >= state;
    return hasFailed ? std::optional(false) : std::nullopt;
}

bool WriteQueue::IsBusy(const path& file) const
{
    const auto waits = [&](const auto& entry) { return !entry.second.Failed && (file.empty() || file == entry.first); };
    return (file.empty() ? !inFlight.empty() : file == inFlight) || std::ranges::any_of(pending, waits);
}

bool WriteQueue::HasFailed(const path& file) const
{
    return std::ranges::any_of(
        pending, [&](const auto& entry) { return entry.second.Failed && (file.empty() || file == entry.first); });
}

} // namespace Durabel
