#include "engine/ui/Sprite.h"

namespace Engine
{

Sprite::Sprite(std::string name, std::shared_ptr<Engine::Texture> texture)
    : Asset(std::move(name)), Texture(std::move(texture)), Size(IVec2(Texture->Width(), Texture->Height()))
{}

} // namespace Engine
