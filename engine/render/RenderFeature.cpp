#include "engine/render/RenderFeature.h"

#include "engine/render/Graphics.h"

namespace Engine
{

void CachedSunShadow::RenderAgain()
{
    Graphics::Current().RenderShadowsAgain();
}

} // namespace Engine
