/*
 * Leads the player through one shot by showing an example aim and letting only shots near it pass.
 * GuideAsync begins, follows or ends the example each frame, depending on whether the player can
 * aim, until a shot is fired. Then it waits for the launch, the end of the shot and a completed
 * level. The subscriptions in example hold the reference aim, the locks and the shot constraint,
 * and that list being empty means that no example is running.
 */
#include "game/tutorials/lessons/AimTutorial.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "game/battle/VehicleFireSystem.h"
#include "game/battle/aim/PlayerAimInputSystem.h"
#include "game/battle/aim/PlayerTrajectoryPreviewView.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/battle/input/AimDragScreenControl.h"
#include "game/battle/input/PlayerVehicleInputController.h"
#include "game/combat/entities/EntityTarget.h"
#include "game/combat/shots/ShootingConfig.h"
#include "game/hud/GameplayScreen.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/levels/LevelsDataManager.h"

namespace KV
{

void AimTutorial::Construct(GameplayRoster& roster, GameplayTutorialSystem& battle, LevelsDataManager& levels,
                            TutorialController& tutorials, UIFrame& frame, IViewFactory& views,
                            const ShootingConfig& shooting)
{
    this->roster = &roster;
    this->battle = &battle;
    this->levels = &levels;
    this->tutorials = &tutorials;
    this->frame = &frame;
    this->views = &views;
    this->shooting = &shooting;
}

Task<LessonEnd> AimTutorial::TeachAsync(Token token)
{
    return Finally(GuideAsync(std::move(token)), [self = Ref(*this)] {
        if (self) self->EndExample();
    });
}

Task<LessonEnd> AimTutorial::GuideAsync(Token token)
{
    TrackOnce("010_tutorial_started");
    // The wait starts before the loop, so a shot fired during any of its frames is caught.
    const Task<ShotOperation> nextShot = OfPlayer<VehicleFireSystem>().WaitForNextShotAsync(token);
    while (!nextShot.IsDone())
    {
        if (battle->IsBattleDecided()) co_return LessonEnd::Failed;
        // Losing the aim drops the example, and a later frame begins a new one. A frame that
        // begins one successfully goes on to FollowExample at once, since the middle condition is
        // then false.
        if (!CanAim())
            EndExample();
        else if (example.empty() && !TryBeginExample())
        {
            Log::Error("Aim tutorial target cannot be reached within the configured aim limits.", this);
            co_return LessonEnd::Failed;
        }
        else
            FollowExample();
        co_await NextFrame(token);
    }
    // The loop can end with the example still on, and its locks would then last through the shot
    // and the waits below.
    EndExample();

    const ShotOperation shot = co_await nextShot;
    co_await Abandonable(shot.LaunchStarted, token);
    TrackOnce("040_shot_fired");
    co_await Abandonable(shot.Completion, token);
    co_await WaitUntil([this] { return levels->CompletedCount().Value() > 0; }, token);
    TrackOnce("050_level_completed");
    co_return LessonEnd::Completed;
}

bool AimTutorial::CanAim() const
{
    // The cast gives null for any other screen and for none, so opening something else over the
    // battle ends the example.
    const auto* screen = dynamic_cast<GameplayScreen*>(frame->Current());
    return screen && screen->IsInteractable() && OfPlayer<PlayerAimState>().IsArmed().Value();
}

bool AimTutorial::TryBeginExample()
{
    const auto target = std::ranges::find_if(roster->Opponents(), [](const auto& each) { return IsAlive(each); });
    if (target == roster->Opponents().end()) return false;
    const Vec3 point = (*target)->Resolve<EntityTarget>().AimPoint()->Position();
    const VehicleAimTargetSolution solution = OfPlayer<VehicleAimSystem>().SolveTarget(point, 1);
    // Tested before anything is locked or shown, so a refusal leaves nothing to undo; GuideAsync
    // then fails the lesson.
    if (!solution.HasSolution || !solution.IsInRange || !solution.IsWithinAimLimits) return false;

    auto& aim = OfPlayer<PlayerAimState>();
    // The tolerance comes from the member, so room gained in an earlier example carries over to
    // this one.
    reference = {solution.Angles, solution.BallisticSolution, solution.Wind, angleTolerance};
    aim.SetReferenceAim(reference);
    example.push_back(Subscription([aim = Ref(aim)] {
        if (aim) aim->ClearReferenceAim();
    }));
    example.push_back(OfPlayer<PlayerVehicleInputController>().MovementLock.Acquire());
    example.push_back(OfPlayer<Armament>().SelectionLock.Acquire());
    // The constraint uses this object, so its subscription belongs in example, which ends with the
    // lesson at the latest.
    example.push_back(OfPlayer<PlayerAimInputSystem>().AddShotConstraint(
        [this](const VehicleAimSnapshot& snapshot) { return JudgeShot(snapshot.Angles); },
        PlayerAimRejectionResponse::RestoreTurnStartAim));
    return true;
}

bool AimTutorial::JudgeShot(const VehicleAimAngles& angles)
{
    const bool isNear = reference.IsWithinRange(angles);
    // More than a test: a shot that is near enough first has the player's aim set to the
    // reference, so what is shown and what is aimed agree exactly.
    if (isNear) AimAsShown();
    return isNear;
}

void AimTutorial::AimAsShown()
{
    const VehicleAimSnapshot shown = OfPlayer<VehicleAimSystem>().CreateSnapshot(reference.Angles);
    OfPlayer<PlayerAimState>().Update(shown);
    OfPlayer<PlayerVehicleInputController>().SetTrajectory(shown.Trajectory);
}

void AimTutorial::FollowExample()
{
    const auto& aim = OfPlayer<PlayerAimState>();
    const VehicleAimAngles angles = aim.Current().Value().Angles;
    const bool isAiming = aim.IsPreviewActive().Value(), isOnTarget = reference.IsWithinRange(angles);
    const bool isReady = aim.ShotPreparationProgress().Value() >= 1;
    // True only in the frame in which the player lets go. It stands before the updates of wasReady
    // and slide, so GiveMoreRoom judges by their values from the frame before.
    if (std::exchange(wasAiming, isAiming) && !isAiming) GiveMoreRoom();
    wasReady = isReady;
    slide = frame->Current()->Object().GetInChildren<AimDragScreenControl>(Inactive::Include)->Slide();
    OfPlayer<PlayerTrajectoryPreviewView>().SetCurrentHighlighted(isOnTarget && isReady);
    // The angle still missing, divided by the sensitivity, is the drag that would close it: 10 at
    // a sensitivity of 20 gives a stroke of 0.5.
    hint->Stroke.Set({DeltaAngle(angles.Yaw, reference.Angles.Yaw) / shooting->YawSensitivity,
                      DeltaAngle(angles.Pitch, reference.Angles.Pitch) / shooting->PitchSensitivity});
    ShowHint(!isAiming);
    if (isAiming) TrackOnce("020_aim_started");
    if (isAiming && isOnTarget) TrackOnce("030_aim_on_target");
}

void AimTutorial::GiveMoreRoom()
{
    constexpr float slip = 0.018f; // heights of the canvas
    // The factor is chosen first, then applied to the running reference and copied to the member.
    // From a tolerance of 2, a slide above slip gives 4, a short one with the shot ready 2.4, and
    // a short one too early leaves 2.
    angleTolerance = reference.AngleTolerance *= Length(slide) > slip ? 2 : wasReady ? 1.2f : 1;
}

void AimTutorial::EndExample()
{
    ShowHint(false);
    // Otherwise the first frame of the next example would look like letting go and widen the
    // tolerance.
    wasAiming = false;
    // The old list dies within this line, so the locks and the constraint are gone before the
    // preview is touched. An empty one means there was no example to end.
    if (std::exchange(example, {}).empty()) return;
    // Only tried, since this also runs as the lesson's cleanup, when the player's view may no
    // longer be there.
    if (auto* preview = TryResolve<PlayerTrajectoryPreviewView>(Ref<GameEntityScope>(roster->Player())))
        preview->SetCurrentHighlighted(false);
}

void AimTutorial::ShowHint(bool isWanted)
{
    // Called each frame while the example runs, so only a change gets past this line.
    if (std::exchange(isHintShown, isWanted) == isWanted) return;
    // Showing may create the screen, while hiding only looks for one that exists.
    if (isWanted)
        Forget(frame->Show(FindOrCreate<AimTutorialScreen>(*frame, *views), hint), this);
    else if (auto* screen = frame->Find<AimTutorialScreen>())
        Forget(frame->Hide(*screen, Transition::None), this);
}

void AimTutorial::TrackOnce(std::string_view step)
{
    // The guiding loop gets here frame after frame; the list makes sure that each step is reported
    // once for this lesson object.
    if (std::ranges::find(trackedSteps, step) != trackedSteps.end()) return;
    trackedSteps.emplace_back(step);
    tutorials->TrackTutorialStep(step);
}

} // namespace KV
