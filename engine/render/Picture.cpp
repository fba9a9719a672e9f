/*
 * Keeps pictures in memory, converts them from and to PNG, and measures and combines them. Rows
 * run from the bottom up here but from the top down in PNG files, so both conversions hand libpng
 * a negative row length. Access by coordinates goes through PlaceOf, which checks them.
 */
#include "engine/render/Picture.h"

#include "engine/core/Errors.h"
#include "engine/core/Files.h"

#include <algorithm>
#include <cstdlib>
#include <fmt/format.h>
#include <png.h>

namespace Engine
{

namespace
{

// About 268 million pixels, so that a pixel count fits into an int; at four bytes each that is 1
// GiB.
constexpr int MostPixels = 1 << 28;

/// libpng's simple interface, whose messages become our errors.
struct PngImage : png_image
{
    PngImage() : png_image{} { version = PNG_IMAGE_VERSION; }

    // Also runs when Check throws, so libpng's memory is freed on failure, too.
    ~PngImage() { png_image_free(this); }

    PngImage(const PngImage&) = delete;
    PngImage& operator=(const PngImage&) = delete;

    void Check(int result) const
    {
        if (!result) throw InvalidDataError(fmt::format("This is no readable PNG picture: {}.", message));
    }
};

} // namespace

Picture::Picture(int width, int height, Color32 color) : width(width), height(height)
{
    if (width < 0) throw ArgumentOutOfRangeError("width", std::to_string(width));
    // Divides because the product could overflow: 65536 × 65536 doesn't fit into an int, but 2^28
    // / 65536 = 4096 shows that the height is too great. A width of 0 skips the division.
    if (height < 0 || (width > 0 && height > MostPixels / width))
        throw ArgumentOutOfRangeError("height", std::to_string(height));
    pixels.assign(static_cast<std::size_t>(width) * static_cast<std::size_t>(height), color);
}

Picture Picture::FromPng(std::span<const std::byte> file)
{
    PngImage image;
    image.Check(png_image_begin_read_from_memory(&image, file.data(), file.size()));
    // Stands before the casts to int and before memory is taken for the pixels, since the header
    // may claim any size. The 1 avoids a division by zero.
    if (image.width > MostPixels / std::max(image.height, 1u)) throw InvalidDataError("The PNG picture is too large.");
    image.format = PNG_FORMAT_RGBA;
    Picture picture(static_cast<int>(image.width), static_cast<int>(image.height));
    // For a width of 100 this is -400: the first row in memory is the lowest of the picture.
    const int bottomUp = -picture.width * 4;
    image.Check(png_image_finish_read(&image, nullptr, picture.pixels.data(), bottomUp, nullptr));
    return picture;
}

std::vector<std::byte> Picture::ToPng() const
{
    PngImage image;
    image.width = static_cast<unsigned>(width);
    image.height = static_cast<unsigned>(height);
    image.format = PNG_FORMAT_RGBA;
    const int bottomUp = -width * 4;
    // An upper bound for the file. Writing puts the true length into `size`, and the vector is cut
    // to it afterwards.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::vector<std::byte> file(size);
    image.Check(png_image_write_to_memory(&image, file.data(), &size, 0, pixels.data(), bottomUp, nullptr));
    file.resize(size);
    return file;
}

void Picture::Save(const std::filesystem::path& file) const
{
    const std::vector<std::byte> png = ToPng();
    WriteFile(file, {reinterpret_cast<const char*>(png.data()), png.size()});
}

Color Picture::Average(int x, int y, int boxWidth, int boxHeight) const
{
    // Clips the box to the picture: x = -2 with a box width of 5 leaves columns 0 to 2. The mean
    // counts only the pixels that remain.
    const int left = std::max(x, 0), right = std::min(x + boxWidth, width);
    const int bottom = std::max(y, 0), top = std::min(y + boxHeight, height);
    Color sum{0, 0, 0, 0};
    for (int row = bottom; row < top; row++)
        for (int column = left; column < right; column++)
            sum = sum + ToColor(At(column, row));
    // A box wholly outside gives zero in all channels instead of a division by zero.
    return left < right && bottom < top ? sum * (1.f / static_cast<float>((right - left) * (top - bottom))) : sum;
}

int Picture::CountDifferent(const Picture& other, int tolerance) const
{
    if (width != other.width || height != other.height)
        return static_cast<int>(std::max(pixels.size(), other.pixels.size()));
    int different = 0;
    for (std::size_t i = 0; i < pixels.size(); i++)
    {
        const Color32 a = pixels[i], b = other.pixels[i];
        const int most = std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b), std::abs(a.a - b.a)});
        if (most > tolerance) different++;
    }
    return different;
}

std::size_t Picture::PlaceOf(int x, int y) const
{
    // Each coordinate is checked by itself, because x = width would otherwise land on the next
    // row's first pixel.
    if (x < 0 || x >= width) throw ArgumentOutOfRangeError("x", std::to_string(x));
    if (y < 0 || y >= height) throw ArgumentOutOfRangeError("y", std::to_string(y));
    return static_cast<std::size_t>(y) * static_cast<std::size_t>(width) + static_cast<std::size_t>(x);
}

Picture Arrange(std::span<const Picture> pictures, int columns)
{
    if (pictures.empty()) return {};
    const int count = static_cast<int>(pictures.size()), width = pictures[0].Width(), height = pictures[0].Height();
    // Rounds the rows up: 5 pictures in 2 columns need (5 + 1) / 2 = 3. Cells without a picture
    // keep the default colour.
    Picture all(width * columns, height * ((count + columns - 1) / columns));
    for (int i = 0; i < count; i++)
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++)
                all.At(i % columns * width + x, i / columns * height + y) = pictures[i].At(x, y);
    return all;
}

} // namespace Engine
