#pragma once

#include "engine/inject/Roles.h"
#include "engine/ui/UIFrame.h"
#include "game/common/CancellationScope.h"
#include "game/levels/IPreBattle.h"
#include "game/tutorials/TutorialController.h"

namespace KV
{

class InventoryStorage;
class PlayerProjectileDataManager;
class PlayerVehicleDataManager;

/// Teaches in the menus of a campaign level while the player hasn't started its battle. It looks again after everything
/// that could open a lesson.
class MetaTutorialSystem : public Living, public IStartable, public IDisposable
{
public:
    MetaTutorialSystem(IPreBattle& preBattle, UIFrame& frame, TutorialController& tutorials,
                       PlayerVehicleDataManager& vehicles, PlayerProjectileDataManager& projectiles,
                       InventoryStorage& inventory, Scope& level)
        : preBattle(preBattle), frame(frame), tutorials(tutorials), vehicles(vehicles), projectiles(projectiles),
          inventory(inventory), room(std::make_shared<Classroom>(TutorialContext::Meta, level))
    {}

    void Start() override;
    void Dispose() override;

private:
    /// A frame later, so that all that happens at once is one reason.
    void RequestEvaluation();
    Task<> EvaluateAsync(Token token);
    bool IsWindowReady() const;

    IPreBattle& preBattle;
    UIFrame& frame;
    TutorialController& tutorials;
    PlayerVehicleDataManager& vehicles;
    PlayerProjectileDataManager& projectiles;
    InventoryStorage& inventory;
    std::shared_ptr<Classroom> room;
    std::unique_ptr<CancellationScope> lessons; // while the player may learn
    std::vector<Subscription> subscriptions;
    bool isRequested = false;
};

} // namespace KV
