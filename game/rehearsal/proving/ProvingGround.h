#pragma once

#include "engine/scene/ScopeComponent.h"
#include "game/battle/VehicleScope.h"

#include <string>
#include <string_view>

namespace KV::Skarnhold
{

/// The first tank alone on the lanes of the scene ProvingGround, under the player's own controls. After each shot it is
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

    /// Puts a new tank at the beginning of a lane, and looks at it from behind.
    void Enter(std::string_view lane);

    /// The ground as it was, without craters.
    void Mend();

    /// Makes a hole where something went off. It is there some frames later.
    void Blast(Vec3 center, float radius);

    VehicleScope& Tank() const { return *tank; }

    template <class T>
    T& Get() const
    {
        return tank->Resolve<T>();
    }

private:
    void WaitForGround() const;

    Scene scene;
    Ref<ScopeComponent> level;
    Ref<VehicleScope> tank;
};

/// What a level gives to the tank.
class ProvingLevel : public ScopeComponent
{
public:
    float WindDegrees = 0;
    ProvingGround* Ground = nullptr;

    void Configure(Builder& builder) override;

private:
    BOOST_DESCRIBE_CLASS(ProvingLevel, (ScopeComponent), (), (), ())
};

} // namespace KV::Skarnhold
