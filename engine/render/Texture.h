#pragma once

#include "engine/core/Math.h"
#include "engine/data/Asset.h"
#include "engine/render/TextureFormat.h"
#include "engine/render/gl/GlObject.h"

#include <cstddef>
#include <cstdlib>
#include <memory>
#include <span>

namespace Engine
{

enum class TextureKind;
class Picture;

/// A picture that shaders read. (0, 0) is the bottom left of all of them, loaded or drawn.
class Texture : public Asset
{
public:
    int Width() const { return size.x; }

    int Height() const { return size.y; }

    IVec3 Size() const { return size; }

    TextureFormat Format() const { return format; }

    /// Smaller copies for drawing from afar.
    virtual bool HasMipMaps() const { return false; }

    TextureFilter Filter() const { return filter; }

    TextureWrap Wrap() const { return wrap; }

    void SetFilter(TextureFilter value);
    void SetWrap(TextureWrap value);

    /// For drawing: OpenGL's number of the texture, made and filled by now; 0 while there is nothing to show. Asked on
    /// the main thread, while there is a device.
    virtual unsigned Prepare() = 0;

    virtual TextureKind Kind() const;

protected:
    Texture(std::string name, IVec3 size, TextureFormat format) : Asset(std::move(name)), size(size), format(format) {}

    static void CheckSize(IVec3 size);

    /// Makes the driver's texture if there is none in this display, and binds it for changes.
    bool Bind(); // true when it was made
    void ApplySampling();

    GlObject texture;
    IVec3 size;
    TextureFormat format;
    TextureFilter filter = TextureFilter::Linear;
    TextureWrap wrap = TextureWrap::Clamp;
    bool isSamplingStale = true;

private:
    BOOST_DESCRIBE_CLASS(Texture, (Asset), (), (), ())
};

/// A flat picture, from a PNG file or filled by code.
class Texture2D final : public Texture
{
public:
    /// Clear until it is filled.
    Texture2D(std::string name, int width, int height, TextureFormat format = TextureFormat::Color);

    /// With smaller copies for drawing from afar.
    Texture2D(std::string name, const Picture& picture);

    /// Replaces the box from `min`; `pixels` are its rows from the bottom, without gaps.
    void Update(IVec2 min, IVec2 boxSize, std::span<const std::byte> pixels);

    bool HasMipMaps() const override { return hasMipMaps; }

    unsigned Prepare() override;

private:
    struct Free
    {
        void operator()(std::byte* bytes) const { std::free(bytes); }
    };

    std::unique_ptr<std::byte[], Free> waiting; // everything, until the driver has it
    bool hasMipMaps = false, areMipMapsStale = false;

    BOOST_DESCRIBE_CLASS(Texture2D, (Texture), (), (), ())
};

/// Values in space, such as light, that shaders read between their points. Never smaller copies.
class Texture3D final : public Texture
{
public:
    Texture3D(std::string name, IVec3 size, TextureFormat format);

    /// All values, x fastest, then y, then z.
    void Upload(std::span<const std::byte> data);

    /// Takes the box from `min` straight out of `data`, which holds the values of the whole texture.
    void UploadRegion(std::span<const std::byte> data, IVec3 fullSize, IVec3 min, IVec3 boxSize);

    TextureKind Kind() const override;
    unsigned Prepare() override;
};

} // namespace Engine
