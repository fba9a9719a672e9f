#pragma once

namespace Engine
{

/// Made for developers and testers, not for players.
#ifdef HOUSE_RELEASE
constexpr bool IsDevelopmentBuild = false;
#else
constexpr bool IsDevelopmentBuild = true;
#endif

} // namespace Engine
