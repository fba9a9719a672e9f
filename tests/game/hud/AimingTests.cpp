/*
 * Checks the view models that turn the state of aim and weapons into what the battle display
 * shows. The tests change the models, PlayerAimState and Armament, and read the observable values
 * of the view models built over them. A click goes the other way, from a button to the armament
 * and from there back into the row.
 */
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/hud/battle/AimAnglesViewModel.h"
#include "game/hud/battle/ArmamentViewModel.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

TEST(AimAngles, FollowTheFingerTheLastShotAndTheReference)
{
    PlayerAimState aim;
    aim.Initialize({{44.5f, -2.5f}});
    AimAnglesViewModel pitch(aim, AimAnglesViewModel::Axis::Pitch, {0, 90});
    AimAnglesViewModel yaw(aim, AimAnglesViewModel::Axis::Yaw, {-45, 45});
    // A half isn't rounded away from zero here: 44.5 shows as 44 and -2.5 as -2. Damage differs,
    // as 12.5 shows as 13 below.
    EXPECT_EQ(pitch.CurrentAngle.Value(), 44);
    EXPECT_EQ(yaw.CurrentAngle.Value(), -2);
    EXPECT_FALSE(pitch.HasPreviousAngle.Value());

    aim.BeginTurn({{45, 0}});
    EXPECT_EQ(pitch.CurrentAngle.Value(), 44); // no finger yet
    aim.BeginPreview();
    EXPECT_EQ(pitch.CurrentAngle.Value(), 45);
    // The share is taken within the axis range, 45 of 0 to 90 being 0.5. At 100 it would be 1.11,
    // so it stops at 1.
    EXPECT_EQ(pitch.CurrentAngleNormalized.Value(), 0.5f);
    aim.Update({{100, 0}});
    EXPECT_EQ(pitch.CurrentAngleNormalized.Value(), 1);

    aim.RecordShot({.Angles = {30, 10}});
    EXPECT_TRUE(pitch.HasPreviousAngle.Value());
    EXPECT_EQ(yaw.PreviousAngle.Value(), 10);

    // The tolerance includes its edge: a pitch of 100 is exactly 2 away from 98 and still within.
    // Yaw is 0 at this point, far from 179.
    aim.SetReferenceAim({.Angles = {98, 179}, .AngleTolerance = 2});
    EXPECT_TRUE(pitch.HasReferenceAngle.Value() && pitch.IsWithinReferenceRange.Value());
    EXPECT_FALSE(yaw.IsWithinReferenceRange.Value());
    // Now pitch is 2.1 away and falls out. Yaw is measured around the circle, so -179 lies 2 from
    // 179 and not 358.
    aim.Update({{100.1f, -179}});
    EXPECT_FALSE(pitch.IsWithinReferenceRange.Value());
    EXPECT_TRUE(yaw.IsWithinReferenceRange.Value());
    aim.ClearReferenceAim();
    EXPECT_FALSE(yaw.HasReferenceAngle.Value() || yaw.IsWithinReferenceRange.Value());

    aim.CancelPreview();
    aim.Update({{45, 0}});
    EXPECT_EQ(pitch.CurrentAngle.Value(), 45) << "a shot was refused, and the barrel is back";
}

class Projectiles : public testing::Test
{
protected:
    static ArmamentEntryPointer Make(const char* name, double damage)
    {
        return std::make_shared<ArmamentEntry>(std::make_shared<ProjectileConfig>(name), damage, 2);
    }

    // Writes the row as text in button order, with an exclamation mark after the selected one, so
    // that one comparison covers both order and choice.
    std::string Shown() const
    {
        std::string row;
        for (const auto& button : weapons.Projectiles)
            row += button->WeaponId.Value() + (button->IsSelected.Value() ? "! " : " ");
        return row;
    }

    ArmamentEntryPointer shell = Make("Shell", 12.5), rocket = Make("Rocket", 12.49), mine = Make("Mine", 7);
    Armament armament{ArmamentSetup({shell, rocket})};
    ArmamentViewModel weapons{armament};
};

TEST_F(Projectiles, AreChosenByTheArmamentAlone)
{
    EXPECT_EQ(Shown(), "Shell! Rocket ");
    const std::shared_ptr<ProjectileSelectionViewModel> second = weapons.Projectiles[1];
    EXPECT_EQ(weapons.Projectiles[0]->Damage.Value(), 13);
    EXPECT_EQ(second->Damage.Value(), 12);
    // The entry holds level 2, and the button shows it counted from one, as 3.
    EXPECT_EQ(second->UpgradeLevel.Value(), 3);

    weapons.Enable();
    second->Enable();
    {
        // While this lease lives, clicks change nothing. It ends with the block, and the same
        // click then works.
        const Subscription lock = armament.SelectionLock.Acquire();
        second->Click.Execute();
        EXPECT_EQ(Shown(), "Shell! Rocket ");
    }
    second->Click.Execute();
    EXPECT_EQ(Shown(), "Shell Rocket! ");

    // The choice survives a new setup by its name: this Rocket is a different entry object, at
    // another place, and is still the selected one.
    armament.ApplySetup(ArmamentSetup({mine, Make("Rocket", 20), shell}));
    EXPECT_EQ(Shown(), "Mine Rocket! Shell ");
    second->Click.Execute(); // of the old row
    EXPECT_EQ(Shown(), "Mine Rocket! Shell ");
    // The setup changes while the view model is off, and Enable has to catch up with it. Rocket is
    // gone from that setup, so Mine becomes the choice.
    weapons.Disable();
    armament.ApplySetup(ArmamentSetup({mine}));
    weapons.Enable();
    EXPECT_EQ(Shown(), "Mine! ");
}

} // namespace
