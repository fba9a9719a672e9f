#pragma once

#include "saves/SaveFolder.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <thread>

namespace Durabel
{

/// Writes states to their files on a thread of its own, which sleeps while there is nothing to do. Of each file only
/// the newest state waits.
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

private:
    void Run();
    void Write(const std::filesystem::path& file, PendingWrite write);
    bool IsBusy(const std::filesystem::path& file) const;
    bool HasFailed(const std::filesystem::path& file) const;

    SaveFolder& folder;
    std::mutex mutex; // never held while files are touched
    std::condition_variable changed;
    std::map<std::filesystem::path, PendingWrite> pending;
    std::deque<std::filesystem::path> ready; // may name files that no longer wait
    std::filesystem::path inFlight;
    std::int64_t lastSequence = 0;
    bool isImmediate = false, isEnding = false;
    std::thread thread;
};

} // namespace Durabel
