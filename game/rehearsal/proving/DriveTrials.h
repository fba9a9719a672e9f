#pragma once

#include "engine/async/CompletionSource.h"
#include "game/rehearsal/proving/ProvingGround.h"
#include "voxels/recipes/ModelRecipe.h"

namespace KV::Skarnhold
{

/// Measures how the first tank drives, on many lanes side by side:
///
///     std::string figures = DriveTrials(ground).Run();       // steps the application for a quarter of a minute of
///     game time
///
///     Flat                2.66 m/s after half a second, 0.78 m to a stop
///     Slope of 45°        moves 0.0 mm in 10 s, climbs at 2.9 m/s
class DriveTrials : public Living
{
public:
    explicit DriveTrials(ProvingGround& ground) : ground(ground) {}

    /// One line a lane.
    std::string Run();

private:
    /// The ground of one lane; its surface begins under the tank.
    struct Land
    {
        Cindrel::ModelRecipe Recipe;
        float Cell = 0.2f;
        Quaternion Tilt;
    };

    struct Crater
    {
        float Radius, Beside; // the middle of the lane
    };

    /// A tank and the hand that holds its throttle.
    class Driver;

    enum class Way
    {
        Through,
        Back,
        Stuck
    };

    Task<std::string> DriveFlat();
    Task<std::string> Climb(float slope);
    Task<std::string> DriveAcross(float slope);
    Task<std::string> DriveOver(std::vector<Cindrel::ModelStep> obstacle);
    Task<std::string> CrossCraters();
    Task<Way> CrossCrater(Crater crater);
    Task<std::string> CrossFields();
    Task<float> CrossField(int height, int number);
    Task<std::string> GetUp(float roll);
    Task<std::string> ComeBack(Vec3 place, Vec3 velocity);
    Task<std::string> Drown();
    Task<std::string> LeaveLevel();

    /// Lays out the ground; when all is laid out, brings a tank onto it.
    Task<Driver> Begin(Land land, std::optional<Crater> crater = {});
    Vec3 LayOut(const Land& land);
    Task<Driver> Enter(VehicleSpawnPose pose);

    ProvingGround& ground;
    int lanes = 0;
    std::vector<std::pair<Vec3, float>> craters; // to be blasted
    CompletionSource<> start;
};

} // namespace KV::Skarnhold
