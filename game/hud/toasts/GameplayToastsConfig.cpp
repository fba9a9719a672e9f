/*
 * Checks that the config has exactly one toast for each registered rule and reports the first that
 * breaks this.
 */
#include "game/hud/toasts/GameplayToastsConfig.h"

#include <algorithm>
#include <fmt/format.h>

namespace KV
{

std::string GameplayToastsConfig::GetFault() const
{
    const TypeRegistry& types = TypeRegistry::Current();
    for (const TypeInfo* rule : types.Derived(TypeOf<IGameplayToastRuleConfig>()))
    {
        const auto count = std::ranges::count_if(
            Configs, [&](const auto& toast) { return toast && toast->rule && &types.TypeOf(*toast->rule) == rule; });
        // The base type is left out, as it is no rule that a toast could use.
        if (count != 1 && *rule != TypeOf<IGameplayToastRuleConfig>())
            return fmt::format("{} toasts have a {}, and one should", count, rule->Name());
    }
    return {};
}

} // namespace KV
