/*
 * Enters a renderer in Graphics while it is enabled, and gives it a first material of its own on
 * request.
 */
#include "engine/render/Renderer.h"

#include "engine/render/Graphics.h"

namespace Engine
{

Material& Renderer::OwnMaterial()
{
    if (Materials.empty()) Materials.emplace_back();
    if (!Materials.front()) Materials.front() = Graphics::Current().Plain(DefaultShader());
    // A first material that was put in since the last call differs from `own`, so it is copied
    // anew.
    if (!own || Materials.front() != own)
        Materials.front() = own = Materials.front()->Copy(Materials.front()->Name() + " (" + Name() + ")");
    return *own;
}

void Renderer::OnEnabled()
{
    Graphics::Current().Add(*this);
}

void Renderer::OnDisabled()
{
    Graphics::Current().Remove(*this);
}

} // namespace Engine
