/*
 * Tests the job system and the native containers its jobs work on. Random graphs of dependent jobs
 * run with one worker and with eight, and must leave the same cells and report the same errors.
 * Further tests cover index ranges, blocked workers, refused threads and stepped time. Jobs hold
 * copies of arrays that share one block, so only the dependencies between handles keep a reader
 * behind its writer.
 */
#include "engine/core/Clock.h"
#include "engine/core/Errors.h"
#include "engine/jobs/Jobs.h"
#include "engine/jobs/NativeList.h"
#include "tests/support/RefusedThreads.h"

#include <atomic>
#include <gtest/gtest.h>
#include <random>
#include <thread>
#include <unistd.h>

using namespace Engine;

namespace
{

/// Mixes what the jobs before it left into a cell of its own.
struct Mix
{
    NativeArray<std::uint32_t> Cells;
    NativeArray<int> Sources;
    int Target;
    bool Fails;

    void Execute() const
    {
        // Thrown before the cell is written. The number in the message tells which job's error a
        // handle passes on.
        if (Fails) throw InvalidDataError("Job " + std::to_string(Target));
        // Without sources the cell becomes 17; with one source that holds 17 it becomes 17 * 31 +
        // 17 = 544. A job that ran before its sources would leave another number.
        std::uint32_t value = 17;
        for (int source : Sources)
            value = value * 31 + Cells[source];
        Cells[Target] = value;
    }
};

/// One random graph; what it left in memory, and what each handle answered.
std::string RunGraph(unsigned seed, int workers)
{
    Jobs::SetWorkerCount(workers);
    std::mt19937 random(seed);
    // Gives 0 to limit - 1, and limit must not be 0. The plain remainder keeps the sequence for a
    // seed the same everywhere, which the standard distributions do not promise.
    const auto below = [&](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
    const int count = 1 + below(60);
    NativeArray<std::uint32_t> cells(count);
    std::vector<JobHandle> handles;
    for (int job = 0; job < count; job++)
    {
        // Job 0 has no earlier job to read from, and below(0) would divide by zero. The others
        // draw up to three sources, possibly the same one twice, from earlier jobs only, so the
        // graph has no cycles.
        NativeArray<int> sources(job ? below(4) : 0);
        std::vector<JobHandle> after;
        for (int& source : sources)
            after.push_back(handles[static_cast<std::size_t>(source = below(job))]);
        handles.push_back(Jobs::Schedule(Mix{cells, sources, job, below(25) == 0}, Jobs::Combine(after)));
        // About one job in ten is waited for at once, so waiting is mixed in with scheduling. The
        // draws don't depend on timing, so both runs build the same graph.
        if (below(10) == 0) handles.back().Wait();
    }
    std::string story;
    while (!handles.empty())
    {
        // Handles are completed in random order, and errors go into the story, so both runs must
        // give the same answer for the same handle.
        const auto index = static_cast<std::size_t>(below(static_cast<int>(handles.size())));
        try
        {
            handles[index].Complete();
            story += "ok ";
        }
        catch (const InvalidDataError& error)
        {
            story += error.Sentence() + " ";
        }
        // This holds for a failed job as well, after Complete has thrown.
        EXPECT_TRUE(handles[index].IsCompleted());
        handles.erase(handles.begin() + static_cast<std::ptrdiff_t>(index));
    }
    for (std::uint32_t cell : cells)
        story += std::to_string(cell) + " ";
    return story;
}

TEST(Jobs, RandomGraphsGiveTheSameWithOneWorkerAndWithMany)
{
    // Taken before the graphs run: the arrays held by jobs, failed ones included, must all be
    // released afterwards.
    const std::int64_t blocks = NativeMemory::LiveBlocks(), bytes = NativeMemory::LiveBytes();
    for (unsigned seed = 0; seed < 300; seed++)
        ASSERT_EQ(RunGraph(seed, 1), RunGraph(seed, 8)) << "seed " << seed;
    EXPECT_EQ(NativeMemory::LiveBlocks(), blocks);
    EXPECT_EQ(NativeMemory::LiveBytes(), bytes);
}

struct AddSquares
{
    NativeArray<int> Squares;

    // Adds instead of assigning, so an index visited twice shows up just like one left out.
    void Execute(int index) const { Squares[index] += index * index; }
};

struct FailFrom
{
    int First;

    void Execute(int index) const
    {
        if (index >= First) throw ArgumentOutOfRangeError("index", std::to_string(index));
    }
};

TEST(Jobs, ParallelIndicesAreAllVisitedAndTheLowestErrorCounts)
{
    const NativeArray<int> squares(1000);
    Jobs::ScheduleFor(AddSquares{squares}, 1000, 7).Complete();
    for (int index = 0; index < 1000; index++)
        ASSERT_EQ(squares[index], index * index);

    // Every index from 57 to 499 throws, and threads may reach them in any order, yet the error
    // must be that of 57. One lucky run would prove little, hence 200 rounds.
    for (int round = 0; round < 200; round++)
        try
        {
            Jobs::ScheduleFor(FailFrom{57}, 500, 1).Complete();
            FAIL();
        }
        catch (const ArgumentOutOfRangeError& error)
        {
            ASSERT_EQ(error.Value(), "57");
        }
    // With no indices nothing runs, or FailFrom{0} would throw. A negative count is refused when
    // scheduling, before any Complete.
    Jobs::ScheduleFor(FailFrom{0}, 0, 1).Complete();
    EXPECT_THROW(Jobs::ScheduleFor(FailFrom{0}, -1, 1), ArgumentOutOfRangeError);
}

TEST(JobsDeathTest, RunWhereTheSystemRefusesThreads)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // in a new process, which has no workers yet
    // The second pass depends on the first because both add to the same cells. Cell 999 then holds
    // 2 * 998001 = 1996002, and the exit code carries the verdict out of the child process.
    EXPECT_EXIT(
        {
            const RefusedThreads refused;
            const NativeArray<int> squares(1000);
            const JobHandle first = Jobs::ScheduleFor(AddSquares{squares}, 1000, 7);
            Jobs::ScheduleFor(AddSquares{squares}, 1000, 7, first).Complete();
            _exit(squares[999] == 2 * 999 * 999 ? 0 : 1);
        },
        testing::ExitedWithCode(0), "");
}

/// Holds a worker until it is told otherwise.
struct Block
{
    std::atomic<bool>* Open;
    std::atomic<int>* OnMainThread;
    std::thread::id MainThread;

    void Execute() const
    {
        // Counted before the loop, so a block that the main thread picked up is noted even while
        // it spins.
        if (std::this_thread::get_id() == MainThread) ++*OnMainThread;
        while (!*Open)
            std::this_thread::yield();
    }
};

TEST(Jobs, WaitingHelpsWithItsOwnChainOnly)
{
    Jobs::SetWorkerCount(1);
    std::atomic<bool> open = false;
    std::atomic<int> onMainThread = 0;
    std::vector<JobHandle> slow;
    // The one worker gets stuck in a block and the others stay queued. If waiting picked up any
    // queued job, the main thread would spin here forever, since open is set only later.
    for (int i = 0; i < 20; i++)
        slow.push_back(Jobs::Schedule(Block{&open, &onMainThread, std::this_thread::get_id()}));

    NativeArray<std::uint32_t> cells(2);
    const JobHandle first = Jobs::Schedule(Mix{cells, {}, 0, false});
    // The new array holds a single 0, so the second job reads cell 0. The main thread has to run
    // both jobs itself.
    Jobs::Schedule(Mix{cells, NativeArray<int>(1), 1, false}, first).Complete(); // the only worker is blocked
    EXPECT_EQ(cells[1], 17u * 31 + 17);
    EXPECT_FALSE(slow.back().IsCompleted());
    EXPECT_EQ(onMainThread, 0);
    // The blocks point to two local variables, so all twenty must have finished before the test
    // returns.
    open = true;
    Jobs::Combine(slow).Complete();
    Jobs::SetWorkerCount(Jobs::MaxWorkerCount());
}

TEST(Jobs, InSteppedTimeOnlyTheFrameDecides)
{
    Clock clock;
    clock.SetStepped(true);
    clock.BeginFrame(1000);
    NativeArray<std::uint32_t> cells(3);
    const JobHandle first = Jobs::Schedule(Mix{cells, {}, 0, false});
    const JobHandle second = Jobs::Schedule(Mix{cells, {}, 1, false}, first);
    const JobHandle other = Jobs::Schedule(Mix{cells, {}, 2, false});
    // Real time passes, but within the frame no job may appear completed unless it was asked for.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_FALSE(first.IsCompleted());
    // Completes first along the way, as second depends on it. The unrelated job shows as completed
    // only when the next frame begins.
    second.Complete();
    EXPECT_TRUE(first.IsCompleted());
    EXPECT_FALSE(other.IsCompleted());
    clock.BeginFrame(1000);
    EXPECT_TRUE(other.IsCompleted());
    EXPECT_EQ(cells[2], 17u);
    EXPECT_EQ(Jobs::Timestamp(), Jobs::Timestamp());
}

TEST(NativeArray, CopiesShareTheBlockAndTellBuffersApart)
{
    const std::int64_t blocks = NativeMemory::LiveBlocks();
    NativeArray<int> cells(10, Fill::Zero);
    const NativeArray<int> same = cells;
    // Constness covers the handle, not the cells: a const copy can still write to the shared
    // block.
    same[6] = 5;
    EXPECT_EQ(cells[6], 5);
    EXPECT_TRUE(same.SameBuffer(cells));
    EXPECT_FALSE(same.SameBuffer(NativeArray<int>(10)));
    EXPECT_EQ(same.As<std::byte>().Length(), 40);
    const std::uint64_t id = cells.BufferId();
    // Gives up this copy's share only; the block lives on through the other copy.
    cells.Reset();
    EXPECT_EQ(same[6], 5);
    EXPECT_NE(NativeArray<int>(10).BufferId(), id);
    EXPECT_THROW(NativeArray<int>(-1), ArgumentOutOfRangeError);

    const NativeList<int> list(0);
    const NativeList<int> copy = list;
    for (int i = 0; i < 100; i++)
        list.Add(i);
    // The list is appended to itself while it may have to grow, so its own cells can move during
    // the call. The 100 values are doubled, and the last one is again 99.
    copy.AddRange(copy);
    EXPECT_EQ(list.Length(), 200);
    EXPECT_EQ(list[199], 99);
    // One block for the array that is still held and one for the list, which both list handles
    // share. The temporary arrays are gone.
    EXPECT_EQ(NativeMemory::LiveBlocks(), blocks + 2);
}

} // namespace
