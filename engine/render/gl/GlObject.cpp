/*
 * Creates a driver object of the given kind and, at the end of the handle, passes its name to
 * GlGraveyard instead of deleting it on the spot.
 */
#include "engine/render/gl/GlObject.h"

#include "engine/render/gl/GlGraveyard.h"

#include <GLES3/gl3.h>

namespace Engine
{

// Needs a current context. The display is noted now, for later comparison.
GlObject::GlObject(Kind kind) : display(GlGraveyard::Display()), kind(kind)
{
    switch (kind)
    {
    case Kind::Buffer:
        glGenBuffers(1, &name);
        break;
    case Kind::Texture:
        glGenTextures(1, &name);
        break;
    case Kind::VertexArray:
        glGenVertexArrays(1, &name);
        break;
    case Kind::Framebuffer:
        glGenFramebuffers(1, &name);
        break;
    case Kind::Program:
        name = glCreateProgram();
        break;
    }
}

GlObject::~GlObject()
{
    // Empty and moved-from handles have name 0 and leave nothing to free.
    if (name) GlGraveyard::Add(kind, name, display);
}

GlObject::operator bool() const
{
    return name != 0 && display == GlGraveyard::Display();
}

} // namespace Engine
