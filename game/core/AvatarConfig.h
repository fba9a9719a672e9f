#pragma once

#include "engine/ui/Sprite.h"
#include "game/common/ConfigAsset.h"

namespace KV
{

/// A picture that stands for a player or an opponent.
class AvatarConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

    std::shared_ptr<Engine::Sprite> Sprite;
    bool RandomPick = true; // newcomers and opponents may get it

private:
    BOOST_DESCRIBE_CLASS(AvatarConfig, (ConfigAsset), (Sprite, RandomPick), (), ())
};

/// Null without an avatar.
std::shared_ptr<Sprite> SpriteOf(const std::shared_ptr<AvatarConfig>& avatar);

/// All avatars. Other players' devices know them by their places, so new ones come last.
class AvatarsConfig : public ConfigsAsset<AvatarConfig>
{
public:
    /// Null when there is none of that id.
    std::shared_ptr<AvatarConfig> TryGet(std::string_view id) const;

    /// Any number means somebody: they go round. Null only when there are no avatars.
    std::shared_ptr<AvatarConfig> GetByNumber(int number) const;

    /// 0 for one that isn't here.
    int GetNumber(const std::shared_ptr<AvatarConfig>& avatar) const;

    /// The same among those that are given to newcomers and opponents.
    std::shared_ptr<AvatarConfig> GetRandomPickByNumber(int number) const;

    /// Draws once.
    std::shared_ptr<AvatarConfig> PickRandom() const;

private:
    BOOST_DESCRIBE_CLASS(AvatarsConfig, (ConfigsAsset<AvatarConfig>), (), (), ())
};

} // namespace KV
