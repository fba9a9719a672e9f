#pragma once

#include "saves/SaveFolder.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <thread>

namespace Durabel
{

/// Writes states to their files on a thread of its own, which sleeps while there is nothing to do. Of each file only
/// the newest state waits. Where the system refuses the thread, callers write themselves.
class WriteQueue
{
public:
    explicit WriteQueue(SaveFolder& folder);

    /// Writes what is still waiting.
    ~WriteQueue();
    WriteQueue(const WriteQueue&) = delete;
    WriteQueue& operator=(const WriteQueue&) = delete;

    void Add(const std::filesystem::path& file, PendingWrite write);

    /// Writes on the calling thread. What was waiting for the file is overtaken.
    void WriteNow(const std::filesystem::path& file, PendingWrite write);

    /// From now on Add does what WriteNow does.
    void StopWaiting();

    /// Tries again what has failed, and waits in real time. False when the limit came first or a write has failed. An
    /// empty path means all files.
    bool Wait(const std::filesystem::path& file, std::chrono::milliseconds limit);

    /// The state of a file that was given here last; 0 before the first.
    std::int64_t LatestState(const std::filesystem::path& file) const;

    /// Whether that state, or a newer one, is on the disk: nothing as long as it is on its way, false when it failed
    /// and waits for somebody who tries again.
    std::optional<bool> IsWritten(const std::filesystem::path& file, std::int64_t state) const;

private:
    /// The latest states of one file, by their numbers.
    struct Progress
    {
        std::int64_t Given = 0, Written = 0;
    };

    void Run();
    void Number(const std::filesystem::path& file, PendingWrite& write);
    void Write(const std::filesystem::path& file, PendingWrite write);
    bool IsBusy(const std::filesystem::path& file) const;
    bool HasFailed(const std::filesystem::path& file) const;

    SaveFolder& folder;
    mutable std::mutex mutex; // never held while files are touched
    std::condition_variable changed;
    std::map<std::filesystem::path, PendingWrite> pending;
    std::deque<std::filesystem::path> ready; // may name files that no longer wait
    std::filesystem::path inFlight;
    std::map<std::filesystem::path, Progress> progress;
    std::int64_t lastSequence = 0;
    bool isImmediate = false, isEnding = false;
    std::thread thread;
};

} // namespace Durabel
