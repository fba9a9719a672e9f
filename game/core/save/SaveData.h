#pragma once

#include "game/core/save/AdFreePassSaveData.h"
#include "game/core/save/AdsSaveData.h"
#include "game/core/save/BattleRewardsSaveData.h"
#include "game/core/save/DailyChestsSaveData.h"
#include "game/core/save/EmojiSaveData.h"
#include "game/core/save/FreeHardOfferSaveData.h"
#include "game/core/save/InventorySaveData.h"
#include "game/core/save/LevelsSaveData.h"
#include "game/core/save/MissionDifficultySaveData.h"
#include "game/core/save/NoAdsOfferSaveData.h"
#include "game/core/save/PlayerProfileSaveData.h"
#include "game/core/save/PlayerProgressionSaveData.h"
#include "game/core/save/PlayerProjectilesSaveData.h"
#include "game/core/save/PlayerVehiclesSaveData.h"
#include "game/core/save/ProjectileCardsSaveData.h"
#include "game/core/save/PurchasesSaveData.h"
#include "game/core/save/PvpSaveData.h"
#include "game/core/save/ReviveSaveData.h"
#include "game/core/save/SettingsSaveData.h"
#include "game/core/save/TrustedClockSaveData.h"
#include "game/core/save/TutorialSaveData.h"
#include "saves/ISavable.h"

namespace KV
{

/// All of the player's progress, a section for each subject. This folder is the whole format: plain records, whose
/// members all start at zero, false or empty, because a file leaves out what has its initial value. What a new player
/// really begins with is the matter of the services.
///
/// Older saves lack a member that is new. Where zero, false or empty would be wrong for their players, as for a switch
/// that is on at first, it is a std::optional: see PlayerProfileSaveData::AvatarNumber.
struct SaveData
{
    SettingsSaveData Settings;
    ReviveSaveData Revive;
    InventorySaveData Inventory;
    TrustedClockSaveData TrustedClock;
    LevelsSaveData Levels;
    PlayerProgressionSaveData PlayerProgression;
    PlayerVehiclesSaveData PlayerVehicles;
    PlayerProjectilesSaveData PlayerProjectiles;
    BattleRewardsSaveData BattleRewards;
    PlayerProfileSaveData PlayerProfile;
    MissionDifficultySaveData MissionDifficulty;
    EmojiSaveData Emoji;
    PurchasesSaveData Purchases;
    AdsSaveData Ads;
    AdFreePassSaveData AdFreePass;
    NoAdsOfferSaveData NoAdsOffer;
    FreeHardOfferSaveData FreeHardOffer;
    PvpSaveData Pvp;
    ProjectileCardsSaveData ProjectileCards;
    DailyChestsSaveData DailyChests;
    TutorialSaveData Tutorial;
};

BOOST_DESCRIBE_STRUCT(SaveData, (),
                      (Settings, Revive, Inventory, TrustedClock, Levels, PlayerProgression, PlayerVehicles,
                       PlayerProjectiles, BattleRewards, PlayerProfile, MissionDifficulty, Emoji, Purchases, Ads,
                       AdFreePass, NoAdsOffer, FreeHardOffer, Pvp, ProjectileCards, DailyChests, Tutorial))

/// Owns a section.
using ISavable = Durabel::ISavable<SaveData>;

} // namespace KV
