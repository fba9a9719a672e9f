/*
 * Makes two sheets of pictures. SaveHits enters a fresh ground for each vehicle and captures it
 * whole, then from two sides after HitEachZone has struck its damage zones one by one. SaveParade
 * needs no ground: it draws each model on a gallery stage from four sides and prints its size.
 * Both take the vehicles from the same config, in the same order.
 */
#include "tools/proving-ground/Parade.h"

#include "engine/render/camera/VirtualCamera.h"
#include "game/combat/entities/EntityDamageZone.h"
#include "game/combat/impacts/ImpactEffectExecutor.h"
#include "game/combat/projectiles/endings/DamageExplosionTerminalEffectConfig.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/meta/vehicles/PlayerVehiclesConfig.h"
#include "game/rehearsal/proving/ProvingGround.h"
#include "tools/icons/TemplateLook.h"

#include <cstdio>

using namespace Engine;
using namespace KV;

namespace
{

constexpr float Widest = 3.8f, FarAway = 60; // metres: from far away, so that nothing looks smaller than it is

std::vector<std::shared_ptr<PlayerVehicleConfig>> Vehicles()
{
    return Assets::Current().Load<PlayerVehiclesConfig>("Configs/PlayerVehicles")->Configs;
}

void Wait(double seconds)
{
    for (double passed = 0; passed < seconds; passed += 0.02)
        Application::Current().Step(0.02);
}

/// From outside, where a shell would come from. The tank stays alive, and where it is.
void HitEachZone(ProvingGround& ground)
{
    const auto shell = Assets::Current().Load<ProjectileConfig>("Configs/Projectiles/Shell");
    // Throws std::bad_cast if the shell ends in another kind of effect.
    const auto& blast = dynamic_cast<const DamageExplosionTerminalEffectConfig&>(*shell->TerminalEffect);
    // A copy, so that the loaded config keeps its force while these hits have none.
    ProjectileDamageConfig damage = blast.Damage;
    damage.Force = 0;
    const Vec3 middle = ground.Tank().GetTransform().Position() + Vec3(0, 0.8f, 0);
    std::vector<EntityDamageZone*> zones;
    ground.Tank().Object().GetAllInChildren<EntityDamageZone>(zones);
    for (EntityDamageZone* zone : zones)
    {
        const Ref<Collider>& collider = zone->Colliders().front();
        // The lift gives a direction even to a zone centred on the middle itself: straight up,
        // instead of zero.
        const Vec3 outwards = NormalizeOrZero(collider->Bounds().Center() - middle + Vec3(0, 0.1f, 0));
        // The point of the collider nearest to a spot 5 m outside, and so on the side that faces
        // away from the middle.
        ground.Get<ImpactEffectExecutor>().Execute({.Point = collider->ClosestPoint(middle + outwards * 5.f),
                                                    .Normal = outwards,
                                                    .Direction = -outwards,
                                                    .DirectHitCollider = collider,
                                                    .HitMask = LayerMask::Of({ground.Tank().Object().Layer()}),
                                                    .Settings = damage,
                                                    .Damage = ImpactDamage(12)});
        // As much as the hit is given as damage, so that the zones don't add up to a dead tank.
        // Change both numbers together.
        ground.Get<EntityHealth>().Heal(12);
    }
}

} // namespace

void SaveHits(const std::filesystem::path& file)
{
    std::vector<Picture> pictures;
    for (const auto& vehicle : Vehicles())
    {
        const auto ground = std::make_shared<ProvingGround>();
        ground->Vehicle = vehicle->Id();
        ground->Enter("Flat");
        Wait(1);
        pictures.push_back(CaptureFrame());
        HitEachZone(*ground);
        Wait(1.5);
        auto& camera = *SceneUtils::GetAllComponents<VirtualCamera>(ground->Place()).front();
        for (const Vec3 place : {Vec3(2.5f, 2.5f, 5), Vec3(-2.5f, 2.5f, -5)})
        {
            camera.Offset = place;
            camera.Jump();
            Wait(0.1);
            pictures.push_back(CaptureFrame());
        }
    }
    // Each vehicle has three pictures, so a row of nine holds three vehicles.
    Arrange(pictures, 9).Save(file);
}

void SaveParade(const std::filesystem::path& file)
{
    Gallery::Stage stage;
    stage.AddDaylight({20, 50, 25});
    stage.camera.Background = Color{0.35f, 0.5f, 0.3f};
    // Widest just fills the view from FarAway: 2 * atan(1.9 / 60) is about 3.6 degrees.
    stage.camera.FieldOfView = 2 * ToDegrees(std::atan(Widest / 2 / FarAway));

    const auto vehicles = Vehicles();
    std::vector<Picture> pictures;
    // One row for each side, one column for each vehicle. The small z keeps the first view from
    // being quite vertical, where a camera has no clear up.
    for (const Vec3 side : {Vec3(0, 1, 0.001f), Vec3(0, 0.1f, -1), Vec3(1, 0.1f, 0), Vec3(0.35f, 0.3f, 1)})
        for (const auto& vehicle : vehicles)
        {
            const Gallery::TemplateLook look(stage, vehicle->SharedConfig->Model.Path());
            const Vec3 middle(0, 1.2f, 0);
            stage.LookAt(middle + side * (FarAway / Length(side)), middle);
            pictures.push_back(stage.Draw());
            // Just the third side has x = 1, so the figures of each vehicle are printed once.
            if (side.x != 1) continue;
            const Vec3 size = look.Size().Size();
            std::printf("%-8s  %.1f m wide, %.1f long, %.1f high, %d quads\n", vehicle->Id().c_str(), size.x, size.z,
                        size.y, look.Quads());
        }
    Arrange(pictures, static_cast<int>(vehicles.size())).Save(file);
}
