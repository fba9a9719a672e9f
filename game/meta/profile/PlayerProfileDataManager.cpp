/*
 * Holds the player's name, avatar and battle record and moves them to and from the save data. An
 * empty customName means that he has no name of his own: he then sees the default text, and others
 * see generatedName. Each change of a source value is followed by a refresh of what depends on it,
 * the shown name or the accuracy.
 */
#include "game/meta/profile/PlayerProfileDataManager.h"

#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/data/Localization.h"
#include "game/common/CountOne.h"

namespace KV
{

// CreateDefaultName reads config, so config must stay declared before generatedName in the class.
PlayerProfileDataManager::PlayerProfileDataManager(std::shared_ptr<PlayerProfileConfig> config,
                                                   std::shared_ptr<AvatarsConfig> avatars)
    : config(std::move(config)), avatars(std::move(avatars)), generatedName(CreateDefaultName())
{
    // Without a Localization the name is still set below, but doesn't follow a change of language.
    if (Localization* const texts = Localization::Find())
        languageChanged = texts->Changed.Subscribe([this] { RefreshName(); });
    // The member is meant here, as the parameter of the same name has been moved from.
    SetAvatar(this->avatars->PickRandom());
    RefreshName();
}

std::string PlayerProfileDataManager::CreateDefaultName() const
{
    return FillPattern(config->DefaultNameFormat, Random::Current().Range(100'000, 1'000'000));
}

bool PlayerProfileDataManager::IsValidName(std::string_view value) const
{
    const std::string_view trimmed = Trim(value);
    // Length counts UTF-16 units, so an emoji that needs a surrogate pair counts as 2, and a limit
    // of 16 admits eight of them.
    return !trimmed.empty() && !HasControlCharacters(trimmed) && std::ssize(ToUtf16(trimmed)) <= MaxNameLength();
}

bool PlayerProfileDataManager::TrySetName(std::string_view value)
{
    if (!IsValidName(value)) return false;
    const std::string_view trimmed = Trim(value);
    // Compared with the default in the present language: "you" matches "You" and clears the custom
    // name. Otherwise the trimmed text is stored.
    customName = EqualsIgnoringCase(trimmed, DefaultDisplayName()) ? "" : trimmed;
    RefreshName();
    return true;
}

std::string PlayerProfileDataManager::DefaultDisplayName() const
{
    const std::string& text = config->DefaultDisplayName;
    // A leading "@" marks a localization key; other text is shown as it stands.
    return text.starts_with('@') ? LocalizedString(text).ToText() : text;
}

void PlayerProfileDataManager::RefreshName()
{
    name.Set(HasCustomName() ? customName : DefaultDisplayName());
}

bool PlayerProfileDataManager::TrySetAvatar(std::string_view id)
{
    const auto found = avatars->TryGet(id);
    if (!found) return false;
    SetAvatar(found);
    return true;
}

void PlayerProfileDataManager::SetAvatar(const std::shared_ptr<AvatarConfig>& next)
{
    // Set before the avatar, so that those notified by it read the matching number.
    avatarNumber = avatars->GetNumber(next);
    avatar.Set(next);
}

void PlayerProfileDataManager::RecordBattleResult(bool isWin)
{
    // A loss ends the current streak but leaves the longest: win, win, loss, win gives 1 and 2.
    if (!isWin)
    {
        CountOne(losses);
        currentWinStreak.Set(0);
        return;
    }
    CountOne(wins);
    CountOne(currentWinStreak);
    longestWinStreak.Set(std::max(longestWinStreak.Value(), currentWinStreak.Value()));
}

void PlayerProfileDataManager::RecordShot(bool isHit)
{
    CountOne(shots);
    if (isHit) CountOne(hits);
    RefreshAccuracy();
}

void PlayerProfileDataManager::RecordLateShotHit()
{
    // The shot itself is already counted: with 3 shots and 1 hit, accuracy goes from 33.3 to 66.7.
    CountOne(hits);
    RefreshAccuracy();
}

void PlayerProfileDataManager::RefreshAccuracy()
{
    const auto part = static_cast<float>(hits.Value()), whole = static_cast<float>(shots.Value());
    // Without shots the accuracy is 0 rather than a division by zero.
    accuracyPercent.Set(whole >= 1 ? part * 100 / whole : 0);
}

void PlayerProfileDataManager::Load(const SaveData& data)
{
    const PlayerProfileSaveData& saved = data.PlayerProfile;
    customName = saved.Name.value_or("");
    generatedName = saved.GeneratedName.empty() ? CreateDefaultName() : saved.GeneratedName;
    RefreshName();

    // A missing or unknown avatar is replaced by a random one with its own number. Otherwise the
    // saved number replaces the one that TrySetAvatar has just set, if there is one.
    if (saved.AvatarId.empty() || !TrySetAvatar(saved.AvatarId))
        SetAvatar(avatars->PickRandom());
    else
        avatarNumber = saved.AvatarNumber.value_or(avatarNumber);

    wins.Set(saved.Wins);
    losses.Set(saved.Losses);
    currentWinStreak.Set(saved.CurrentWinStreak);
    longestWinStreak.Set(saved.LongestWinStreak);
    shots.Set(saved.Shots);
    hits.Set(saved.Hits);
    RefreshAccuracy();
}

void PlayerProfileDataManager::Save(SaveData& data)
{
    PlayerProfileSaveData& saved = data.PlayerProfile;
    // Cleared first, so that a name given up earlier doesn't linger in the save.
    saved = {};
    if (HasCustomName()) saved.Name = customName;
    saved.GeneratedName = generatedName;
    if (avatar.Value()) saved.AvatarId = avatar.Value()->Id();
    saved.AvatarNumber = avatarNumber;
    saved.Wins = wins.Value();
    saved.Losses = losses.Value();
    saved.CurrentWinStreak = currentWinStreak.Value();
    saved.LongestWinStreak = longestWinStreak.Value();
    saved.Shots = shots.Value();
    saved.Hits = hits.Value();
}

} // namespace KV
