#pragma once

#include "engine/core/Math.h"

#include <cstddef>
#include <filesystem>
#include <span>
#include <vector>

namespace Engine
{

/// Colours in memory, row by row from the bottom left: the content of a PNG file, or a finished frame.
class Picture
{
public:
    Picture() = default;
    Picture(int width, int height, Color32 color = {});

    /// Reads a PNG file's content. Throws InvalidDataError.
    static Picture FromPng(std::span<const std::byte> file);

    std::vector<std::byte> ToPng() const;
    void Save(const std::filesystem::path& file) const;

    int Width() const { return width; }

    int Height() const { return height; }

    Color32& At(int x, int y) { return pixels[PlaceOf(x, y)]; }

    Color32 At(int x, int y) const { return pixels[PlaceOf(x, y)]; }

    std::span<Color32> Pixels() { return pixels; }

    std::span<const Color32> Pixels() const { return pixels; }

    /// The mean colour of the box from (x, y), as far as it lies in the picture.
    Color Average(int x, int y, int boxWidth, int boxHeight) const;

    /// How many pixels differ from those of the other picture by more than `tolerance` in a channel. All, if the sizes
    /// differ.
    int CountDifferent(const Picture& other, int tolerance = 0) const;

private:
    std::size_t PlaceOf(int x, int y) const;

    int width = 0, height = 0;
    std::vector<Color32> pixels;
};

/// Puts pictures of one size together in rows, the first one at the bottom left.
Picture Arrange(std::span<const Picture> pictures, int columns);

} // namespace Engine
