#pragma once

#include "engine/core/Math.h"
#include "engine/render/Material.h"
#include "engine/render/RendererSettings.h"
#include "engine/render/shader/BuiltInShaders.h"
#include "engine/scene/Component.h"

#include <memory>
#include <vector>

namespace Engine
{

class DrawList;

/// Base of all components that show something in the world.
class Renderer : public Component
{
public:
    /// Shared with others; the shape is drawn once with each. Without any it is drawn with the default one.
    std::vector<std::shared_ptr<Material>> Materials;

    RendererSettings Settings;

    /// Its shadow is drawn once and kept until CachedSunShadow::RenderAgain. For what doesn't move.
    bool StaticShadowCaster = false;

    /// The first material, as a copy that this renderer alone uses from now on.
    Material& OwnMaterial();

    /// Around everything that it draws.
    virtual Box WorldBounds() const = 0;

    /// There is something to draw.
    virtual bool HasContent() const { return true; }

    void OnEnabled() override;
    void OnDisabled() override;

protected:
    friend class DrawList;
    friend class Graphics;
    friend class SunShadows;

    /// Of the material that serves when there is none.
    virtual BuiltInShader DefaultShader() const { return BuiltInShader::Lit; }

    /// Adds its shape to what one camera, or the sun, is about to draw.
    virtual void AddTo(DrawList& list) = 0;

    /// Differs when the shape in the world has changed: for the shadows of what moves.
    virtual std::uint64_t ShapeVersion() const = 0;

private:
    std::shared_ptr<Material> own;
    int place = -1; // in the list of Graphics
    bool isFaultLogged = false;

    // Of one that doesn't move: what the shadow map shows of it. Version 0 is nothing.
    std::uint64_t shadowVersion = 0;
    Box shadowBounds;

    BOOST_DESCRIBE_CLASS(Renderer, (Component), (Materials, Settings, StaticShadowCaster), (), ())
};

} // namespace Engine
