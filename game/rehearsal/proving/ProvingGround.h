#pragma once

#include "engine/async/Task.h"
#include "engine/scene/ScopeComponent.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "game/battle/VehicleFireSystem.h"
#include "game/battle/VehicleScope.h"
#include "game/battle/VehicleSpawnPose.h"
#include "game/combat/level/SpawnPoint.h"
#include "game/combat/wind/WindConfig.h"
#include "game/common/CancellationScope.h"

#include <string_view>

namespace KV
{

/// A vehicle alone on the lanes of the scene ProvingGround, under the player's own controls. After each shot it is
/// his turn again.
///
///     ProvingGround ground;
///     ground.Enter("Steps");
///     Application::Current().Step(0.02);
class ProvingGround : public Living
{
public:
    /// The wind blows evenly in all lanes; positive to the right. Steps the application until the ground is solid.
    explicit ProvingGround(float windDegrees = 0);
    ~ProvingGround() override;

    /// Any of Vehicles/…
    std::string Vehicle = "Scout";

    /// Puts a new tank at the beginning of a lane, and looks at it from behind.
    void Enter(std::string_view lane);

    /// What the next tank fires: a file in Configs/Projectiles.
    std::string Ammunition = "Shell";

    std::vector<std::string> Lanes() const;

    /// The wind blows as evenly as before, but this hard.
    void TurnWind(float degrees);

    /// The ground as it was, without craters.
    Task<> Mend();

    /// Makes a hole where something went off. Ends when one can drive into it.
    Task<> Blast(Vec3 center, float radius);

    VehicleScope& Tank() const { return *tank; }

    /// Where a lane begins.
    const SpawnPoint& StartOf(std::string_view lane) const;

    /// An opponent's tank. `configure` gives it its IVehicleInputController.
    VehicleScope& AddTank(const VehicleSpawnPose& start, const Scope::Install& configure);

    /// One that only stands there, and takes part in the battle.
    VehicleScope& AddTarget(Vec3 position, Quaternion rotation);

    /// One of Props/…, live. It stays until the next tank enters. Steps the application until one can drive against it.
    SceneObject& Put(const std::string& prop, Vec3 position);

    /// Steps the application until one can drive on all ground that there is.
    void WaitForGround() const;

    const Scene& Place() const { return scene; }

    template <class T>
    T& Get() const
    {
        return tank->Resolve<T>();
    }

private:
    VehicleScope& CreateTank(int index, const VehicleSpawnPose& start, const Scope::Install& configure);
    Transform& Land() const;
    static Task<> RestAsync(Ref<VehicleScope> tank, ShotOperation shot, Token token);

    void StartCombat();

    Scene scene;
    std::shared_ptr<WindWeatherConfig> weather = std::make_shared<WindWeatherConfig>();
    Ref<ViewModelComponent> instruments; // on the canvas
    Ref<ScopeComponent> level;
    Ref<VehicleScope> tank;
    std::vector<Ref<GameEntityScope>> targets;
    std::vector<Ref<SceneObject>> props;
    Subscription shots;
    std::unique_ptr<CancellationScope> stay; // of the tank on its lane
};

/// What a level gives to the tank.
class ProvingLevel : public ScopeComponent
{
public:
    std::shared_ptr<WindWeatherConfig> Weather;
    ProvingGround* Ground = nullptr;

    void Configure(Builder& builder) override;

private:
    BOOST_DESCRIBE_CLASS(ProvingLevel, (ScopeComponent), (), (), ())
};

} // namespace KV
