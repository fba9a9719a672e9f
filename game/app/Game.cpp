/*
 * Starts the game inside a running application: it creates the shared content, sets mixer and
 * default font from its files, then loads the first scene and makes it active. Sound and font come
 * first, so that the scene finds them in place. A scene that can't be found ends the start with an
 * error.
 */
#include "game/app/Game.h"

#include "engine/audio/Sounds.h"
#include "engine/core/Errors.h"
#include "engine/data/Assets.h"
#include "engine/data/Localization.h"
#include "engine/debug/DebugPanel.h"
#include "engine/host/Folders.h"
#include "engine/jobs/RunOnWorker.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/text/Font.h"
#include "game/app/GameTypes.h"
#include "partners/GameServer.h"
#include "partners/StoreService.h"

namespace KV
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

    // The order matters: Files is built from Types and Texts from Files, and they are destroyed in
    // reverse.
    GameTypes Types;
    Assets Files{Types, FindAssetFolders()};
    Localization Texts{Files};
};

} // namespace

Task<> StartGame(Scope::Install install)
{
    Content& content = Application::Current().Shared<Content>();
    Sounds::Current().Mixer = content.Files.Load<AudioMixer>("Configs/AudioMixer");
    Font::SetDefault(content.Files.Load<Font>("Fonts/Text"));
    DebugPanel::Current().HoldsScript = true; // until all is loaded
    (void)Partners::StoreService::Current();
    (void)Partners::GameServer::Internal();
    const auto load = Scenes::Current().LoadAdditive(
        "Game", {.Install = [install = std::move(install)](ScopeComponent&, Builder& builder) {
            if (install) install(builder);
        }});
    if (!load) throw KeyNotFoundError("The game's first scene is missing.");
    // The scene becomes active only after its loading is done.
    co_await load->Done();
    Scenes::Current().SetActive(load->GetScene());
}

} // namespace KV
