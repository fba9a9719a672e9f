#pragma once

#include "engine/core/Math.h"
#include "engine/render/TextureFormat.h"
#include "engine/render/gl/GlObject.h"

#include <array>
#include <boost/describe/enum.hpp>
#include <string_view>

namespace Engine
{

/// How a draw meets what is already in the picture.
struct DrawState
{
    enum class Blending
    {
        None,
        Alpha,
        Add,          // adds light, scaled by its opacity
        Premultiplied // colours are scaled by their opacity already
    };

    enum class Culling
    {
        Back,
        Front,
        None
    };

    Blending Blend = Blending::None;
    Culling Cull = Culling::Back;
    bool TestsDepth = true;
    bool WritesDepth = true;

    bool operator==(const DrawState&) const = default;
};

/// Sets what differs from the present state of the context; everything when that isn't known.
void ChangeDrawState(const DrawState& wanted, const DrawState* present = nullptr);

/// Which texture type a shader's sampler takes.
enum class TextureKind
{
    Flat,
    Volume,
    Shadow // compares depths
};
BOOST_DESCRIBE_ENUM(TextureKind, Flat, Volume, Shadow)

/// OpenGL's numbers for a format.
struct GlFormat
{
    unsigned Internal, Format, Type;
};

GlFormat GlFormatOf(TextureFormat format);

/// The OpenGL context of the display: knows its present state and changes only what differs. There is none while
/// drawing is off.
class GlDevice
{
public:
    static constexpr int Units = 16;

    /// Null while drawing is off.
    static GlDevice* Find();

    GlDevice();
    ~GlDevice();

    /// Frees what was dropped since the last call.
    void BeginFrame();

    bool Supports(TextureFormat format, TextureUse use) const;

    bool UseProgram(unsigned program); // true when it was the current one already
    void UseVertexArray(unsigned array);
    void UseTexture(int unit, TextureKind kind, unsigned texture);

    /// OpenGL's calls that fill a texture or set how it is read go to this one from now on.
    void ChangeTexture(TextureKind kind, unsigned texture);

    void Use(const DrawState& state, bool isMirrored = false);

    /// Draws go to this framebuffer from now on; 0 is the window.
    void UseTarget(unsigned framebuffer, int width, int height);

    /// Fills the present target, whole or as clipped.
    void Clear(Color color, bool clearsDepth);
    void ClearDepth();

    /// Clips to a box in pixels of the target, from the bottom left.
    void UseClip(int x, int y, int width, int height);
    void UseNoClip();

    /// Somebody else has used the context: no state is known any more.
    void ForgetState();

    /// Logs what OpenGL has complained about. Development builds ask after each pass.
    void CheckErrors(std::string_view pass);

private:
    bool TryRender(TextureFormat format) const;

    unsigned program = 0, vertexArray = 0, target = 0;
    std::array<unsigned, Units> textures{};
    DrawState state;
    bool isStateKnown = false, isMirrored = false, isClipped = false;
    bool rendersFloats = false, rendersSmallFloats = false;
    bool isSoftware = false; // the processor draws
};

} // namespace Engine
