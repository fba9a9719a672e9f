/*
 * Checks the praise shown in battle, from the rules that award a toast to the banner that displays
 * it. The first tests put damage and shots before every rule in the configuration and compare the
 * names of those that agree. The next feed the queue directly with candidates, each made of a
 * toast, the time it was earned and its place in the configuration. The last runs the presenter
 * against the application's clock and records which titles follow one another. The configuration
 * is the one from the assets folder, so a change of its order, limits or priorities can change the
 * results here.
 */
#include "engine/core/Random.h"
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/ui/UiTypes.h"
#include "game/hud/toasts/GameplayToastPresenter.h"

#include <algorithm>
#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

using Rule = IGameplayToastRuleConfig;

class Toasts : public testing::Test
{
protected:
    struct GameTypes : TypeRegistry
    {
        GameTypes()
        {
            RegisterDataTypes(*this);
            RegisterUiTypes(*this);
            Add<GameplayToastDefinition>();
            Add<GameplayToastsConfig>();
            RegisterToastRules(*this);
        }
    };

    /// The toasts that a judgement earns.
    template <class Judge>
    std::string Earned(Judge judge) const
    {
        // The names come in configuration order, each followed by a space, and an empty text means
        // that no rule agreed.
        std::string names;
        for (const auto& toast : config->Configs)
            if (judge(*toast->rule)) names += toast->Id() + " ";
        return names;
    }

    // The action always belongs to actor 1, the same as the player in the table below.
    static CombatActionContext By(CombatCause cause)
    {
        return {{}, CombatActionId(1), CombatActor(1, true), cause, true, {}};
    }

    GameTypes types;
    Application application;
    Assets assets{types, {"assets"}};
    // The sprites are added before the configuration is loaded. The initializer uses assets, so
    // this member has to stay below it.
    std::shared_ptr<GameplayToastsConfig> config = [this] {
        AddSprites(assets);
        return assets.Load<GameplayToastsConfig>("Configs/Toasts");
    }();
};

TEST_F(Toasts, PraiseWhatTheDamageTells)
{
    const CombatCause shell = CombatCause::Projectile(5),
                      barrel = CombatCause::ExplosiveObject(6, ExplosiveObjectType::Barrel, {}),
                      mine = CombatCause::ExplosiveObject(7, ExplosiveObjectType::Mine, {});
    constexpr CombatActor opponent{2, false}, player{1, true};
    constexpr EntityDamageZoneInfo weak{EntityDamageZoneClass::Weak}, armor{EntityDamageZoneClass::Protected};
    constexpr VehiclePartHitInfo turret{VehiclePartType::Turret}, hull{VehiclePartType::Hull};

    // The rules the cases pin down: a weak spot replaces the praise for the part that was hit,
    // while a hit on the turret or hull has to be direct. No damage, or damage to the player
    // himself, earns nothing.
    const struct
    {
        const char* What;
        CombatCause Cause;
        CombatActor Target;
        int Damage;
        bool IsDirect;
        std::optional<EntityDamageZoneInfo> Zone;
        std::optional<VehiclePartHitInfo> Part;
        const char* Toasts;
    } cases[] = {
        {"a turret", shell, opponent, 10, true, {}, turret, "TurretHit "},
        {"armour", shell, opponent, 10, true, armor, hull, "HullHit "},
        {"its weak spot", shell, opponent, 10, true, weak, turret, "CriticalHit "},
        {"a blast near it", shell, opponent, 10, false, {}, turret, ""},
        {"a harmless hit", shell, opponent, 0, true, weak, turret, ""},
        {"the player himself", shell, player, 10, true, weak, turret, ""},
        {"a barrel", barrel, opponent, 10, false, {}, {}, "BarrelDamage "},
        {"somebody on a mine", mine, opponent, 10, false, {}, {}, "Miner "},
        {"somebody beside the mine", mine, CombatActor(3, false), 10, false, {}, {}, ""},
    };

    PlayerDeeds deeds;
    // Mine 7 is tied to actor 2 and not to actor 3, who therefore earns nothing in the last case.
    // Four seconds after the push still count, and 4.1 further down are too many.
    deeds.Mines[7] = {.Actor = 2, .SecondsAfterPush = 4};
    for (const auto& [what, cause, target, damage, isDirect, zone, part, toasts] : cases)
    {
        const EntityDamageOutcome outcome{.Context = By(cause),
                                          .Target = target,
                                          .Damage = {.AppliedDamage = damage},
                                          .IsDirectHit = isDirect,
                                          .ZoneInfo = zone,
                                          .VehiclePartHitInfo = part};
        EXPECT_EQ(Earned([&](const Rule& rule) { return rule.JudgeDamage(outcome, deeds); }), toasts) << what;
    }
    deeds.Mines[7].SecondsAfterPush = 4.1f;
    const EntityDamageOutcome late{.Context = By(mine), .Target = opponent, .Damage = {.AppliedDamage = 1}};
    EXPECT_EQ(Earned([&](const Rule& rule) { return rule.JudgeDamage(late, deeds); }), "");
}

TEST_F(Toasts, PraiseStreaksAndConsoleOnce)
{
    PlayerDeeds hit, steep, miss;
    // All three differ in one thing at a time: steep is a hit with a launch pitch of 45, and miss
    // has no hit time.
    hit.ProjectileHitAt = steep.ProjectileHitAt = 1;
    steep.LaunchPitch = 45;
    PlayerShotAccuracy accuracy;
    std::string story;
    for (const PlayerDeeds* deeds : {&steep, &hit, &hit, &hit, &miss, &miss, &miss, &miss, &miss, &miss, &miss, &miss,
                                     &miss, &miss, &hit, &miss, &miss})
    {
        // The rule gets the accuracy from before and after the shot, so it can praise the crossing
        // of a limit and stay silent while the value remains beyond it.
        const PlayerShotAccuracy before = accuracy;
        accuracy.Record(deeds->ProjectileHitAt.has_value());
        const PlayerShotResult shot{*deeds, before, accuracy};
        story += Earned([&](const Rule& rule) { return rule.JudgeShot(shot); }) + "| ";
    }
    // High accuracy comes at the third hit and isn't repeated at the fourth. The tenth miss takes
    // the record from 4 of 13 to 4 of 14, about 0.31 to 0.29, and earns the low one. A hit lifts
    // it to 5 of 15, so that the fall to 5 of 17 earns it again.
    EXPECT_EQ(story, "SkyStrike | | HighAccuracy | | | | | | | | | | | LowAccuracy | | | LowAccuracy | ");
}

/// The queue against the plainest way to say the same: sort, and take what there is room for.
TEST_F(Toasts, KeepTheBestOfAllBatches)
{
    for (int round = 0; round < 300; round++)
    {
        GameplayToastQueue queue(*config);
        std::vector<std::pair<int, int>> expected; // priority and place, of one action whose toasts are all new
        std::vector<GameplayToastCandidate> batch;
        for (int i = 0; i < static_cast<int>(config->Configs.size()); i++)
            if (Random::Current().Range(0, 2) == 1)
            {
                batch.push_back({config->Configs[i].get(), 0, i});
                // The priority is negated so that an ascending sort puts the highest first. Equal
                // priorities then fall back on the place in the configuration.
                expected.emplace_back(-config->Configs[i]->priority, i);
            }
        std::ranges::sort(expected);
        // The limit holds for the whole action, however many pieces its toasts arrive in.
        expected.resize(std::min<std::size_t>(expected.size(), config->maxToastsPerAction));
        while (!batch.empty()) // in any pieces, in any order
        {
            const auto count = std::min<std::size_t>(batch.size(), Random::Current().Range(1, 4));
            // Turning the list by a random amount changes which toasts stand at its end, and it is
            // from the end that the next piece is taken.
            std::ranges::rotate(batch, batch.begin() + Random::Current().Range(0, static_cast<int>(batch.size())));
            queue.Enqueue(CombatActionId(1), {batch.end() - count, batch.end()}, 1);
            batch.resize(batch.size() - count);
        }
        for (const auto& [priority, order] : expected)
            EXPECT_EQ(queue.Dequeue(1), config->Configs[order].get());
        EXPECT_EQ(queue.Dequeue(1), nullptr);
    }
}

TEST_F(Toasts, ForgetOldNews)
{
    const GameplayToastDefinition &direct = *config->Configs[11], &critical = *config->Configs[2];
    GameplayToastQueue queue(*config);
    // Earned at 0 and handed in at 3, the toast is refused on arrival.
    queue.Enqueue(CombatActionId(1), {{&direct, 0, 11}}, 3); // too late already
    EXPECT_FALSE(queue.HasPending());
    for (int action = 2; action < 7; action++)
        queue.Enqueue(CombatActionId(action), {{&direct, 1, 11}}, 1);
    queue.Enqueue(CombatActionId(7), {{&critical, 3, 2}}, 3);
    // The critical toast came last but has the higher priority. The direct one is 2 seconds old
    // and still good; a second later, at the age of 3, nothing of its kind is given out.
    EXPECT_EQ(queue.Dequeue(3), &critical);
    EXPECT_EQ(queue.Dequeue(3), &direct);
    EXPECT_EQ(queue.Dequeue(4), nullptr);
}

TEST_F(Toasts, AreShownOneAfterAnother)
{
    GameplayToastPresenter presenter(*config);
    const GameplayToastViewModel& banner = *presenter.Banner();
    std::string story;
    // Adds a title to the story just when it differs from the last one, with a dash for an empty
    // banner. The story isn't cleared, so each result contains those before it.
    const auto play = [&](double seconds) {
        for (double time = 0; time < seconds - 1e-6; time += 0.05)
        {
            application.Step(0.05);
            const std::string now = banner.Title.HasValue() ? banner.Title.Value().Entry : "-";
            if (!story.ends_with(now + " ")) story += now + " ";
        }
        return story;
    };
    const std::vector<GameplayToastCandidate> batch{{config->Configs[11].get(), 0, 11},
                                                    {config->Configs[2].get(), 0, 2}};
    // Before Start a submission is dropped and not kept for later, so the same batch has to be
    // handed in again.
    presenter.Submit(CombatActionId(1), batch);
    EXPECT_EQ(play(0.1), "- ");
    presenter.Start();
    presenter.Submit(CombatActionId(1), batch);
    EXPECT_EQ(play(1), "- CriticalHit ");
    EXPECT_EQ(banner.Visibility.Value(), 1);
    // The batch lists HullHit first, but CriticalHit goes ahead by priority, and the banner is
    // empty for a moment between the two.
    EXPECT_EQ(play(2), "- CriticalHit - HullHit - ");
    // The time of 3 fits the clock, which has run for 3.1 seconds by now. With a time of 0 the
    // toast would be too old.
    presenter.Submit(CombatActionId(2), {{config->Configs[2].get(), 3, 2}});
    play(0.2);
    // Finish takes the banner away at once, in the middle of a toast, and what is submitted
    // afterwards is ignored until Start is called again.
    presenter.Finish();
    EXPECT_EQ(banner.Visibility.Value(), 0);
    presenter.Submit(CombatActionId(3), {{config->Configs[2].get(), 3, 2}});
    EXPECT_EQ(play(0.2), "- CriticalHit - HullHit - CriticalHit - ");
    presenter.Start();
    presenter.Submit(CombatActionId(4), {{config->Configs[2].get(), 3, 2}});
    EXPECT_EQ(play(0.2), "- CriticalHit - HullHit - CriticalHit - CriticalHit ");
    presenter.Dispose();
}

} // namespace
