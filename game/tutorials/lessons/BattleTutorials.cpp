/*
 * Runs a battle lesson as a loop over frames. Each pass first makes sure that the battle is
 * undecided and the player is there, then asks the lesson whether it has ended, and last puts the
 * guidance up or takes it down. So a check sees the guidance as the frame before left it.
 */
#include "game/tutorials/lessons/BattleTutorials.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Clock.h"
#include "game/battle/aim/PlayerAimInputSystem.h"
#include "game/battle/drive/TankController.h"
#include "game/battle/input/PlayerVehicleInputController.h"
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/shots/Armament.h"
#include "game/hud/GameplayScreen.h"

namespace KV
{

void BattleTutorial::Use(UIFrame& frame, IViewFactory& views, GameplayRoster& roster, GameplayTutorialSystem& battle)
{
    this->frame = &frame;
    this->views = &views;
    this->roster = &roster;
    this->battle = &battle;
}

Task<LessonEnd> BattleTutorial::TeachAsync(Token token)
{
    return Finally(GuideAsync(std::move(token)), [self = Ref(*this)] {
        if (!self) return;
        // Both are members and would outlast the loop: the guidance would stay on the HUD and the
        // aim would stay locked.
        self->guidance.reset();
        self->aimLock.Reset();
    });
}

Task<LessonEnd> BattleTutorial::GuideAsync(Token token)
{
    while (true)
    {
        if (battle->IsBattleDecided() || !roster->Player()) co_return LessonEnd::Failed;
        if (const auto end = Check()) co_return *end;
        Follow();
        co_await NextFrame(token);
    }
}

void BattleTutorial::Follow()
{
    const GuidedTouch touch = Touch();
    const auto* screen = dynamic_cast<GameplayScreen*>(frame->Current());
    const bool canTouch = screen && screen->IsInteractable() && Guidance::IsReachable(touch.Control);
    // Acts only when the answer changes, so while the guidance stands, a different result of
    // Touch() isn't taken up.
    if (canTouch == IsGuiding()) return;
    guidance = canTouch ? std::make_unique<Guidance>(*frame, *views, touch) : nullptr;
    auto* aim = OfPlayer<PlayerAimInputSystem>();
    aimLock = canTouch && aim ? aim->AimLock.Acquire() : Subscription();
}

std::optional<LessonEnd> MoveForwardTutorial::Check()
{
    constexpr double enough = 0.4, longest = 2; // seconds
    const auto* tank = OfPlayer<TankController>();
    const auto* controls = OfPlayer<PlayerVehicleInputController>();
    if (!tank || !controls) return LessonEnd::Failed;
    const TankMotionState& motion = tank->MotionState();
    const std::int64_t frame = Clock::ToTicks(Clock::Current().Delta());
    // Driving counts with or without guidance, pushing only under it, and neither sum ever starts
    // again.
    if (motion.IsGrounded && motion.EffectiveThrottle > 0 && motion.NormalizedLongitudinalSpeed > 0) driven += frame;
    if (IsGuiding() && controls->Move().y > 0) pushed += frame;
    // With frames of 0.02 s, about 20 that roll complete the lesson, and about 100 that only push
    // end it as failed. If both limits are reached in one frame, this order makes it completed.
    if (driven >= Clock::ToTicks(enough)) return LessonEnd::Completed;
    if (pushed >= Clock::ToTicks(longest)) return LessonEnd::Failed; // no fuel, or frozen, or against a wall
    return std::nullopt;
}

std::optional<LessonEnd> WeaponSelectionTutorial::Check()
{
    const auto* armament = OfPlayer<Armament>();
    if (!armament || !tutorials->IsTutorialCompleted(prerequisiteTutorialId)) return LessonEnd::Declined;
    const auto isWanted = [this](const ArmamentEntryPointer& entry) { return entry->Config->Id() == projectileId; };
    if (std::ranges::none_of(armament->Projectiles(), isWanted)) return LessonEnd::Declined;
    if (isWanted(armament->Selected().Value())) return LessonEnd::Completed;
    return std::nullopt;
}

GuidedTouch WeaponSelectionTutorial::Touch() const
{
    const std::string wanted = weaponButtonPrefix + projectileId;
    // With "Weapon_" and "Volley", "Weapon_Shell" is another button, while "Weapon_Volley" and the
    // bare prefix are not. The strings are captured by value, since the predicate outlives this
    // call.
    const auto isOther = [prefix = weaponButtonPrefix, wanted](std::string_view id) {
        return id.starts_with(prefix) && id.size() > prefix.size() && id != wanted;
    };
    return {.Control = wanted, .Others = isOther, .Settings = highlightSettings};
}

} // namespace KV
