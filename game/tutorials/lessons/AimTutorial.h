#pragma once

#include "engine/ui/UIFrame.h"
#include "game/battle/GameplayRoster.h"
#include "game/battle/aim/PlayerAimState.h"
#include "game/hud/IViewFactory.h"
#include "game/tutorials/GameplayTutorialSystem.h"

namespace KV
{

class LevelsDataManager;
class ShootingConfig;

/// A hand that shows a stroke.
class AimTutorialScreenViewModel : public ViewModel
{
public:
    Observable<Vec2> Stroke; // in heights of the canvas

    BOOST_DESCRIBE_CLASS(AimTutorialScreenViewModel, (ViewModel), (Stroke), (), ())
};

class AimTutorialScreen : public Panel<AimTutorialScreenViewModel>
{};

/// Teaches to aim and to fire: an arc that hits is drawn, and who copies it well enough fires it. Each refused stroke
/// gives the next one twice the room. A finger that only presses has still to learn that it must slide, and gets hardly
/// any, but nobody stays here for good. It is completed with the first level that the player wins.
class AimTutorial : public TutorialFlow
{
public:
    void Construct(GameplayRoster& roster, GameplayTutorialSystem& battle, LevelsDataManager& levels,
                   TutorialController& tutorials, UIFrame& frame, IViewFactory& views, const ShootingConfig& shooting);

    Task<LessonEnd> TeachAsync(Token token) override;

private:
    Task<LessonEnd> GuideAsync(Token token);

    /// The HUD is in front, and the player has a shot.
    bool CanAim() const;

    /// False when there is nobody whom a shot would hit.
    bool TryBeginExample();
    void FollowExample();

    /// After a stroke that didn't fire.
    void GiveMoreRoom();
    void EndExample();
    void ShowHint(bool isWanted);

    /// Lets a stroke fire that was near enough.
    bool JudgeShot(const VehicleAimAngles& angles);

    /// Whoever is near enough fires the arc that he was shown, or a green line might miss.
    void AimAsShown();
    void TrackOnce(std::string_view step);

    template <class T>
    T& OfPlayer() const
    {
        return roster->Player()->Resolve<T>();
    }

    GameplayRoster* roster = nullptr;
    GameplayTutorialSystem* battle = nullptr;
    LevelsDataManager* levels = nullptr;
    TutorialController* tutorials = nullptr;
    UIFrame* frame = nullptr;
    IViewFactory* views = nullptr;
    const ShootingConfig* shooting = nullptr;

    float angleTolerance = 1; // degrees
    PlayerAimReference reference;
    std::vector<Subscription> example; // what is held back and shown while he has still to copy the arc
    std::shared_ptr<AimTutorialScreenViewModel> hint = std::make_shared<AimTutorialScreenViewModel>();
    bool isHintShown = false;
    bool wasAiming = false, wasReady = false; // in the last frame
    Vec2 slide;                               // of the finger until then: the barrel ignores its first step
    std::vector<std::string> trackedSteps;

    BOOST_DESCRIBE_CLASS(AimTutorial, (TutorialFlow), (), (), (angleTolerance))
};

} // namespace KV
