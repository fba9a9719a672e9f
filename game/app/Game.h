#pragma once

#include "engine/host/Application.h"
#include "engine/inject/Builder.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// The game in the running application: its types, its assets, and its first scene, whose GameScope does all the rest.
///
///     Application application(Settings::ForPlayer("skarnhold", given));
///     StartGame();
///     application.Run();
///
/// Ends once the root scope stands and the load screen is about to come. An error names what prevents the start.
/// `install` adds services to the root scope: for tests and tools.
Task<> StartGame(Scope::Install install = {});

} // namespace KV
