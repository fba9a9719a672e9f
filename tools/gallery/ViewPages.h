#pragma once

#include "engine/render/Picture.h"

#include <filesystem>
#include <string>

namespace Gallery
{

/// A phone or another screen, and what its notches cover.
struct Screen
{
    const char* Name;
    int Width, Height;
    int TopMargin = 0, BottomMargin = 0;
};

constexpr Screen Phone{"phone", 1080, 1920}, Tall{"tall", 1080, 2400, 96, 48}, Wide{"wide", 1600, 2000};

/// Draws a view file with the sample values that stand beside it in a file .values, or in another one, in the language
/// of that code.
Engine::Picture DrawView(const std::string& path, const Screen& screen, const std::filesystem::path& values = {},
                         const std::string& language = "en");

/// Saves all pages of tools/gallery/views on all screens.
void DrawViewPages(const std::filesystem::path& folder);

} // namespace Gallery
