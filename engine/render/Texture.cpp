/*
 * Holds the values of flat and volume textures and hands them to OpenGL. A flat texture gathers
 * its values in main memory until the first Prepare gives them to the driver and frees them; from
 * then on Update writes straight to the driver. A volume keeps no copy, so its uploads need a
 * device at once. Changes of filter and wrap only set a flag, which the next Prepare turns into
 * driver calls. Boxes and lengths are checked before any values are written.
 */
#include "engine/render/Texture.h"

#include "engine/core/Errors.h"
#include "engine/render/Picture.h"
#include "engine/render/gl/GlDevice.h"

#include <GLES3/gl3.h>
#include <cstring>
#include <new>
#include <string>

namespace Engine
{

namespace
{

constexpr int MostPoints = 1 << 14; // along a side

std::size_t CountPoints(IVec3 box)
{
    return static_cast<std::size_t>(box.x) * static_cast<std::size_t>(box.y) * static_cast<std::size_t>(box.z);
}

/// The box must lie in the whole and have something in it.
void CheckBox(IVec3 whole, IVec3 min, IVec3 box)
{
    for (int axis = 0; axis < 3; axis++)
    {
        if (min[axis] < 0 || min[axis] > whole[axis]) throw ArgumentOutOfRangeError("min", std::to_string(min[axis]));
        // Compared with the room that is left, as a sum of both could overflow. With 10 points and
        // a start at 4, up to 6 fit. A side of 0 passes, and both callers return early on it.
        if (box[axis] < 0 || box[axis] > whole[axis] - min[axis])
            throw ArgumentOutOfRangeError("size", std::to_string(box[axis]));
    }
}

// The length must match exactly: a box of 4 by 4 points with 4 bytes each takes 64 bytes, no more
// and no fewer.
void CheckLength(std::span<const std::byte> data, IVec3 box, TextureFormat format)
{
    if (data.size() != CountPoints(box) * static_cast<std::size_t>(PixelSize(format)))
        throw ArgumentError("The data doesn't have the size of the texture.", "data");
}

} // namespace

void Texture::SetFilter(TextureFilter value)
{
    filter = value;
    isSamplingStale = true;
}

void Texture::SetWrap(TextureWrap value)
{
    wrap = value;
    isSamplingStale = true;
}

TextureKind Texture::Kind() const
{
    return TextureKind::Flat;
}

// Flat textures pass a depth of 1, so the same limits serve both kinds.
void Texture::CheckSize(IVec3 size)
{
    const char* names[] = {"width", "height", "depth"};
    for (int axis = 0; axis < 3; axis++)
        if (size[axis] < 1 || size[axis] > MostPoints)
            throw ArgumentOutOfRangeError(names[axis], std::to_string(size[axis]));
}

bool Texture::Bind()
{
    const bool isNew = !texture;
    if (isNew)
    {
        texture = GlObject(GlObject::Kind::Texture);
        // A new texture has OpenGL's own settings, whatever was applied to the one before it.
        isSamplingStale = true;
    }
    GlDevice::Find()->ChangeTexture(Kind(), texture.Name());
    return isNew;
}

void Texture::ApplySampling()
{
    if (!std::exchange(isSamplingStale, false)) return;
    Bind();
    const unsigned target = Kind() == TextureKind::Volume ? GL_TEXTURE_3D : GL_TEXTURE_2D;
    const int near = filter == TextureFilter::Linear ? GL_LINEAR : GL_NEAREST;
    // Only shrinking can use the smaller copies. A texture without them must not ask for them, or
    // OpenGL counts it as incomplete and doesn't sample it.
    const int far = !HasMipMaps()                     ? near
                    : filter == TextureFilter::Linear ? GL_LINEAR_MIPMAP_LINEAR
                                                      : GL_NEAREST_MIPMAP_NEAREST;
    const int edge = wrap == TextureWrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(target, GL_TEXTURE_MAG_FILTER, near);
    glTexParameteri(target, GL_TEXTURE_MIN_FILTER, far);
    for (const unsigned axis : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
        glTexParameteri(target, axis, edge);
}

Texture2D::Texture2D(std::string name, int width, int height, TextureFormat format)
    : Texture(std::move(name), {width, height, 1}, format)
{
    // Before the allocation, where a negative side would turn into a huge count.
    CheckSize(size);
    // The system's zeroes cost nothing where nobody writes: most of the sheet of letters stays empty.
    waiting.reset(static_cast<std::byte*>(std::calloc(CountPoints(size), static_cast<std::size_t>(PixelSize(format)))));
    if (!waiting) throw std::bad_alloc();
}

Texture2D::Texture2D(std::string name, const Picture& picture)
    : Texture2D(std::move(name), picture.Width(), picture.Height())
{
    // The other constructor has made room for the picture in the default format, Color. The
    // smaller copies are made by the driver in Prepare.
    std::memcpy(waiting.get(), picture.Pixels().data(), picture.Pixels().size_bytes());
    hasMipMaps = true;
}

void Texture2D::Update(IVec2 min, IVec2 boxSize, std::span<const std::byte> pixels)
{
    const IVec3 box(boxSize, 1);
    CheckBox(size, IVec3(min, 0), box);
    CheckLength(pixels, box, format);
    if (pixels.empty()) return;
    if (texture)
    {
        Bind();
        const GlFormat numbers = GlFormatOf(format);
        glTexSubImage2D(GL_TEXTURE_2D, 0, min.x, min.y, box.x, box.y, numbers.Format, numbers.Type, pixels.data());
        // Only marked here, so that many updates in one frame cost a single rebuilding in Prepare.
        areMipMapsStale = hasMipMaps;
        return;
    }
    const auto pixelSize = static_cast<std::size_t>(PixelSize(format));
    const std::size_t row = static_cast<std::size_t>(box.x) * pixelSize;
    for (int y = 0; y < box.y; y++)
    {
        // Byte offset of the row in the whole picture: with 8 points to a row, 4 bytes each and
        // `min` at (2, 1), the first row goes to (1 * 8 + 2) * 4 = 40.
        const std::size_t place =
            (static_cast<std::size_t>(min.y + y) * static_cast<std::size_t>(size.x) + static_cast<std::size_t>(min.x)) *
            pixelSize;
        std::memcpy(waiting.get() + place, pixels.data() + static_cast<std::size_t>(y) * row, row);
    }
}

// The order matters: the full picture goes up first, since the smaller copies are made from it.
// Later calls find nothing waiting and do only what has become stale.
unsigned Texture2D::Prepare()
{
    if (!texture && waiting)
    {
        Bind();
        const GlFormat numbers = GlFormatOf(format);
        glTexImage2D(GL_TEXTURE_2D, 0, static_cast<int>(numbers.Internal), size.x, size.y, 0, numbers.Format,
                     numbers.Type, waiting.get());
        areMipMapsStale = hasMipMaps;
        waiting.reset();
    }
    if (!texture) return 0;
    if (std::exchange(areMipMapsStale, false))
    {
        Bind();
        glGenerateMipmap(GL_TEXTURE_2D);
    }
    ApplySampling();
    return texture.Name();
}

Texture3D::Texture3D(std::string name, IVec3 size, TextureFormat format) : Texture(std::move(name), size, format)
{
    CheckSize(size);
}

TextureKind Texture3D::Kind() const
{
    return TextureKind::Volume;
}

void Texture3D::Upload(std::span<const std::byte> data)
{
    UploadRegion(data, size, {}, size);
}

void Texture3D::UploadRegion(std::span<const std::byte> data, IVec3 fullSize, IVec3 min, IVec3 boxSize)
{
    if (fullSize != size) throw ArgumentError("The data belongs to a texture of another size.", "fullSize");
    CheckLength(data, fullSize, format);
    CheckBox(size, min, boxSize);
    // Without a device the values are dropped, not kept for later, so the caller has to upload
    // again.
    if (CountPoints(boxSize) == 0 || !GlDevice::Find()) return;
    const GlFormat numbers = GlFormatOf(format);
    // The first upload reserves room for the whole volume without filling it, even if only a box
    // follows.
    if (Bind())
        glTexImage3D(GL_TEXTURE_3D, 0, static_cast<int>(numbers.Internal), size.x, size.y, size.z, 0, numbers.Format,
                     numbers.Type, nullptr);
    // These let OpenGL pick the box out of the full data without a copy. In a volume 8 wide, a box
    // from (2, 1, 0) begins at value 1 * 8 + 2 = 10.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, size.x);
    glPixelStorei(GL_UNPACK_IMAGE_HEIGHT, size.y);
    glPixelStorei(GL_UNPACK_SKIP_PIXELS, min.x);
    glPixelStorei(GL_UNPACK_SKIP_ROWS, min.y);
    glPixelStorei(GL_UNPACK_SKIP_IMAGES, min.z);
    glTexSubImage3D(GL_TEXTURE_3D, 0, min.x, min.y, min.z, boxSize.x, boxSize.y, boxSize.z, numbers.Format,
                    numbers.Type, data.data());
    // The settings belong to the context, not to this texture: left as they are, they would make
    // later uploads, such as those of Texture2D, read from the wrong places.
    for (const unsigned setting : {GL_UNPACK_ROW_LENGTH, GL_UNPACK_IMAGE_HEIGHT, GL_UNPACK_SKIP_PIXELS,
                                   GL_UNPACK_SKIP_ROWS, GL_UNPACK_SKIP_IMAGES})
        glPixelStorei(setting, 0);
}

unsigned Texture3D::Prepare()
{
    if (!texture) return 0;
    ApplySampling();
    return texture.Name();
}

} // namespace Engine
