/*
 * Finds avatars by id, by place in the list or by chance. Places wrap around, and the random pick
 * goes the same way with a drawn number, so both give null only when the list is empty.
 */
#include "game/core/AvatarConfig.h"

#include "engine/core/Random.h"

#include <limits>

namespace KV
{

namespace
{

std::shared_ptr<AvatarConfig> GoRound(const AvatarsConfig::List& avatars, int number)
{
    if (avatars.empty()) return nullptr;
    const int count = static_cast<int>(avatars.size());
    // The remainder of a negative number is negative, hence the second step: with 5 avatars, -1
    // gives -1 and then 4, while 7 gives 2 and stays 2.
    return avatars[(number % count + count) % count];
}

} // namespace

std::shared_ptr<Sprite> SpriteOf(const std::shared_ptr<AvatarConfig>& avatar)
{
    return avatar ? avatar->Sprite : nullptr;
}

std::shared_ptr<AvatarConfig> AvatarsConfig::TryGet(std::string_view id) const
{
    const auto found =
        std::ranges::find(Configs, id, [](const auto& avatar) -> std::string_view { return avatar->Id(); });
    return found == Configs.end() ? nullptr : *found;
}

std::shared_ptr<AvatarConfig> AvatarsConfig::GetByNumber(int number) const
{
    return GoRound(Configs, number);
}

int AvatarsConfig::GetNumber(const std::shared_ptr<AvatarConfig>& avatar) const
{
    const auto found = std::ranges::find(Configs, avatar);
    // 0 is also the first avatar's number, so the result alone doesn't tell whether the avatar was
    // found.
    return found == Configs.end() ? 0 : static_cast<int>(found - Configs.begin());
}

std::shared_ptr<AvatarConfig> AvatarsConfig::GetRandomPickByNumber(int number) const
{
    List picks;
    std::ranges::copy_if(Configs, std::back_inserter(picks), [](const auto& avatar) { return avatar->RandomPick; });
    // When no avatar is marked for random picks, all of them are candidates.
    return GoRound(picks.empty() ? Configs : picks, number);
}

std::shared_ptr<AvatarConfig> AvatarsConfig::PickRandom() const
{
    return GetRandomPickByNumber(Random::Current().Range(0, std::numeric_limits<int>::max()));
}

} // namespace KV
