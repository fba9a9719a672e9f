#pragma once

#include "game/levels/ResolvedLevelSetup.h"

namespace KV
{

/// For developers: sends the next load to a level of their own, whatever the campaign says, also after a new start of
/// the game. It holds for one load.
class RuntimeLevelSpoofer
{
public:
    explicit RuntimeLevelSpoofer(const LevelsConfig& levels) : levels(levels) {}

    /// Any scene, whether the campaign knows it or not. An empty text takes the wish back.
    void SaveLevelSpoofScene(const std::string& id);

    /// Empty when there is no wish.
    std::string SpoofedScene() const;

    void Spoof(ResolvedLevelSetup& setup);

private:
    static constexpr const char* Key = "EditorSpoofLevel";

    const LevelsConfig& levels;
};

} // namespace KV
