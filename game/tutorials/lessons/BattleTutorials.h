#pragma once

#include "engine/ui/UIFrame.h"
#include "game/battle/GameplayRoster.h"
#include "game/hud/IViewFactory.h"
#include "game/tutorials/GameplayTutorialSystem.h"
#include "game/tutorials/controls/Guidance.h"

namespace KV
{

/// A lesson in a battle. It asks for one touch on the HUD whenever the player could do just that; meanwhile he simply
/// plays.
class BattleTutorial : public TutorialFlow
{
public:
    Task<LessonEnd> TeachAsync(Token token) override;

protected:
    void Use(UIFrame& frame, IViewFactory& views, GameplayRoster& roster, GameplayTutorialSystem& battle);

    /// Asked in each frame; nothing while there is more to do.
    virtual std::optional<LessonEnd> Check() = 0;

    virtual GuidedTouch Touch() const = 0;

    bool IsGuiding() const { return guidance != nullptr; }

    /// Null once it is gone.
    template <class T>
    T* OfPlayer() const
    {
        return KV::TryResolve<T>(Ref<GameEntityScope>(roster->Player()));
    }

private:
    Task<LessonEnd> GuideAsync(Token token);
    void Follow();

    UIFrame* frame = nullptr;
    IViewFactory* views = nullptr;
    GameplayRoster* roster = nullptr;
    GameplayTutorialSystem* battle = nullptr;
    std::unique_ptr<Guidance> guidance;
    Subscription aimLock;

    BOOST_DESCRIBE_CLASS(BattleTutorial, (TutorialFlow), (), (), ())
};

/// Ends when the player has driven a little, in as many touches as he likes.
class MoveForwardTutorial : public BattleTutorial
{
public:
    void Construct(UIFrame& frame, IViewFactory& views, GameplayRoster& roster, GameplayTutorialSystem& battle)
    {
        Use(frame, views, roster, battle);
    }

protected:
    std::optional<LessonEnd> Check() override;

    GuidedTouch Touch() const override
    {
        return {.Control = moveForwardControlId, .Settings = highlightSettings, .HasFade = false};
    }

private:
    std::string moveForwardControlId = "Button_MoveForward";
    HighlightSettings highlightSettings;
    // In ticks, all touches together.
    std::int64_t pushed = 0; // the throttle was held while he was asked to
    std::int64_t driven = 0; // the vehicle rolled by it

    BOOST_DESCRIBE_CLASS(MoveForwardTutorial, (BattleTutorial), (), (), (moveForwardControlId, highlightSettings))
};

/// Ends when another projectile is chosen. It shows it among the others.
class WeaponSelectionTutorial : public BattleTutorial
{
public:
    void Construct(UIFrame& frame, IViewFactory& views, GameplayRoster& roster, GameplayTutorialSystem& battle,
                   TutorialController& tutorials)
    {
        Use(frame, views, roster, battle);
        this->tutorials = &tutorials;
    }

protected:
    std::optional<LessonEnd> Check() override;
    GuidedTouch Touch() const override;

private:
    std::string weaponButtonPrefix = "Weapon_";
    std::string projectileId = "Volley";
    std::string prerequisiteTutorialId = "EquipTutorial";
    HighlightSettings highlightSettings;
    TutorialController* tutorials = nullptr;

    BOOST_DESCRIBE_CLASS(WeaponSelectionTutorial, (BattleTutorial), (), (),
                         (weaponButtonPrefix, projectileId, prerequisiteTutorialId, highlightSettings))
};

} // namespace KV
