/*
 * Registers the services of battles: what all of them share goes into the root scope, what belongs
 * to one into that battle's own. The order in which services hear of events comes from one list of
 * names, not from the order of the calls here.
 */
#include "game/battle/InstallBattle.h"

#include "engine/data/Assets.h"
#include "game/battle/GameplayMovementAvailabilitySystem.h"
#include "game/battle/GameplayShadowCacheSystem.h"
#include "game/battle/GameplaySystem.h"
#include "game/battle/GameplayTurnTimer.h"
#include "game/battle/emoji/EmojiBubblePresenter.h"
#include "game/battle/emoji/RemoteEmojiConfigLoader.h"
#include "game/battle/revive/PlayerRevival.h"
#include "game/battle/revive/RemoteReviveConfigLoader.h"
#include "game/battle/revive/ReviveDataManager.h"

namespace KV
{

namespace
{

// Plain text, so the compiler won't notice when a class is renamed: change both together. The list
// also names services that aren't added below, so it doesn't tell what a battle contains.
// GameplayMovementAvailabilitySystem, for example, stands before EmojiSystem and hears each
// callback first.
constexpr std::string_view RegistrationOrder[] = {
    "GameplayRoster",
    "IGameplayCameraController",
    "MatchState",
    "GameplayDebugOptions",
    "OpponentTargetIndicatorViewModel",
    "GameplayMovementAvailabilitySystem",
    "GameplayTurnTimer",
    "PlayerProfileStatisticsSystem",

    // The battle mode
    "PvpAbsenceSystem",
    "PvpBattleAnalyticsCollector",
    "BattleAnalyticsCollector",
    "GameplayTutorialSystem",
    "MissionLevelAnalyticsReporter",
    "PvpLevelAnalyticsReporter",
    "LevelAnalyticsTracker",

    // Toasts
    "GameplayToastPresenter",
    "GameplayToastDetectionSystem",

    // Emoji
    "EmojiSystem",
    "EmojiBubblePresenter",
    "EmojiPickerViewModel",
    "BotEmojiSystem",

    "PlayerRevival",
    "TryShowReviveCommand",
    "GameplaySystem",
    "GameplayScreenViewModel",
};

} // namespace

void InstallBattles(Builder& root)
{
    root.Use(Assets::Current().Load<ReviveConfig>("Configs/Revive"));
    root.Add<ReviveDataManager>().As<ISavable>();
    root.Add<RemoteReviveConfigLoader>().As<IGameEntryPointLoadable>();
    root.Use(Assets::Current().Load<EmojisConfig>("Configs/Emojis"));
    root.Add<EmojiDataManager>().As<ISavable>();
    root.Add<RemoteEmojiConfigLoader>().As<IGameEntryPointLoadable>();
    // As it lives in the root, it hears a battle's callbacks after the subsystems of the battle's
    // own scope.
    root.Add<GameplayShadowCacheSystem>().As<IGameplaySubSystem>();
}

void InstallBattle(Builder& battle, GameplayRoster roster, IGameplayCameraController& camera)
{
    battle.Order(RegistrationOrder);
    battle.Use(std::move(roster));
    // Held by reference, unlike the roster, which moves in: the camera controller must outlive the
    // battle's scope.
    battle.Use(std::ref(camera));
    battle.Add<MatchState>();
    battle.Add<GameplayMovementAvailabilitySystem>().As<IGameplaySubSystem>();
    battle.Add<GameplayTurnTimer>();
    battle.Add<PlayerRevival>();
    battle.Add<GameplaySystem>();
}

void InstallEmoji(Builder& battle)
{
    battle.Add<EmojiSystem>().As<IGameplaySubSystem>();
    battle.Add<EmojiBubblePresenter>();
}

} // namespace KV
