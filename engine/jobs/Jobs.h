#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <utility>

namespace Engine
{

class JobNode;

/// Stands for a scheduled job and everything before it in its chain. Copyable; a default handle is complete.
class JobHandle
{
public:
    JobHandle() = default;
    JobHandle(const JobHandle& other);

    JobHandle(JobHandle&& other) noexcept : node(std::exchange(other.node, nullptr)) {}

    JobHandle& operator=(JobHandle other) noexcept
    {
        std::swap(node, other.node);
        return *this;
    }

    ~JobHandle();

    /// Never blocks in real time. In stepped time, where frames fly past faster than any worker, the answer depends on
    /// the frame alone: no in the frame that scheduled the job, unless somebody completed it; in later frames it waits
    /// for the job and says yes.
    bool IsCompleted() const;

    /// Waits, and meanwhile helps with jobs of this chain, never with others. Throws the error of the job, or of one
    /// that it depended on.
    void Complete() const;

    /// The same without the error: for clean-up, and before a change of what a job may still read.
    void Wait() const;

private:
    friend class Jobs;

    explicit JobHandle(JobNode* node) : node(node) {}

    JobNode* node = nullptr;
};

/// Runs work beside the frame. A job is a record of numbers, buffers and sealed data; the call copies it, and the copy
/// dies on a worker, so it never holds a Ref or anything of a scene:
///
///     struct CountCells { NativeArray<int> Cells, Sum; void Execute() const; };
///     struct DrawRow { NativeArray<int> Sum, Picture; void Execute(int index) const; };
///
///     JobHandle counted = Jobs::Schedule(CountCells{cells, sum});
///     JobHandle drawn = Jobs::ScheduleFor(DrawRow{sum, picture}, height, 16, counted);
///
/// A job starts as soon as what it waits for is done. The first error of a chain ends it: later jobs don't run, and
/// Complete throws it. Only the main thread schedules and waits.
class Jobs
{
public:
    template <class Job>
    static JobHandle Schedule(Job job, const JobHandle& after = {})
    {
        return Start([job = std::move(job)](int, int) { job.Execute(); }, 1, 1, after);
    }

    /// Calls the job for each index below `count`, on several workers at once, `batch` neighbours at a time.
    template <class Job>
    static JobHandle ScheduleFor(Job job, int count, int batch, const JobHandle& after = {})
    {
        auto work = [job = std::move(job)](int first, int last) {
            for (int index = first; index < last; index++)
                job.Execute(index);
        };
        return Start(std::move(work), count, batch, after);
    }

    /// Complete when all are. Of several errors, that of the first in the list counts.
    static JobHandle Combine(std::span<const JobHandle> handles);

    /// How many workers run jobs at the same time. It may change at any moment and steers how work is cut, never what
    /// comes out.
    static int WorkerCount();
    static void SetWorkerCount(int count); // clamped to what the device has
    static int MaxWorkerCount();

    /// Ticks of 100 ns, for measuring inside jobs and outside. In stepped time it stands still.
    static std::int64_t Timestamp();

private:
    using Work = std::move_only_function<void(int first, int last) const>;

    static JobHandle Start(Work work, int count, int batch, const JobHandle& after);
};

} // namespace Engine
