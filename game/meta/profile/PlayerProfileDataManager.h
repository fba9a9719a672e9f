#pragma once

#include "engine/core/Observable.h"
#include "engine/core/Subscription.h"
#include "game/core/AvatarConfig.h"
#include "game/core/save/SaveData.h"

namespace KV
{

class PlayerProfileConfig : public Asset
{
public:
    std::string DefaultNameFormat = "Player#{0}"; // what others call a player without a name of his own
    std::string DefaultDisplayName = "You";       // and what he sees; "@Profile/You" is translated
    int MaxNameLength = 16;

    static void Mark(Marks<PlayerProfileConfig>& marks) { marks[&PlayerProfileConfig::MaxNameLength].AtLeast(1); }

private:
    BOOST_DESCRIBE_CLASS(PlayerProfileConfig, (Asset), (DefaultNameFormat, DefaultDisplayName, MaxNameLength), (), ())
};

/// The player's public face and his record. It saves nothing by itself: who changes it does.
class PlayerProfileDataManager : public Living, public ISavable
{
public:
    PlayerProfileDataManager(std::shared_ptr<PlayerProfileConfig> config, std::shared_ptr<AvatarsConfig> avatars);

    /// What the player sees as his name.
    const ReadOnly<std::string>& Name() const { return name; }

    /// What others see.
    const std::string& PublicName() const { return HasCustomName() ? customName : generatedName; }

    bool HasCustomName() const { return !customName.empty(); }

    int MaxNameLength() const { return config->MaxNameLength; }

    /// White space at both ends doesn't count.
    bool IsValidName(std::string_view value) const;

    /// Entering the default one takes his own away. False when it isn't valid.
    bool TrySetName(std::string_view value);

    const ReadOnly<std::shared_ptr<AvatarConfig>>& Avatar() const { return avatar; }

    int AvatarNumber() const { return avatarNumber; }

    /// False when there is none of that id.
    bool TrySetAvatar(std::string_view id);

    const ReadOnly<int>& Wins() const { return wins; }

    const ReadOnly<int>& Losses() const { return losses; }

    const ReadOnly<int>& CurrentWinStreak() const { return currentWinStreak; }

    const ReadOnly<int>& LongestWinStreak() const { return longestWinStreak; }

    const ReadOnly<int>& Shots() const { return shots; }

    const ReadOnly<int>& Hits() const { return hits; }

    /// From 0 to 100.
    const ReadOnly<float>& AccuracyPercent() const { return accuracyPercent; }

    void RecordBattleResult(bool isWin);
    void RecordShot(bool isHit);

    /// A shot that was recorded as a miss has hit after all.
    void RecordLateShotHit();

    void Load(const SaveData& data) override;
    void Save(SaveData& data) override;

private:
    std::string CreateDefaultName() const;
    void SetAvatar(const std::shared_ptr<AvatarConfig>& next);
    std::string DefaultDisplayName() const;
    void RefreshName();
    void RefreshAccuracy();

    std::shared_ptr<PlayerProfileConfig> config;
    std::shared_ptr<AvatarsConfig> avatars;
    std::string customName, generatedName;
    int avatarNumber = 0;
    Observable<std::string> name;
    Observable<std::shared_ptr<AvatarConfig>> avatar;
    Observable<int> wins{0}, losses{0}, currentWinStreak{0}, longestWinStreak{0}, shots{0}, hits{0};
    Observable<float> accuracyPercent{0};
    Subscription languageChanged;
};

} // namespace KV
