/*
 * Searches the seeds upwards for one that keeps the campaign varied, in batches of rows that the
 * workers share. A row stops at its first hit, and a batch is finished before its results are
 * read, so the answer doesn't depend on which worker was faster.
 */
#include "game/rehearsal/career/CampaignSeed.h"

#include "engine/core/Errors.h"
#include "engine/jobs/Jobs.h"
#include "engine/jobs/NativeArray.h"

#include <algorithm>
#include <limits>
#include <map>

namespace KV
{

namespace
{

constexpr int Away = 50, Levels = LevelsProgressionConfig::LastShuffled + Away; // then nothing new can come
constexpr int RowLength = 1'000'000, Rows = 64; // seeds that one worker tries, and how many do so before all are asked

struct TryRow
{
    const LevelsProgressionConfig* Campaign;
    std::int64_t First;
    NativeArray<int> Found; // of each row, or 0

    void Execute(int row) const
    {
        const std::int64_t first = First + std::int64_t(row) * RowLength;
        // Seeds are ints, so the last row is cut short, and one that would begin beyond that tries
        // nothing. From 0 on, row 2 tries 2,000,000 to 2,999,999.
        const std::int64_t end = std::min<std::int64_t>(first + RowLength, std::numeric_limits<int>::max());
        for (std::int64_t seed = first; seed < end && Found[row] == 0; seed++)
            if (KeepsPlacesVaried(*Campaign, static_cast<int>(seed))) Found[row] = static_cast<int>(seed);
    }
};

} // namespace

bool KeepsPlacesVaried(const LevelsProgressionConfig& campaign, int seed)
{
    const auto placeAt = [&](int number) { return campaign.Select(number, seed).Setup.LevelConfig.get(); };

    // Nearly all seeds fail here, and soon.
    const int taught = static_cast<int>(campaign.NumberedLevels.size());
    const LevelConfig* before = nullptr;
    // Begins with the last numbered level, so that the step from it to the first shuffled one is
    // checked, too. The exchange compares with the place before and remembers this one.
    for (int number = taught; number <= Levels; number++)
        if (const LevelConfig* place = placeAt(number); std::exchange(before, place) == place) return false;

    std::map<const LevelConfig*, int> last;
    for (int number = 1; number <= Levels; number++)
    {
        const LevelConfig* place = placeAt(number);
        // A place of level 10 may come again at 59, but not first at 60.
        if (last.contains(place) && number - last[place] >= Away) return false;
        last[place] = number;
    }
    // The loop notices a long absence when the place returns. Those that don't return must have
    // been seen near enough to the end.
    return std::ranges::all_of(last, [](const auto& place) { return Levels - place.second < Away; });
}

int FindCampaignSeed(const LevelsProgressionConfig& campaign, int first)
{
    for (std::int64_t next = first; next < std::numeric_limits<int>::max(); next += std::int64_t(Rows) * RowLength)
    {
        const NativeArray<int> found(Rows);
        // The job's copy of the array shares its memory, so the results can be read here once all
        // rows are complete.
        Jobs::ScheduleFor(TryRow{&campaign, next, found}, Rows, 1).Complete();
        // Rows lie in the order of their seeds, so the first hit is also the lowest.
        if (const auto seed = std::ranges::find_if(found, [](int one) { return one != 0; }); seed != found.end())
            return *seed;
    }
    throw InvalidOperationError("No seed from there on keeps the campaign's places varied.");
}

} // namespace KV
