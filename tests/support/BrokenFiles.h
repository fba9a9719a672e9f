#pragma once

#include <filesystem>

namespace Engine
{
class Assets;
}

/// Checks all assets, with files that are broken on purpose among them: the first line of each says what the check has
/// to find there. Nothing may be found in the others.
void ExpectFaultsAsWritten(Engine::Assets& assets, const std::filesystem::path& brokenFiles);
