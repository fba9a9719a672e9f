#include "game/hud/LoadScreens.h"

#include "game/core/version/AppVersionProvider.h"

namespace KV
{

GameLoadScreenViewModel::GameLoadScreenViewModel() : Version(AppVersionProvider::Version()) {}

void GameLoadScreenViewModel::OnEnabled()
{
    WhileEnabled(Progress.Subscribe([this] { Version.Set(AppVersionProvider::Version()); }));
}

} // namespace KV
