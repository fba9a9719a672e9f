#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/GameplayRoster.h"
#include "game/battle/cameras/CameraRig.h"
#include "game/common/CancellationScope.h"
#include "game/levels/IBattleParticipants.h"
#include "game/levels/ResolvedLevelSetup.h"
#include "voxels/VoxelsContainer.h"

namespace Engine
{
class UIFrame;
}

namespace KV
{

class ExplosiveDetonationQueue;
class GameCamera;
class GameConfig;
class GameplaySystem;
class ILevelSceneProvider;
class LevelConfigurator;
class OpponentEntityFactory;
class PlayerInputsProvider;
class PlayerProfileDataManager;
class PlayerProjectileDataManager;
class PlayerVehicleDataManager;
class PlayerVehicleFactory;
class ProjectileFactory;
class ScenesManager;
class SpawnPoint;

/// Makes a battle of a level that has just been loaded: camera, vehicles, and the battle itself, which waits until
/// somebody runs it. Until then the player's vehicle follows what he does in the menus; from then on it stays as it is.
class LevelEntryPoint : public Living, public IInitializable, public IStartable, public IDisposable
{
public:
    LevelEntryPoint(ScopeComponent& level, const ResolvedLevelSetup& setup, const LevelConfigurator& spawnPoints,
                    const GameConfig& gameConfig, PlayerInputsProvider& playerInputs,
                    PlayerVehicleFactory& playerVehicleFactory, OpponentEntityFactory& opponentEntityFactory,
                    IBattleParticipants& participants, ScenesManager& scenes, ILevelSceneProvider& levelScenes,
                    PlayerVehicleDataManager& vehicles, PlayerProjectileDataManager& projectiles,
                    const PlayerProfileDataManager& profile, ProjectileFactory& projectileFactory,
                    ExplosiveDetonationQueue& explosives, GameCamera& gameCamera, UIFrame& uiFrame);

    /// There is a battle that can be run.
    bool IsRuntimeReady() const { return static_cast<bool>(battle); }

    /// Who fights. Another vehicle before the start makes a new one.
    const GameplayRoster& Roster() const { return roster; }

    /// Plays the battle, from its first preparation to its end. Once: later calls do nothing.
    Task<> RunGameplayAsync(Token token);

    /// Gives the player's vehicle what it has got in the menus, and replaces it when he has chosen another one. True
    /// when something was different.
    bool RefreshPlayerSetup() { return SynchronizePlayer(true); }

    /// Opponents look at the player's place, upright.
    static Vec3 GetOpponentAimForward(const SpawnPoint& opponent, const SpawnPoint& player);

    void Initialize() override;
    void Start() override;
    void Dispose() override;

private:
    void CreateRuntime();
    VehicleScope& CreatePlayer();
    GameEntityScope& CreateOpponent(std::size_t place, const OpponentEntitySetup& setup);
    void PreloadProjectiles(const GameEntityScope& entity);
    void CreateBattle();
    bool SynchronizePlayer(bool mayReplaceVehicle);
    void UpdatePlayer();
    void ReplacePlayer();
    Task<> RunBattleAsync(GameplaySystem& gameplay, Token token);
    Task<> WaitForVisualsAsync(Token token);

    ScopeComponent& level;
    const ResolvedLevelSetup& setup;
    const LevelConfigurator& spawnPoints;
    const GameConfig& gameConfig;
    PlayerInputsProvider& playerInputs;
    PlayerVehicleFactory& playerVehicleFactory;
    OpponentEntityFactory& opponentEntityFactory;
    IBattleParticipants& participants;
    ScenesManager& scenes;
    ILevelSceneProvider& levelScenes;
    PlayerVehicleDataManager& vehicles;
    PlayerProjectileDataManager& projectiles;
    const PlayerProfileDataManager& profile;
    ProjectileFactory& projectileFactory;
    ExplosiveDetonationQueue& explosives;
    GameCamera& gameCamera;
    UIFrame& uiFrame;

    std::vector<Subscription> subscriptions;
    PlayerVehicleSetup playerSetup; // what the player's vehicle was made of
    GameplayRoster roster{{}, {}};
    std::vector<Ref<Cindrel::VoxelsContainer>> visuals; // all that the vehicles are made of
    Ref<CameraRig> camera;
    Ref<Scope> battle;
    bool isCommitted = false;
    CancellationScope lifetime;
};

} // namespace KV
