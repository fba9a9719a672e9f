/*
 * Passes both requests for fresh sun shadows on to the current Graphics.
 */
#include "engine/render/RenderFeature.h"

#include "engine/render/Graphics.h"

namespace Engine
{

void CachedSunShadow::RenderAgain()
{
    Graphics::Current().RenderShadowsAgain();
}

void CachedSunShadow::RenderAgain(const Box& part)
{
    Graphics::Current().RenderShadowsAgain(part);
}

} // namespace Engine
