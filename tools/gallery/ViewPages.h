#pragma once

#include "engine/render/Picture.h"

#include <filesystem>
#include <string>
#include <vector>

namespace Gallery
{

/// A phone or another screen, and what its notches cover.
struct Screen
{
    const char* Name;
    int Width, Height;
    int TopMargin = 0, BottomMargin = 0;

    std::string Size() const { return std::to_string(Width) + "x" + std::to_string(Height); }
};

constexpr Screen Phone{"phone", 1080, 1920}, Tall{"tall", 1080, 2400, 96, 48}, Wide{"wide", 1600, 2000};

/// Wide screens decide by their height how large things are.
constexpr float MatchHeightOf(const Screen& screen)
{
    return screen.Width * 16 > screen.Height * 9 ? 1.f : 0.f;
}

/// A view file, with the sample values that stand beside it in a file .values, or with others.
struct ViewChoice
{
    std::string Path;
    std::filesystem::path Values = {};
    std::string Language = "en";
};

/// Those of the game's assets, and that of the pages.
std::vector<std::filesystem::path> ViewFolders();

Engine::Picture DrawView(const ViewChoice& view, const Screen& screen);

/// In a window, until it is closed.
void PlayView(const ViewChoice& view);

/// Saves all pages of tools/gallery/views on all screens, and prints what a frame of each takes.
void DrawViewPages(const std::filesystem::path& folder);

} // namespace Gallery
