/*
 * Registers what aiming needs: input and the aiming profile once in the root, and the controls
 * themselves in the scope of the player's vehicle. Most of those are plain classes that the scope
 * builds; the preview's view is a scene component, so it is copied from a template.
 */
#include "engine/data/Assets.h"
#include "game/battle/InstallBattle.h"
#include "game/battle/aim/PlayerAimFeedbackSystem.h"
#include "game/battle/aim/PlayerAimInputSystem.h"
#include "game/battle/aim/PlayerTrajectoryPreviewSystem.h"
#include "game/battle/aim/QuasiBallisticAimingProfile.h"
#include "game/battle/aim/processing/PlayerAimAdaptiveSoftAxisHandler.h"
#include "game/battle/aim/processing/PlayerAimDirectHandler.h"
#include "game/battle/aim/processing/PlayerAimDirectionalRailsHandler.h"
#include "game/battle/aim/processing/PlayerAimOneEuroHandler.h"
#include "game/battle/aim/processing/PlayerAimStrokeRailsHandler.h"
#include "game/battle/input/PlayerProjectileInputController.h"

namespace KV
{

void InstallAiming(Builder& root, std::shared_ptr<InputActions> actions)
{
    root.Add<PlayerInputsProvider>().With(std::move(actions));
    root.Add<QuasiBallisticAimingProfile>()
        .With(Assets::Current().Load<QuasiBallisticAimingProfileConfig>("Configs/AimingProfile"))
        .As<IAimingProfile>();
}

static void AddPreviewView(Builder& vehicle, const Template<Component>& model)
{
    // The template is captured by value because the copy is made later, when a scope exists to
    // make it in, and this function's arguments may be gone by then.
    vehicle.Make<PlayerTrajectoryPreviewView>([model](Scope& scope) -> PlayerTrajectoryPreviewView& {
        SceneObject& owner = scope.Get<GameEntityScope>().Object();
        // The copy hangs below the vehicle's object, so it moves with it, and takes its services
        // from the vehicle's scope.
        const Ref<Component> copy = Instantiate(model, {.Parent = &owner, .Services = &scope});
        auto* view = copy->Get<PlayerTrajectoryPreviewView>();
        // A template without the view is a mistake in the data. It fails here, with the object
        // named, instead of as a null reference later.
        if (!view) ThrowNotFound(copy->Object(), typeid(PlayerTrajectoryPreviewView));
        return *view;
    });
}

void ConfigurePlayerControls(Builder& vehicle, const GameConfig& gameConfig)
{
    // This interface, ICombatActionFactory and IProjectileInputController are what
    // VehicleFireSystem asks for. Registering the player's versions here puts the trigger of a
    // shared system into the player's hands.
    vehicle.Add<PlayerVehicleInputController>().As<IVehicleInputController>();
    vehicle.Add<CombatActionFactory>().As<ICombatActionFactory>();
    vehicle.Add<PlayerProjectileInputController>().As<IProjectileInputController>();
    vehicle.Add<PlayerAimState>();
    vehicle.Add<PlayerAimAcceleration>();
    vehicle.Add<PlayerAimDirectHandler>().As<IPlayerAimProcessingHandler>();
    vehicle.Add<PlayerAimAdaptiveSoftAxisHandler>().As<IPlayerAimProcessingHandler>();
    vehicle.Add<PlayerAimDirectionalRailsHandler>().As<IPlayerAimProcessingHandler>();
    vehicle.Add<PlayerAimStrokeRailsHandler>().As<IPlayerAimProcessingHandler>();
    vehicle.Add<PlayerAimOneEuroHandler>().As<IPlayerAimProcessingHandler>();
    vehicle.Add<PlayerAimInputProcessor>();
    vehicle.Add<PlayerAimReleaseStabilizer>();
    AddPreviewView(vehicle, gameConfig.PlayerTrajectoryPreviewPrefab);
    vehicle.Add<PlayerAimInputSystem>();
    vehicle.Add<PlayerAimFeedbackSystem>();
    vehicle.Add<PlayerTrajectoryPreviewSystem>();
}

} // namespace KV
