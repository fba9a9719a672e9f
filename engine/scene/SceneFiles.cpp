/*
 * Tracks the files that scenes brought in and releases those no longer needed. An unloaded scene's
 * list moves from needed to left, and ReleaseOthers, which a load calls at its end, works that
 * off.
 */
#include "engine/scene/SceneFiles.h"

#include "engine/data/AssetFile.h"
#include "engine/host/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/TemplateFile.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <set>

namespace Engine
{

SceneFiles& SceneFiles::Current()
{
    return Application::Current().Shared<SceneFiles>();
}

SceneFiles::SceneFiles()
    : unloaded(Scenes::Current().Unloaded.Subscribe([this](const Scene& scene) {
          if (const auto gone = needed.extract(scene)) std::ranges::move(gone.mapped(), std::back_inserter(left));
      }))
{}

void SceneFiles::ReleaseOthers()
{
    std::set<std::string> known; // needed, or met before
    for (const auto& [scene, files] : needed)
        known.insert(files.begin(), files.end());
    // Of duplicates the first stays, so a file still stands behind those it needs: [tex, a] and
    // [tex, b] become [tex, a, b].
    std::erase_if(left, [&](const std::string& file) { return !known.insert(file).second; });
    std::vector<std::string> held;
    // Backwards, so that a file goes before those it needs. What is still held is tried again next
    // time.
    for (std::string& file : left | std::views::reverse)
        if (!AssetFile::Release(Assets::Current(), file, TypeOf<TemplateFile>())) held.push_back(std::move(file));
    std::ranges::reverse(held);
    left = std::move(held);
}

} // namespace Engine
