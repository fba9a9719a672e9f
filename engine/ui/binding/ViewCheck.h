#pragma once

namespace Engine
{

class Assets;

/// Adds to the asset check: every binding of every view and item must lead to a member of the right kind.
void AddViewCheck(Assets& assets);

} // namespace Engine
