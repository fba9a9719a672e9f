#include "game/app/Game.h"

#include "engine/core/Errors.h"
#include "engine/data/Assets.h"
#include "engine/data/Localization.h"
#include "engine/host/Folders.h"
#include "engine/jobs/RunOnWorker.h"
#include "engine/scene/Scenes.h"
#include "game/app/GameTypes.h"

namespace KV::Skarnhold
{

namespace
{

/// All that files bring. It outlives the scenes, which show it to their end.
struct Content
{
    Content()
    {
        Files.RunElsewhere = &RunOnWorker;
        AddGameDecoders(Files);
    }

    struct GameTypes : TypeRegistry
    {
        GameTypes() { RegisterGameTypes(*this); }
    };

    GameTypes Types;
    Assets Files{Types, FindAssetFolders()};
    Localization Texts{Files};
};

} // namespace

Task<> StartGame()
{
    Application::Current().Shared<Content>();
    const auto load = Scenes::Current().LoadAdditive("Game");
    if (!load) throw KeyNotFoundError("The game's first scene is missing.");
    co_await load->Done();
    Scenes::Current().SetActive(load->GetScene());
}

} // namespace KV::Skarnhold
