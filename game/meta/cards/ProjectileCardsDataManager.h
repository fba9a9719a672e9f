#pragma once

#include "game/core/MetaChangeNotifications.h"
#include "game/core/save/SaveData.h"

namespace KV
{

/// The cards that the player has for each projectile and hasn't spent. It saves nothing by itself: who changes them
/// does.
class ProjectileCardsDataManager : public Living, public ISavable, public MetaChangeNotifications
{
public:
    /// Whether cards were switched on when the save was written.
    bool IsActivated() const { return data.Activated; }

    /// On switching on, every line may get its one-time help again.
    void SetActivated(bool value);

    /// Of the settings to which the one-time help belongs. Another one forgets who has had it.
    int TopUpRevision() const { return data.TopUpRevision; }

    void SetTopUpRevision(int value);

    /// 0 for whatever never had any.
    int GetStock(std::string_view projectileId) const;
    void SetStock(std::string_view projectileId, int stock);

    bool IsCatchUpGranted(std::string_view projectileId) const;
    void MarkCatchUpGranted(std::string_view projectileId);

    void ResetProgress();

    void Load(const SaveData& save) override;

    void Save(SaveData& save) override { save.ProjectileCards = data; }

private:
    void ForgetCatchUps();

    ProjectileCardsSaveData data;
};

} // namespace KV
