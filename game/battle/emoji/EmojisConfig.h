#pragma once

#include "engine/ui/Sprite.h"
#include "game/common/ConfigAsset.h"
#include "game/core/restrictions/IRestriction.h"

namespace KV
{

/// A picture that people send each other during a battle.
class EmojiConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

    std::shared_ptr<Engine::Sprite> Sprite;

private:
    BOOST_DESCRIBE_CLASS(EmojiConfig, (ConfigAsset), (Sprite), (), ())
};

/// All emoji, in the order in which the player sees them.
class EmojisConfig : public ConfigsAsset<EmojiConfig>
{
public:
    Restrictions ActivityRestrictions; // battles in which there are any
    float BubbleDuration = 2.5f;       // seconds

    static void Mark(Marks<EmojisConfig>& marks) { marks[&EmojisConfig::BubbleDuration].AtLeast(0); }

private:
    BOOST_DESCRIBE_CLASS(EmojisConfig, (ConfigsAsset<EmojiConfig>), (ActivityRestrictions, BubbleDuration), (), ())
};

} // namespace KV
