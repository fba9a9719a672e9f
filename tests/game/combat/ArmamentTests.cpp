/*
 * Checks which projectile stays selected when an armament gets a new setup, and when a selection
 * is refused. Handlers write what they hear into one string, so the order of the events is
 * compared as well as their content. The setups in the table are applied to one armament in turn,
 * against the selection left by the row before.
 */
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/shots/Armament.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace KV;

namespace
{

class ArmamentTests : public testing::Test
{
protected:
    static ArmamentSetup Carry(std::initializer_list<std::pair<std::shared_ptr<ProjectileConfig>, double>> entries)
    {
        // Entries are made anew on every call, so two setups of equal content share their configs
        // but no entry pointers.
        std::vector<ArmamentEntryPointer> made;
        for (const auto& [config, damage] : entries)
            made.push_back(std::make_shared<const ArmamentEntry>(config, damage));
        return ArmamentSetup(made);
    }

    const std::shared_ptr<ProjectileConfig> shell = std::make_shared<ProjectileConfig>("Shell"),
                                            mine = std::make_shared<ProjectileConfig>("Mine");
};

TEST_F(ArmamentTests, KeepsTheSelectedKindThroughANewSetup)
{
    Armament armament(Carry({{shell, 10}, {mine, 20}}));
    EXPECT_EQ(armament.Selected().Value()->Config, shell);
    armament.Select(armament.Projectiles()[1]);

    std::string heard;
    const Subscription changes[] = {
        armament.SetupChanged.Subscribe([&] { heard += "setup "; }),
        armament.Selected().Subscribe([&](const ArmamentEntryPointer& entry) {
            heard += entry ? entry->Config->Id() + std::to_string(static_cast<int>(entry->ActionDamage)) : "none";
        })};

    // The first row equals the current setup by content, so nothing may be told. Of two mines the
    // last is taken here, a kind that is gone gives way to the first entry, and so does an empty
    // selection.
    const struct
    {
        ArmamentSetup Setup;
        const char* Heard;
    } cases[] = {
        {Carry({{shell, 10}, {mine, 20}}), ""}, // the same
        {Carry({{shell, 10}, {mine, 25}}), "setup Mine25"},
        {Carry({{mine, 1}, {shell, 10}, {mine, 2}}), "setup Mine2"},
        {Carry({{shell, 10}}), "setup Shell10"},
        {{}, "setup none"},
        {Carry({{mine, 1}, {shell, 10}}), "setup Mine1"},
    };

    for (const auto& [setup, expected] : cases)
    {
        heard.clear();
        EXPECT_EQ(armament.ApplySetup(setup), *expected != 0);
        EXPECT_EQ(heard, expected);
    }
}

TEST_F(ArmamentTests, SelectsOnlyWhatIsOnBoardAndNothingWhileLocked)
{
    Armament armament(Carry({{shell, 10}, {mine, 20}}));
    const ArmamentEntryPointer first = armament.Projectiles()[0], second = armament.Projectiles()[1];
    // An equal copy is refused: Select wants the very entry that is on board.
    armament.Select(std::make_shared<const ArmamentEntry>(*second));
    armament.Select(nullptr);
    EXPECT_EQ(armament.Selected().Value(), first);
    {
        Subscription tutorial = armament.SelectionLock.Acquire();
        const Subscription other = armament.SelectionLock.Acquire();
        // The lock counts its holders, so dropping one of two leaves the selection locked until
        // the block ends.
        tutorial.Reset();
        armament.Select(second);
        EXPECT_EQ(armament.Selected().Value(), first);
    }
    armament.Select(second);
    EXPECT_EQ(armament.Selected().Value(), second);
}

} // namespace
