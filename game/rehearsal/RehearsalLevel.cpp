/*
 * Fills the level's scope with what the battle and its entities look up there. Configs, combat,
 * aiming and save managers are the game's own, while wind, camera, shell endings and session come
 * from the rehearsal's actors. Settings flow in from the script through Play, which therefore has
 * to be set before the component wakes.
 */
#include "game/rehearsal/RehearsalLevel.h"

#include "engine/data/Assets.h"
#include "engine/data/Values.h"
#include "game/battle/InstallBattle.h"
#include "game/battle/emoji/EmojiDataManager.h"
#include "game/battle/emoji/EmojisConfig.h"
#include "game/battle/revive/ReviveDataManager.h"
#include "game/combat/InstallCombat.h"
#include "game/combat/level/LevelBounds.h"
#include "game/core/GameConfig.h"
#include "game/core/restrictions/RestrictionsProcessor.h"
#include "game/core/save/PersistenceManager.h"
#include "game/core/scenes/GameCamera.h"
#include "game/hud/toasts/GameplayToastsConfig.h"
#include "game/rehearsal/Actors.h"
#include "game/rehearsal/ScriptedEffect.h"
#include "game/rehearsal/career/CareerGame.h"

namespace KV
{

void RehearsalLevel::Configure(Builder& builder)
{
    // The values are copied before they are changed, so that the shared asset keeps its
    // restrictions for others.
    const auto gameConfig = std::make_shared<GameConfig>();
    CopyValue(TypeOf<GameConfig>(), Assets::Current().Load<GameConfig>("Configs/Game").get(), gameConfig.get());
    gameConfig->MovementAvailabilityRestrictions.clear();
    gameConfig->MovementDuringOpponentShotEnabled = Play->Script().MovementDuringShots;
    builder.Use(gameConfig);
    InstallCombatConfigs(builder);
    InstallAiming(builder, Assets::Current().Load<InputActions>("Configs/Input"));
    builder.Add<RestrictionsProcessor>();
    AddFound<LevelBounds>(builder, Object());
    builder.Add<CalmWind>().As<IWindState>();
    // The camera is found even on an inactive object, but the level must contain one.
    builder.Use(std::ref(*Object().GetInChildren<GameCamera>(Inactive::Include)));
    builder.Use(std::make_shared<ReviveConfig>());
    builder.Use(Assets::Current().Load<EmojisConfig>("Configs/Emojis"));
    builder.Use(Assets::Current().Load<GameplayToastsConfig>("Configs/Toasts"));
    // The script is const, so the scope is given a copy of its rules.
    builder.Use(auto(Play->Script().Rules));
    // Handed over by reference: the rehearsal has to outlive this scope.
    builder.Use(std::ref(*Play));

    builder.Add<CareerSaves>().As<Durabel::ISaveSource>();
    builder.Add<ReviveDataManager>().As<ISavable>();
    builder.Add<EmojiDataManager>().As<ISavable>();
    builder.Add<PersistenceManager>();

    InstallCombat(builder);
    builder.Add<ScriptedEffectProcessor>().As<IProjectileTerminalEffectProcessor>();
    // Either the caller's camera or the scripted one answers for the interface, so Camera has no
    // effect once this has run.
    if (Play->Camera)
        builder.Use(std::ref(*Play->Camera));
    else
        builder.Add<ScriptedCamera>().As<IGameplayCameraController>();
    builder.Add<WatchedCamera>();
    builder.Add<World>().As<IBattleSession, IReviveOffer, IWindTurnController, IGameplaySubSystem>();
}

} // namespace KV
