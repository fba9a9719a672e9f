/*
 * Stages small scenes on a proving ground and checks what shells, blasts, charges and props do to
 * vehicles, to voxels and to each other. Most tests put a second vehicle on "Flat", cause one
 * event, let simulated time pass and then compare health, ledger records or the charges that are
 * left. The fixture's helpers hand blasts, mines and limpets straight to the game's systems, so
 * these need no flight, while the tests that fire real shots make their own ground and go through
 * the player's input controller. CombatActionTracker ties the steps together: actions begin there,
 * and the tests subscribe to it before the event they want to hear of.
 */
#include "engine/async/Combine.h"
#include "engine/core/Files.h"
#include "engine/data/Assets.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "game/battle/PresentationAnchor.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/battle/input/PlayerVehicleInputController.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/combat/entities/EntityDamageZone.h"
#include "game/combat/hazards/BattleEffectsSystem.h"
#include "game/combat/hazards/ExplosiveObject.h"
#include "game/combat/hazards/FireAreaSystem.h"
#include "game/combat/hazards/ProjectileHazardConfigs.h"
#include "game/combat/hazards/ProjectileHazardSystem.h"
#include "game/combat/hazards/ProjectileMineDeployment.h"
#include "game/combat/impacts/VehicleImpactReceiver.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/combat/projectiles/endings/DamageExplosionTerminalEffectConfig.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/rehearsal/proving/Arsenal.h"
#include "game/rehearsal/proving/Figures.h"
#include "tests/game/rehearsal/ProvingTests.h"
#include "tests/support/Author.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/grid/Voxel.h"

#include <fmt/format.h>

using namespace Engine;
using namespace KV;

namespace
{

// The helpers reach everything through `ground`, so a test has to call Open, or make a
// ProvingGround and enter a level, before it uses them.
class ArsenalTests : public ProvingTests
{
protected:
    /// Somebody else, ahead of the player's tank, who looks at it.
    VehicleScope& AddVictim(float distance)
    {
        // The half turn makes the victim's own forward axis point back at the tank. A local point
        // such as (0, 0.8, 3) is therefore on the tank's side of it, and a negative local z is
        // behind it.
        const Vec3 start = ground->StartOf("Flat").Position();
        VehicleScope& victim = ground->AddTarget(start + Axis::Forward * distance, AngleAxis(180, Axis::Up));
        // Time passes before the vehicle is handed out, so callers measure from where it has come
        // to stand, not from where it was put.
        Wait(0.5);
        return victim;
    }

    static int HealthOf(const VehicleScope& vehicle) { return vehicle.Resolve<EntityHealth>().CurrentHealth().Value(); }

    // Each call begins another action in the name of the player's tank. Whoever wants to recognise
    // the action later has to keep the context.
    CombatActionContext BeginAction() const { return ground->Get<CombatActionTracker>().Begin(ground->Tank()); }

    // Searches the place again on each call, so a count after an event shows what is left then.
    // Mines and limpets are both in it.
    std::vector<PersistentProjectileHazard*> Charges() const
    {
        return SceneUtils::GetAllComponents<PersistentProjectileHazard>(ground->Place());
    }

    /// What a projectile meets on its way.
    ProjectileContact FindContact(Vec3 from, Vec3 direction) const
    {
        // The ray is only 5 long and has to hit something, for value() has nothing to give
        // otherwise. The callers start close enough: 3 above the ground, or 4 in front of the
        // middle of what they aim at.
        const LookFor targets{.Layers = ground->Get<ShootingConfig>().HitMask};
        const Hit hit = Physics::Current().RayCast(from, direction, 5, targets).value();
        // Position lies 0.2 off the surface, where the projectile itself would be, and Point on
        // the surface. On level ground at height 0 that gives heights 0.2 and 0.
        return {.Position = hit.Point + hit.Normal * 0.2f,
                .Point = hit.Point,
                .Normal = hit.Normal,
                .OtherCollider = hit.Collider};
    }

    ProjectileActivationContext BeginShot() const
    {
        // The action begins here, once for the whole shot. A blast of the charge much later can be
        // traced to the shot by comparing its source with this context's ActionId.
        return {.Owner = ground->Tank(),
                .ActionContext = BeginAction(),
                .DamageAllocation = ProjectileDamageAllocation::CreateRoots(36, 1)[0]};
    }

    void StickLimpet(const ProjectileActivationContext& shot, const ProjectileContact& contact) const
    {
        const auto limpet = Assets::Current().Load<ProjectileConfig>("Configs/Projectiles/Limpet");
        // The settings come from the real asset, so the tests follow what the game uses. Casting
        // to a reference throws if the limpet is given another kind of ending, instead of going on
        // with a null pointer.
        const auto& effect = dynamic_cast<const StickyProjectileTerminalEffectConfig&>(*limpet->TerminalEffect);
        ground->Get<ProjectileHazardSystem>().DeploySticky(effect.Settings, effect.MovementThreshold,
                                                           {shot, contact, {}});
    }

    void DropMine(const ProjectileActivationContext& shot, const ProjectileContact& contact) const
    {
        const auto mine = Assets::Current().Load<ProjectileConfig>("Configs/Projectiles/Mine");
        const auto& behavior = dynamic_cast<const MineProjectileContactConfig&>(*mine->ContactBehavior);
        // Nobody waits here for the deployment to end. A caller who wants the mine standing has to
        // let time pass first.
        Forget(ground->Get<ProjectileHazardSystem>().DeployMine(behavior.Settings, shot, contact));
    }

    /// Something goes off, for 40 points.
    void Explode(Vec3 point, const ProjectileDamageConfig& settings, const ImpactDamagePolicy& policy = {},
                 const Ref<Collider>& hit = {}, const Ref<GameEntityScope>& owner = {},
                 const CombatActionContext& action = {})
    {
        // The blast points straight down with its normal up, as if something had fallen there. A
        // caller who passes no valid action gets a new one of the tank's, so the blast isn't taken
        // for a part of an earlier shot.
        const auto holes =
            ground->Get<ImpactEffectExecutor>().Execute({.Point = point,
                                                         .Normal = Axis::Up,
                                                         .Direction = -Axis::Up,
                                                         .DirectHitCollider = hit,
                                                         .Owner = owner,
                                                         .HitMask = ground->Get<ShootingConfig>().HitMask,
                                                         .Settings = settings,
                                                         .Damage = ImpactDamage(40),
                                                         .Policy = policy,
                                                         .Action = action.IsValid() ? action : BeginAction()});
        // The holes are finished before this returns, so callers can check voxels and records at
        // once.
        application.Finish(holes.Completion);
    }
};

TEST_F(ArsenalTests, ImpactsHarmEachVehicleOnceWhereTheyMeetIt)
{
    using enum EntityDamageZoneClass;
    constexpr Vec3 beside{1.4f, 0.7f, 0};

    // Each blast starts with 40 points: armour makes 20 of them, the engine 60, and a policy of
    // {false, true} leaves them at 40 even on the engine. The blast beside the vehicle arrives
    // with 32.
    const struct
    {
        const char* What;
        const char* Hit; // directly; nothing: it goes off beside the vehicle
        ProjectileDamageConfig Settings;
        ImpactDamagePolicy Policy;
        int Damage; // -1: nobody is harmed
        EntityDamageZoneClass Zone = Normal;
        bool LeavesHole = true;
        bool IsItsOwn = false;
    } cases[] = {
        {"armour", "Hull/Front", {.DamageRadius = 1}, {}, 20, Protected},
        {"the engine", "Hull/Engine", {.DamageRadius = 1}, {}, 60, Weak},
        {"the engine, by something that knows no zones", "Hull/Engine", {.DamageRadius = 1}, {false, true}, 40, Weak},
        {"armour, with a blast that reaches all other parts",
         "Hull/Front",
         {.HasSplashDamage = true},
         {},
         20,
         Protected},
        {"a blast beside it", nullptr, {.HasSplashDamage = true, .DamageRadius = 2}, {}, 32},
        {"the same without splash", nullptr, {.DamageRadius = 2}, {}, -1, Normal, false},
        {"its own shell", "Hull/Front", {.HasSplashDamage = true}, {}, -1, Normal, false, true},
        {"its own grenade", "Hull/Front", {.HasSplashDamage = true}, {true}, 20, Protected, true, true},
        {"what can't break", "Turret", {.DamageRadius = 1}, {}, 40, Normal, false},
    };

    Open("Flat");
    // Taken once for all cases, so it relies on the ledger staying the same when the loop enters
    // the level again.
    auto& ledger = ground->Get<CombatActionTracker>();
    for (const auto& [what, hit, settings, policy, damage, zone, leavesHole, isItsOwn] : cases)
    {
        SCOPED_TRACE(what);
        ground->Enter("Flat");
        VehicleScope& victim = AddVictim(10);
        // A curve that is 0 everywhere lets no blast dig into the turret, which the last case
        // needs: 40 points of harm and no hole. The config is a new object for this one zone, so
        // the loaded asset isn't changed for other vehicles.
        const auto solid = std::make_shared<EntityDamageZoneConfig>();
        solid->VoxelDamageRadiusMax = AnimationCurve::Straight({{0, 0}});
        Author(*victim.GetTransform().Find("Turret")->Get<EntityDamageZone>(), "config", solid);

        std::vector<EntityDamageOutcome> harm;
        int holes = 0;
        // Both subscriptions are declared after the variables they write to, so they end first,
        // and each pass hears only its own blast.
        const Subscription hurt =
            ledger.EntityDamageRecorded.Subscribe([&](const EntityDamageOutcome& outcome) { harm.push_back(outcome); });
        // Holes in the ground are recorded too, and would hide that the vehicle has none. Only
        // those in entities count.
        const Subscription dug = ledger.VoxelDamageRecorded.Subscribe(
            [&](const VoxelDamageOutcome& outcome) { holes += outcome.TargetType == CombatVoxelTargetType::Entity; });
        const Transform* part = hit ? victim.GetTransform().Find(hit) : nullptr;
        const Ref<Collider> collider = part ? part->Get<Collider>() : nullptr;
        // The start decides which face of the part is hit, because ClosestPoint takes the nearest
        // spot on the collider. Armour and a vehicle's own shells are met from the front; the
        // engine and the turret from above and a little behind.
        const Vec3 from = zone == Protected || isItsOwn ? Vec3(0, 0.8f, 3) : Vec3(0, 2, -0.85f);
        const Vec3 point = collider ? collider->ClosestPoint(victim.GetTransform().ToWorldPoint(from))
                                    : victim.GetTransform().ToWorldPoint(beside);
        Explode(point, settings, policy, collider, isItsOwn ? Ref<GameEntityScope>(victim) : Ref<GameEntityScope>());

        // The comparison is with a bool, so it asks for exactly one record or none. A blast that
        // reaches many parts must still give one. With -1 there is no record, and max(-1, 0) keeps
        // the expected health at 100.
        EXPECT_EQ(harm.size(), damage >= 0);
        EXPECT_EQ(HealthOf(victim), 100 - std::max(damage, 0));
        EXPECT_EQ(holes > 0, leavesHole);
        if (!harm.empty())
        {
            EXPECT_EQ(harm[0].ZoneInfo->ZoneClass, zone);
            EXPECT_EQ(harm[0].IsDirectHit, hit != nullptr);
            EXPECT_GT(Length(harm[0].AppliedImpulse), 0.5f);
        }
    }
}

/// The rock below it never breaks, and each blast darkens it: these come from two barrels in ten turns.
TEST_F(ArsenalTests, LongBattlesDontBlackenTheGround)
{
    // The search covers cells 12 to 51, wider than the spread of the blasts around cell 32, so it
    // also sees what they darken at their edges.
    constexpr int middle = 32, spread = 15, reach = 20; // cells
    Random random(1);
    // The seed is fixed, and game code that asks for the current Random draws from the same one.
    // Without this the craters would differ from run to run.
    const Subscription chance = Random::MakeCurrent(random);
    const auto model = Assets::Current().Load<SceneObject>("Battle/Ground");
    for (const auto& [kind, blasts] : {std::pair("Shell", 20), {"Volley", 60}, {"Bomblet", 120}, {"AirBomb", 100}})
    {
        Open("Flat");
        // Hangs 50 above the level, so that the blasts work on this tile and not on the ground
        // below.
        const Ref<SceneObject> tile = Instantiate(model, {.Position = Vec3(0, 50, 0), .In = ground->Place()});
        tile->GetTransform().SetLocalScale(Vec3(0.2f));
        auto& voxels = *tile->Get<Cindrel::VoxelsContainer>();
        voxels.SetAsset(Assets::Current().Load<Cindrel::VoxModelAsset>("Models/Quarry/Floor"));
        ground->WaitForGround();
        // Goes down the column to the first voxel that isn't empty. It stops at 0, so a column dug
        // through gives its lowest cell, empty or not.
        const auto findTop = [&voxels](int x, int z) {
            int y = voxels.Data.SizeY - 1;
            while (y > 0 && Cindrel::IsEmpty(voxels.Data(x, y, z)))
                y--;
            return IVec3(x, y, z);
        };

        const auto config = Assets::Current().Load<ProjectileConfig>(fmt::format("Configs/Projectiles/{}", kind));
        const auto& blast = dynamic_cast<const DamageExplosionTerminalEffectConfig&>(*config->TerminalEffect);
        const auto draw = [&] { return middle + random.Range(-spread, spread + 1); };
        // Tops are looked up again for each blast, so later ones strike the bottom of earlier
        // craters. Adding (0.5, 1, 0.5) gives the middle of the voxel's upper face: for cell (32,
        // 9, 32) that is (32.5, 10, 32.5), or (6.5, 2, 6.5) from the tile's origin at scale 0.2.
        for (int i = 0; i < blasts; i++)
            Explode(tile->GetTransform().ToWorldPoint(Vec3(findTop(draw(), draw())) + Vec3(0.5f, 1, 0.5f)),
                    blast.Damage);

        int darkest = 255;
        for (int x = middle - reach; x < middle + reach; x++)
            for (int z = middle - reach; z < middle + reach; z++)
            {
                // A voxel is as bright as its strongest channel: (30, 10, 5) counts as 30 and
                // passes. One top voxel at 24 or less is enough to fail.
                const IVec3 top = findTop(x, z);
                const Color32 color = Cindrel::VoxelColor(voxels.Data(top.x, top.y, top.z));
                darkest = std::min<int>(darkest, std::max({color.r, color.g, color.b}));
            }
        EXPECT_GT(darkest, 24) << kind;
    }
}

/// Both lie on the ground, or stick to somebody.
TEST_F(ArsenalTests, ChargesLiveUntilSomethingHappensToThem)
{
    struct Charge
    {
        PersistentProjectileHazard& Object;
        VehicleScope& Victim;
    };

    const ProjectileDamageConfig blast{.HasSplashDamage = true, .DamageRadius = 1};
    const auto wait = [](const Charge&) {};
    const auto explode = [&](const Charge& charge) { Explode(charge.Object.Position() + Axis::Up * 0.5f, blast); };
    // The fire has an action of its own, as Explode has. What is counted later as coming from the
    // shot is then the charge's work, not that of its cause.
    const auto burn = [&](const Charge& charge) {
        const auto damage = ProjectileDamageAllocation::CreateRoots(1, 1)[0];
        ground->Get<FireAreaSystem>().DeployFire(
            {}, {{.ActionContext = BeginAction(), .DamageAllocation = damage}, {.Point = charge.Object.Position()}, {}},
            1);
    };
    const auto dig = [&](const Charge& charge) { application.Finish(ground->Blast(charge.Object.Position(), 0.9f)); };
    const auto kill = [](const Charge& charge) { charge.Victim.Resolve<EntityDamageSystem>().ApplyDamage(100, {}); };
    // Combat has to end first. The charge must then survive the shell, since burn still asks the
    // same object for its position.
    const auto end = [&](const Charge& charge) {
        ground->Get<BattleEffectsSystem>().SetCombatActive(false);
        explode(charge);
        burn(charge);
    };
    const auto clear = [&](const Charge&) { ground->Get<BattleEffectsSystem>().Clear(); };

    enum Place
    {
        MineOnGround,
        LimpetOnGround,
        LimpetOnVictim
    };

    // Blasts counts the actions that spring from the shot after the event, and Left the charges
    // that remain. The pair tells going off (1, 0) from being cleared away (0, 0) and from staying
    // (0, 1). Losing the ground sets off a limpet but not a mine.
    const struct
    {
        const char* What;
        Place Where;
        std::function<void(const Charge&)> Happen;
        int Blasts, Left;
    } cases[] = {
        {"nothing", MineOnGround, wait, 0, 1},
        {"a shell", MineOnGround, explode, 1, 0},
        {"fire", MineOnGround, burn, 1, 0},
        {"the ground goes, and it stands up again", MineOnGround, dig, 0, 1},
        {"the end of the battle", MineOnGround, end, 0, 1},
        {"the end of the level", MineOnGround, clear, 0, 0},
        {"nothing", LimpetOnGround, wait, 0, 1},
        {"the ground goes", LimpetOnGround, dig, 1, 0},
        {"nothing", LimpetOnVictim, wait, 0, 1},
        {"a shell", LimpetOnVictim, explode, 1, 0},
        {"fire", LimpetOnVictim, burn, 1, 0},
        {"death", LimpetOnVictim, kill, 1, 0},
        {"the end of the battle", LimpetOnVictim, end, 0, 1},
    };

    for (const auto& [what, where, happen, blasts, left] : cases)
    {
        // Several events have the same name, so the number of the place goes before it.
        SCOPED_TRACE(fmt::format("{} {}", static_cast<int>(where), what));
        Open("Flat");
        VehicleScope& victim = AddVictim(12);
        const ProjectileActivationContext shot = BeginShot();
        // The victim faces the tank, so local z = 4 is in front of it and a ray along the world's
        // forward axis runs into its front. The other ray falls from 3 above the ground, well
        // short of the victim at 12.
        const ProjectileContact contact =
            where == LimpetOnVictim ? FindContact(victim.GetTransform().ToWorldPoint({0, 0.8f, 4}), Axis::Forward)
                                    : FindContact(ground->StartOf("Flat").Position() + Vec3(0, 3, 6), -Axis::Up);
        if (where == MineOnGround)
            DropMine(shot, contact);
        else
            StickLimpet(shot, contact);
        // The mine needs this time to come down and stand up. Without it the event would meet a
        // charge that isn't ready yet.
        Wait(1.5);

        int seen = 0;
        // Subscribed only after the charge has been laid, so the shot's own beginning isn't
        // counted.
        const Subscription later =
            ground->Get<CombatActionTracker>().ActionStarted.Subscribe([&](const CombatActionContext& action) {
                seen += action.SourceActionId() == shot.ActionContext.ActionId();
            });
        ASSERT_EQ(Charges().size(), 1);
        happen({*Charges()[0], victim});
        Wait(1.5);
        EXPECT_EQ(seen, blasts);
        ASSERT_EQ(Charges().size(), left);
        // Surviving isn't enough for a mine: it has to be standing again, also after its ground
        // was dug away.
        if (where == MineOnGround && left > 0) EXPECT_TRUE(Charges()[0]->Deployment()->IsDeployed());
    }
}

/// Whoever pushes somebody onto a mine is credited with it.
TEST_F(ArsenalTests, PropsGoOffUnderVehiclesAndWhenTheyAreRammed)
{
    const struct
    {
        const char* Prop;
        float Distance; // behind the vehicle's middle
        float Speed;    // at which it is pushed there
        bool GoesOff;
    } cases[] = {{"GroundMine", 1.8f, 4, true},
                 {"RammedBarrel", 1.3f, 6, true},
                 {"RammedBarrel", 1.3f, 1, false},
                 {"FuelBarrel", 1.3f, 6, false}};

    for (const auto& [prop, distance, speed, goesOff] : cases)
    {
        SCOPED_TRACE(fmt::format("{} at {} m/s", prop, speed));
        Open("Flat");
        VehicleScope& victim = AddVictim(10);
        // Local z is negative, so the prop stands behind the vehicle, on the side away from the
        // tank, and 0.3 off its middle line.
        const auto& explosive =
            *ground->Put(prop, victim.GetTransform().ToWorldPoint({-0.3f, 0, -distance})).Get<ExplosiveObject>();
        std::vector<ExplosiveDetonationOutcome> detonations;
        const Subscription heard = ground->Get<CombatActionTracker>().ExplosiveDetonated.Subscribe(
            [&](const ExplosiveDetonationOutcome& outcome) { detonations.push_back(outcome); });
        // Keeps the context of the push, because the mine's detonation must carry the same
        // ActionId.
        const CombatActionContext push = BeginAction().DeriveProjectile(1);
        victim.Resolve<IEntityImpactReceiver>().ApplyImpact({}, Axis::Up, speed, false, push);
        Wait(1);
        EXPECT_EQ(explosive.IsDetonated(), goesOff);
        // Losing up to 5 points still passes as unharmed, so a slight knock doesn't count as an
        // explosion.
        EXPECT_EQ(HealthOf(victim) < 95, goesOff);
        // Who is credited is checked for mines only; for barrels it is enough whether they went
        // off.
        if (explosive.ObjectType != ExplosiveObjectType::Mine) continue;
        ASSERT_EQ(detonations.size(), 1);
        EXPECT_EQ(detonations[0].Context.ActionId(), push.ActionId());
        EXPECT_EQ(detonations[0].TriggerType, CombatDetonationTriggerType::VehicleEntry);
        EXPECT_EQ(detonations[0].TriggerActor, CombatActor::FromEntity(victim));
        EXPECT_GE(detonations[0].TriggerAttributionOccurredAt, 0);
    }
}

/// A limpet rides on whom it has hit, and goes off when he leaves. On the ground it goes off when that is dug away.
TEST_F(ArsenalTests, LimpetsGoOffWithWhatTheyStickTo)
{
    ground = std::make_shared<ProvingGround>();
    ground->Ammunition = "Limpet";
    const auto charges = [this] { return SceneUtils::GetAllComponents<PersistentProjectileHazard>(ground->Place()); };
    // Fires as the player would, by giving the controller a trajectory and then asking for the
    // shot. Three seconds cover the flight, and exactly one charge must be there afterwards, so
    // none may be left from an earlier shot.
    const auto fire = [&](const VehicleAimAngles& angles) {
        auto& hand = ground->Get<PlayerVehicleInputController>();
        hand.SetTrajectory(ground->Get<VehicleAimSystem>().CreateSnapshot(angles).Trajectory);
        hand.RequestFire();
        Wait(3);
        EXPECT_EQ(charges().size(), 1);
    };

    ground->Enter("Flat");
    const VehicleScope& victim =
        ground->AddTarget(ground->StartOf("Flat").Position() + Vec3(0, 0, 20), AngleAxis(180, Axis::Up));
    Wait(0.5);
    fire(ground->Get<VehicleAimSystem>().SolveTarget(PresentationAnchorOf(victim).Position(), 1).Angles);
    const auto& health = victim.Resolve<EntityHealth>().CurrentHealth();
    EXPECT_GT(health.Value(), 95); // what it has pierced took its share
    auto& body = *victim.Get<RigidBody>();
    // The vehicle is moved 0.4 sideways at once, without driving. That is enough for the limpet to
    // take it as leaving.
    body.SetPose(body.Position() + Vec3(0.4f, 0, 0), body.Rotation());
    Wait(0.6);
    EXPECT_LT(health.Value(), 90);
    EXPECT_TRUE(charges().empty());

    ground->Enter("Flat");
    // These angles are given and not solved for a target, so the limpet ends on the ground, where
    // the blast can dig it out.
    fire({4, 0});
    application.Finish(ground->Blast(charges()[0]->Position(), 0.8f));
    Wait(0.1);
    EXPECT_TRUE(charges().empty());
}

/// Each limpet hits the side of the one before it.
TEST_F(ArsenalTests, ChargesPushNobodyWhoCarriesThem)
{
    Open("Flat");
    const Vec3 street = ground->StartOf("Flat").Position();
    SceneObject& crate = ground->Place().Create("Crate");
    // A cube of 1.6 with its middle at 0.8 stands exactly on the street, so it doesn't drop and
    // spoil the comparison of positions.
    crate.GetTransform().SetPosition(street + Vec3(4, 0.8f, 12));
    crate.Add<BoxCollider>().SetSize(Vec3(1.6f));
    crate.Add<RigidBody>().SetMass(300);
    SceneObject& tank = AddVictim(12).Object();

    // Remembered before the first charge, so the check at the end covers the push of all of them
    // together.
    const Vec3 places[] = {tank.Get<RigidBody>()->Position(), crate.Get<RigidBody>()->Position()};
    // The top of the crate is 0.8 above its middle, so the mine starts 0.3 over it and comes to
    // lie there.
    DropMine(BeginShot(), {.Position = places[1] + Axis::Up * 1.1f});
    // Each round aims a little further to the side, and the wait after it lets the new limpets
    // settle before the next rays are cast.
    for (const float side : {0.f, 0.15f, 0.3f})
    {
        for (const Vec3 place : places)
            StickLimpet(BeginShot(), FindContact({place.x + side, street.y + 0.8f, place.z - 4}, Axis::Forward));
        Wait(0.5);
    }
    EXPECT_LT(Distance(tank.Get<RigidBody>()->Position(), places[0]), 0.02f);
    EXPECT_LT(Distance(crate.Get<RigidBody>()->Position(), places[1]), 0.02f);
    // One mine, and three rounds of one limpet on each of the two bodies.
    EXPECT_EQ(Charges().size(), 7);

    tank.SetActive(false);
    crate.SetActive(false);
    Wait(0.1);
    EXPECT_EQ(Charges().size(), 1) << "the mine falls";
}

/// `proving-ground --arsenal` shows what has changed; with `--renew` it keeps the new figures.
TEST_F(ArsenalTests, ShootsAsItDid)
{
    ground = std::make_shared<ProvingGround>();
    // A figures file that can't be read counts as empty text, and the comparison still runs. An
    // empty result means that no figure has strayed.
    EXPECT_EQ(FindStrayFigures(ReadFile(ArsenalFile).value_or(""), MeasureArsenal(*ground)), "");
}

/// It stands still for those who are far, and harms those who come near.
TEST_F(ArsenalTests, MinesWaitForVehicles)
{
    ground = std::make_shared<ProvingGround>();
    ground->Ammunition = "Mine";
    ground->Enter("Flat");
    auto& hand = ground->Get<PlayerVehicleInputController>();
    hand.SetTrajectory(ground->Get<VehicleAimSystem>().CreateSnapshot({8, 0}).Trajectory);
    hand.RequestFire();
    // Long enough for the flight and for the mine to stand up, which the next checks need.
    Wait(4);
    const auto mines = SceneUtils::GetAllComponents<PersistentProjectileHazard>(ground->Place());
    ASSERT_EQ(mines.size(), 1);
    EXPECT_TRUE(mines[0]->Deployment()->IsDeployed());
    // Allows a tilt of about 8 degrees, as the cosine of that is 0.99.
    EXPECT_GT(mines[0]->GetTransform().Up().y, 0.99f);

    const VehicleScope& victim = ground->AddTarget(mines[0]->Position() + Vec3(2.2f, 0.1f, 0), {});
    // The vehicle appears 2.2 to the side, and the mine must not go off at once: no harm after 0.3
    // seconds, but more than 10 points within 0.9.
    Wait(0.3);
    EXPECT_EQ(victim.Resolve<EntityHealth>().CurrentHealth().Value(), 100);
    Wait(0.6);
    EXPECT_LT(victim.Resolve<EntityHealth>().CurrentHealth().Value(), 90);
    // Searched again, since the pointers in `mines` are from before the explosion.
    EXPECT_TRUE(SceneUtils::GetAllComponents<PersistentProjectileHazard>(ground->Place()).empty());
}

TEST_F(ArsenalTests, ShellsSinkInWater)
{
    ground = std::make_shared<ProvingGround>();
    ground->Enter("Range");
    auto& hand = ground->Get<PlayerVehicleInputController>();
    hand.SetTrajectory(ground->Get<VehicleAimSystem>().CreateSnapshot({10.5f, -27.7f}).Trajectory);
    hand.RequestFire();
    // The shot has to be under way before CurrentShot() is asked for it.
    Wait(0.1);
    // Keeps the task itself, so the result can be read 5 seconds later, when this shot may no
    // longer be the current one.
    const Task<ShotResult> shot = ground->Get<VehicleFireSystem>().CurrentShot()->Completion;
    Wait(5);
    // Stops here if the shot hasn't ended, because only a finished task has a result to read.
    ASSERT_TRUE(shot.IsDone());
    EXPECT_EQ(shot.Result().ProjectileResults.at(0).Resolution.DeactivationReason, ProjectileDeactivationReason::Water);
}

} // namespace
