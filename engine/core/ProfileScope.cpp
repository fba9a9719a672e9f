/*
 * Counts and times named pieces of work. A ProfileScope looks up its section when it begins and
 * adds the elapsed nanoseconds when it ends; ReadProfile reports the sections in seconds, and
 * ClearProfile sets them to zero. Sections are shared by all threads and never removed, so
 * references to them stay good.
 */
#include "engine/core/ProfileScope.h"

#include <atomic>
#include <deque>
#include <mutex>
#include <unordered_map>

namespace Engine
{

struct ProfileSection
{
    explicit ProfileSection(std::string_view name) : Name(name) {}

    void Add(std::int64_t nanoseconds)
    {
        Count.fetch_add(1, std::memory_order_relaxed);
        Total.fetch_add(nanoseconds, std::memory_order_relaxed);
        std::int64_t worst = Worst.load(std::memory_order_relaxed);
        // A failed exchange reloads `worst`, so the loop also ends when another thread has stored
        // a longer time.
        while (nanoseconds > worst && !Worst.compare_exchange_weak(worst, nanoseconds, std::memory_order_relaxed))
        {
        }
    }

    const std::string Name;
    std::atomic<std::int64_t> Count = 0, Total = 0, Worst = 0;
};

namespace
{

using SectionsByName = std::unordered_map<std::string_view, ProfileSection*>;

struct Profile
{
    /// Never freed: threads may still work while the program ends.
    static Profile& Get()
    {
        static Profile& profile = *new Profile;
        return profile;
    }

    ProfileSection& Find(std::string_view name)
    {
        const std::lock_guard lock(mutex);
        const auto found = byName.find(name);
        if (found != byName.end()) return *found->second;
        ProfileSection& section = sections.emplace_back(name);
        byName.emplace(section.Name, &section);
        return section;
    }

    std::mutex mutex;
    // A deque, because emplace_back leaves earlier sections where they are; both tables keep
    // pointers to them and views of their names.
    std::deque<ProfileSection> sections;
    SectionsByName byName;
};

ProfileSection& FindSection(std::string_view name)
{
    // Each thread remembers what it has found, so it takes the lock only when a name is new to it.
    thread_local SectionsByName known;
    const auto found = known.find(name);
    if (found != known.end()) return *found->second;
    ProfileSection& section = Profile::Get().Find(name);
    known.emplace(section.Name, &section);
    return section;
}

} // namespace

// The section is declared before `start`, so the search for it isn't timed.
ProfileScope::ProfileScope(std::string_view name) : section(FindSection(name)), start(std::chrono::steady_clock::now())
{}

ProfileScope::~ProfileScope()
{
    section.Add(std::chrono::nanoseconds(std::chrono::steady_clock::now() - start).count());
}

std::vector<ProfileTimes> ReadProfile()
{
    Profile& profile = Profile::Get();
    const std::lock_guard lock(profile.mutex);
    std::vector<ProfileTimes> times;
    // A count of 0 is skipped, which also keeps it out of the division.
    for (const ProfileSection& section : profile.sections)
        if (const std::int64_t count = section.Count)
            times.push_back({section.Name, count,
                             1e-9 * static_cast<double>(section.Total) / static_cast<double>(count),
                             1e-9 * static_cast<double>(section.Worst)});
    return times;
}

void ClearProfile()
{
    Profile& profile = Profile::Get();
    const std::lock_guard lock(profile.mutex);
    for (ProfileSection& section : profile.sections)
        section.Count = section.Total = section.Worst = 0;
}

} // namespace Engine
