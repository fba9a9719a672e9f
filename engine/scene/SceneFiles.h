#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Scene.h"

#include <string>
#include <unordered_map>
#include <vector>

namespace Engine
{

/// Knows which files each loaded scene has needed. Those of a scene that has gone are forgotten once the next one
/// stands, so that nothing is read again that both need.
class SceneFiles
{
public:
    static SceneFiles& Current();

    SceneFiles();

    /// Each file behind those that it needs.
    void Note(const Scene& scene, std::vector<std::string> files) { needed[scene] = std::move(files); }

    /// Forgets what only scenes needed that have gone, but for what somebody still holds.
    void ReleaseOthers();

private:
    std::unordered_map<Scene, std::vector<std::string>> needed;
    std::vector<std::string> left; // by scenes that have gone
    Subscription unloaded;
};

} // namespace Engine
