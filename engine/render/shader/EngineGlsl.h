#pragma once

#include "engine/render/shader/ShaderText.h"

#include <boost/describe/enum.hpp>
#include <string>

namespace Engine
{

/// What a surface can be on; each kind has a vertex shader of its own.
enum class VertexKind
{
    Mesh,
    Voxels, // a mesh of merged voxel faces, whose seams are closed
    Cubes,
    Billboards,
    Ribbons,
    Canvas,
    Count
};
BOOST_DESCRIBE_ENUM(VertexKind, Mesh, Voxels, Cubes, Billboards, Ribbons, Canvas)

/// Attribute places that all vertex shaders share.
enum VertexAttribute
{
    PositionAttribute,
    NormalAttribute,
    ColorAttribute,
    CoordinatesAttribute,
    ShapeAttribute, // of canvases; or the size of a particle
    StyleAttribute  // of canvases; or the rotation of a particle
};

struct GlslPair
{
    std::string Vertex, Fragment;
};

/// The whole text of a surface shader on one kind of vertices. Compilers report places in the shader's own text as
/// string 1, in its light file as string 2.
GlslPair SurfaceGlsl(const ShaderText& text, VertexKind kind);

/// The same for a full-screen pass.
GlslPair PassGlsl(const ShaderText& text, const ShaderText::Pass& pass);

} // namespace Engine
