#pragma once

#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

struct ProfileSection;

/// Times a piece of work under a name, at a cost of well under a microsecond. On any thread:
///
///     const ProfileScope scope("Attachments.Solve");
class ProfileScope
{
public:
    explicit ProfileScope(std::string_view name);
    ~ProfileScope();
    ProfileScope(const ProfileScope&) = delete;
    ProfileScope& operator=(const ProfileScope&) = delete;

private:
    ProfileSection& section;
    std::chrono::steady_clock::time_point start;
};

/// In seconds.
struct ProfileTimes
{
    std::string Name;
    std::int64_t Count = 0;
    double Average = 0, Worst = 0;
};

/// All names that were timed since ClearProfile, in the order in which they first came up.
std::vector<ProfileTimes> ReadProfile();
void ClearProfile();

} // namespace Engine
