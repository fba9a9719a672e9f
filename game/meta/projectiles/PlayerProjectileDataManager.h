#pragma once

#include "game/core/MetaChangeNotifications.h"
#include "game/core/save/SaveData.h"
#include "game/meta/projectiles/PlayerProjectileData.h"

namespace KV
{

/// The player's projectiles. Their values have been announced when it tells of a change. It saves nothing by itself:
/// who changes them does. An id outside the catalogue is a KeyNotFoundError, but those that answer with a bool say
/// false.
class PlayerProjectileDataManager : public Living, public ISavable, public MetaChangeNotifications
{
public:
    explicit PlayerProjectileDataManager(MetaProgressionConfigProvider& settings);

    /// All kinds, in the order of the catalogue.
    const std::vector<std::unique_ptr<PlayerProjectileData>>& Data() const { return data; }

    PlayerProjectileData& Get(std::string_view id) const;

    /// Null when there is none.
    PlayerProjectileData* TryGet(std::string_view id) const;

    bool IsOwned(std::string_view id) const;

    /// False when the player has it already.
    bool GrantOwnership(std::string_view id);

    /// Shows one that can be obtained from now on.
    bool Reveal(std::string_view id);

    /// The player has looked at it.
    bool MarkSeen(std::string_view id);

    /// Whether there is a next step, and who pays it, is asked before.
    void ApplyUpgrade(std::string_view id);

    /// Once the publisher's figures are known.
    void Reconcile();

    /// Back to what a new player has.
    void ResetProgress();

    void Load(const SaveData& data) override;
    void Save(SaveData& data) override;

private:
    using Progress = OrderedMap<std::string, ProjectileProgressSaveData>;

    void Load(Progress saved, bool isNewPlayer);
    void Publish();

    MetaProgressionConfigProvider& settings;
    std::vector<std::unique_ptr<PlayerProjectileData>> data;
    Progress unknownProjectiles; // of other versions of the game, saved as they came
    Subscription publishing;     // the first of all who listen to Changed
};

} // namespace KV
