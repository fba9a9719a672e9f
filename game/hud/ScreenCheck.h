#pragma once

namespace Engine
{
class Assets;
}

namespace KV
{

/// Adds to the asset check: every screen of the game has a file. In the game one without is simply never seen.
void AddScreenCheck(Engine::Assets& assets);

} // namespace KV
