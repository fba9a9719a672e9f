/*
 * Keeps the one counter behind the cooldown: MarkUsed sets it to zero, MarkGameStarted raises it,
 * and CanUse compares it with the config.
 */
#pragma once

#include "game/battle/revive/ReviveConfig.h"
#include "game/core/save/SaveData.h"

namespace KV
{

/// Counts the campaign battles since the last revive.
class ReviveDataManager : public Living, public ISavable
{
public:
    explicit ReviveDataManager(const ReviveConfig& config) : config(config) {}

    /// The cooldown is over.
    bool CanUse() const;

    void MarkGameStarted();

    void MarkUsed() { gamesSinceRevive = 0; }

    const std::optional<int>& GamesSinceRevive() const { return gamesSinceRevive; }

    void Load(const SaveData& data) override { gamesSinceRevive = data.Revive.GamesSinceRevive; }

    void Save(SaveData& data) override { data.Revive.GamesSinceRevive = gamesSinceRevive; }

private:
    const ReviveConfig& config;
    // Empty until the first revive, which differs from 0: that means no game has started since the
    // last one.
    std::optional<int> gamesSinceRevive;
};

} // namespace KV
