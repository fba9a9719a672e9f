#pragma once

#include <boost/describe/enum.hpp>

namespace Engine
{

/// What a texture keeps for each of its points.
enum class TextureFormat
{
    Color,   // red, green, blue, opacity in 8 bits each, as pictures have them; shaders see light
    Rgba8,   // four plain numbers from 0 to 1
    R8,      // one such number
    Rgba16F, // four 16-bit floats
    Rg16F,   // two
    Rgb11F,  // three small positive floats in 32 bits: light without opacity
    Depth
};
BOOST_DESCRIBE_ENUM(TextureFormat, Color, Rgba8, R8, Rgba16F, Rg16F, Rgb11F, Depth)

/// What a device may or may not be able to do with a format.
enum class TextureUse
{
    Sample,
    Render,
    Blend
};

enum class TextureFilter
{
    Nearest,
    Linear
};
BOOST_DESCRIBE_ENUM(TextureFilter, Nearest, Linear)

enum class TextureWrap
{
    Clamp,
    Repeat
};
BOOST_DESCRIBE_ENUM(TextureWrap, Clamp, Repeat)

/// Bytes for each point.
int PixelSize(TextureFormat format);

/// Whether this device can. With drawing off it can do everything.
bool Supports(TextureFormat format, TextureUse use);

/// How many values a Texture3D may have along each side on this device.
int MostVolumeSize();

} // namespace Engine
