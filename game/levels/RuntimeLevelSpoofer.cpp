/*
 * Keeps one level id in the application's preferences and puts that level into the next setup
 * given to Spoof.
 */
#include "game/levels/RuntimeLevelSpoofer.h"

#include "engine/host/Application.h"

namespace KV
{

void RuntimeLevelSpoofer::SaveLevelSpoofScene(const std::string& id)
{
    Application::Current().Preferences().SetText(Key, id);
}

std::string RuntimeLevelSpoofer::SpoofedScene() const
{
    return Application::Current().Preferences().Text(Key);
}

void RuntimeLevelSpoofer::Spoof(ResolvedLevelSetup& setup)
{
    const std::string id = SpoofedScene();
    if (id.empty()) return;
    const auto known =
        std::ranges::find_if(levels.Configs, [&](const auto& level) { return level && level->Id() == id; });
    // An id that the catalog doesn't know gets a config made from the id alone. Wind and mode stay
    // as they were.
    setup = setup.WithLevelConfig(known == levels.Configs.end() ? std::make_shared<LevelConfig>(id) : *known);
    Application::Current().Preferences().Delete(Key);
}

} // namespace KV
