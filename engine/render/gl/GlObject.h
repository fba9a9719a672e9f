#pragma once

#include <utility>

namespace Engine
{

/// Something that the graphics driver keeps for us, freed with this handle: at the start of a later frame, so any
/// thread may drop it. It dies with the display, and then tests false.
class GlObject
{
public:
    enum class Kind
    {
        Buffer,
        Texture,
        VertexArray,
        Framebuffer,
        Program
    };

    GlObject() = default;

    explicit GlObject(Kind kind);

    GlObject(GlObject&& other) noexcept : name(std::exchange(other.name, 0)), display(other.display), kind(other.kind)
    {}

    GlObject& operator=(GlObject&& other) noexcept
    {
        std::swap(name, other.name);
        std::swap(display, other.display);
        std::swap(kind, other.kind);
        return *this;
    }

    ~GlObject();

    /// Exists in the present display.
    explicit operator bool() const;

    /// OpenGL's number for it.
    unsigned Name() const { return name; }

private:
    unsigned name = 0;
    int display = 0;
    Kind kind = Kind::Buffer;
};

} // namespace Engine
