/*
 * Makes the tutorials known to the program: their types to the registry, and their services to the
 * builders of the root, the level and the battle. The controller belongs to the root, so what it
 * knows of completed lessons outlasts a single level. The systems that start lessons are added for
 * each level or battle, and work with the services found there.
 */
#include "game/tutorials/InstallTutorials.h"

#include "engine/data/Assets.h"
#include "game/tutorials/GameplayTutorialSystem.h"
#include "game/tutorials/MetaTutorialSystem.h"
#include "game/tutorials/RemoteTutorialsConfigLoader.h"
#include "game/tutorials/TutorialRestrictions.h"
#include "game/tutorials/controls/GenericControl.h"
#include "game/tutorials/controls/Guidance.h"
#include "game/tutorials/flows/FSMFlowController.h"
#include "game/tutorials/flows/FlowSteps.h"
#include "game/tutorials/lessons/AimTutorial.h"
#include "game/tutorials/lessons/BattleTutorials.h"
#include "game/tutorials/lessons/HangarTutorials.h"
#include "game/tutorials/lessons/StrokeDemonstration.h"

namespace KV
{

void RegisterTutorialTypes(TypeRegistry& types)
{
    // GetFault returns an empty text for a good config and a message otherwise, for example when
    // two lessons share an id.
    types.Add<TutorialsConfig>().Check(&TutorialsConfig::GetFault);
    types.Add<IsTutorialActiveRestriction>();
    types.Add<IsTutorialCompletedRestriction>();
    types.Add<GenericControl>();
    types.Add<ButtonControl>();
    types.Add<TutorialFadeScreen>();
    types.Add<FSMFlowController>();
    types.Add<ExampleTutorialFlowController>();
    // Besides the config, this is the one type here that brings a check of its own.
    types.Add<ControlsAction>().Check(&ControlsAction::GetFault);
    types.Add<ShowControl>();
    types.Add<HideControl>();
    types.Add<HighlightControl>();
    types.Add<WaitForControlAction>();
    types.Add<ClearControlsGroups>();
    types.Add<ShowFadeScreen>();
    types.Add<HideFadeScreen>();
    types.Add<TrackTutorialStep>();
    types.Add<StringFormatAction>();
    types.Add<ControlIsActive>();
    types.Add<AimTutorialScreenViewModel>();
    types.Add<AimTutorialScreen>();
    types.Add<StrokeDemonstration>();
    types.Add<AimTutorial>();
    types.Add<MoveForwardTutorial>();
    types.Add<WeaponSelectionTutorial>();
    types.Add<VehicleUpgradeTutorial>();
    types.Add<ProjectileUpgradeTutorial>();
    types.Add<EquipTutorial>();
}

void InstallTutorials(Builder& root)
{
    // One config for all: the remote loader writes new restrictions into it, and the controller
    // reads them when it looks for the next lesson.
    root.Use(Assets::Current().Load<TutorialsConfig>("Configs/Tutorials"));
    // As an ISavable it carries the ids of completed lessons into the save and back.
    root.Add<TutorialController>().As<ISavable>();
    root.Add<RemoteTutorialsConfigLoader>().As<IGameEntryPointLoadable>();
    // Each restriction type registered above has its processor here. The type holds the data, and
    // the processor gives the answer.
    root.Add<IsTutorialActiveRestrictionProcessor>().As<IRestrictionProcessor>();
    root.Add<IsTutorialCompletedRestrictionProcessor>().As<IRestrictionProcessor>();
}

void InstallMenuTutorials(Builder& level)
{
    level.Add<MenuGuide>();
    level.Add<MetaTutorialSystem>();
}

void InstallBattleTutorials(Builder& battle)
{
    // The interface matters: it is what carries the preparation, its cancellation and the outcome
    // of the battle to the system.
    battle.Add<GameplayTutorialSystem>().As<IGameplaySubSystem>();
}

} // namespace KV
