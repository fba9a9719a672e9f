/*
 * Offers the kinds of aim processing by index and swaps the one in the configuration. The table's
 * order is that index for names, selection and kept objects alike, so its length has to match
 * KindCount. Kept objects are shared with the configuration, so edits to the present one are there
 * when it is selected again.
 */
#include "game/app/AimProcessingChoice.h"

#include "engine/core/ClassName.h"

namespace KV
{

namespace
{

struct Kind
{
    const std::type_info& Type;
    std::shared_ptr<IPlayerAimProcessingConfig> (*Make)();
};

template <class T>
Kind KindOf()
{
    return {typeid(T), [] { return std::shared_ptr<IPlayerAimProcessingConfig>(std::make_shared<T>()); }};
}

const std::array AimProcessingTypes{
    KindOf<PlayerAimDirectConfig>(),           KindOf<PlayerAimAdaptiveSoftAxisConfig>(),
    KindOf<PlayerAimDirectionalRailsConfig>(), KindOf<PlayerAimStrokeRailsConfig>(),
    KindOf<PlayerAimOneEuroConfig>(),          KindOf<PlayerAimProcessingChainConfig>(),
};

} // namespace

/// "PlayerAimDirectConfig" is called "Direct".
std::vector<std::string> AimProcessingChoice::Names()
{
    constexpr std::string_view before = "PlayerAim", after = "Config";
    std::vector<std::string> names;
    for (const Kind& kind : AimProcessingTypes)
    {
        const std::string name = ShortClassName(kind.Type);
        // 21 letters less 9 in front and 6 behind leave the 6 of "Direct".
        names.push_back(name.substr(before.size(), name.size() - before.size() - after.size()));
    }
    return names;
}

int AimProcessingChoice::Selected() const
{
    const IPlayerAimProcessingConfig* const present = config.AimProcessing.get();
    for (std::size_t i = 0; present && i < KindCount; i++)
        if (typeid(*present) == AimProcessingTypes[i].Type) return static_cast<int>(i);
    // Nothing set, or a type outside the table; subclasses don't match either.
    return -1;
}

void AimProcessingChoice::Select(int index)
{
    const int previous = Selected();
    if (previous == index) return;
    // Also keeps an object that was set from elsewhere.
    if (previous >= 0) aimProcessingConfigs[static_cast<std::size_t>(previous)] = config.AimProcessing;
    auto& next = aimProcessingConfigs[static_cast<std::size_t>(index)];
    if (!next) next = AimProcessingTypes[static_cast<std::size_t>(index)].Make();
    config.AimProcessing = next;
}

} // namespace KV
