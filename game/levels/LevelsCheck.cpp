/*
 * Adds a rule to the asset check that compares the campaign's configuration with the level scenes.
 * The configuration is validated first, and only a valid one is held against the scenes, setup by
 * setup. Findings are reported at the progression asset, not thrown.
 */
#include "game/levels/LevelsCheck.h"

#include "engine/data/Assets.h"
#include "engine/scene/TemplateFile.h"
#include "game/combat/level/LevelConfigurator.h"
#include "game/levels/LevelsProgressionConfig.h"

#include <fmt/format.h>

namespace KV
{

std::size_t CountOpponentPlaces(Assets& assets, const LevelConfig& level)
{
    std::size_t places = 0;
    if (const auto scene = assets.Find<SceneFile>("Scenes/" + level.Id()))
        scene->EachPart([&](const TypeInfo& type, void* part, const std::string&) {
            // The type must be exactly this one, which is what makes the cast from void* right.
            if (&type == &TypeOf<LevelConfigurator>())
                places = static_cast<const LevelConfigurator*>(part)->OpponentSpawns().size();
        });
    return places;
}

namespace
{

void CheckLevels(Assets& assets)
{
    const auto progression = assets.Find<LevelsProgressionConfig>("Configs/LevelsProgression");
    const auto catalog = assets.Find<LevelsConfig>("Configs/Levels");
    if (!progression || !catalog) return; // a folder that is checked by itself, not the game
    try
    {
        progression->ValidateConfiguration(*catalog);
    }
    catch (const Error& error)
    {
        // Stops here, since checkSetup dereferences LevelConfig and only a passed validation rules
        // out null.
        return assets.ReportAt(*progression, {}, error.Sentence());
    }

    const auto checkSetup = [&](const LevelSetup& setup, const char* list, const std::string& name) {
        const std::size_t places = CountOpponentPlaces(assets, *setup.LevelConfig);
        // Three pools with two places are reported; two pools with three places are fine. Without
        // a scene there are 0 places, so any valid setup is reported.
        if (setup.OpponentPools.size() > places)
            assets.ReportAt(*progression, list,
                            fmt::format("Level {} has {} opponents, but \"Scenes/{}\" has places for {}", name,
                                        setup.OpponentPools.size(), setup.LevelConfig->Id(), places));
    };
    for (const auto& [number, setup] : progression->NumberedLevels)
        checkSetup(setup, "NumberedLevels", std::to_string(number));
    for (const auto& entry : progression->RandomLevels)
        checkSetup(entry.Setup, "RandomLevels", fmt::format("\"{}\"", entry.StableId));
}

} // namespace

void AddLevelsCheck(Assets& assets)
{
    assets.AddRule(&CheckLevels);
}

} // namespace KV
