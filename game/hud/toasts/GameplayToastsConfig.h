#pragma once

#include "engine/data/LocalizedString.h"
#include "engine/ui/Sprite.h"
#include "game/common/ConfigAsset.h"
#include "game/hud/toasts/GameplayToastRules.h"

namespace KV
{

/// One kind of praise. Times are seconds.
class GameplayToastDefinition : public ConfigAsset
{
public:
    LocalizedString title;
    std::shared_ptr<Sprite> icon;
    int priority = 0;
    float displayDuration = 1;
    float repeatCooldown = 0;  // from one showing to the next, at least
    float pendingLifetime = 3; // older news are none
    std::shared_ptr<IGameplayToastRuleConfig> rule;

    static void Mark(Marks<GameplayToastDefinition>& marks) { marks[&GameplayToastDefinition::rule].Required(); }

private:
    BOOST_DESCRIBE_CLASS(GameplayToastDefinition, (ConfigAsset),
                         (title, icon, priority, displayDuration, repeatCooldown, pendingLifetime, rule), (), ())
};

/// All toasts of the battle. Where nothing else decides, the earlier one in the list comes first.
class GameplayToastsConfig : public ConfigsAsset<GameplayToastDefinition>
{
public:
    int maxToastsPerAction = 3;
    int maxPendingToasts = 6;
    float interToastDelay = 0.15f, enterDuration = 0.12f, exitDuration = 0.1f; // seconds

    /// Each rule has exactly one toast. Empty when all is well.
    std::string GetFault() const;

private:
    BOOST_DESCRIBE_CLASS(GameplayToastsConfig, (ConfigsAsset<GameplayToastDefinition>),
                         (maxToastsPerAction, maxPendingToasts, interToastDelay, enterDuration, exitDuration), (), ())
};

} // namespace KV
