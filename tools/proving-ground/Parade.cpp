#include "tools/proving-ground/Parade.h"

#include "game/meta/vehicles/PlayerVehiclesConfig.h"
#include "tools/icons/TemplateLook.h"

#include <cstdio>

using namespace Engine;
using namespace KV;

namespace
{

constexpr float Widest = 3.8f, FarAway = 60; // metres: from far away, so that nothing looks smaller than it is

} // namespace

void SaveParade(const std::filesystem::path& file)
{
    Gallery::Stage stage;
    stage.AddDaylight({20, 50, 25});
    stage.camera.Background = Color{0.35f, 0.5f, 0.3f};
    stage.camera.FieldOfView = 2 * ToDegrees(std::atan(Widest / 2 / FarAway));

    const auto catalog = Assets::Current().Load<PlayerVehiclesConfig>("Configs/PlayerVehicles");
    std::vector<Picture> pictures;
    for (const Vec3 side : {Vec3(0, 1, 0.001f), Vec3(0, 0.1f, -1), Vec3(1, 0.1f, 0), Vec3(0.35f, 0.3f, 1)})
        for (const auto& vehicle : catalog->Configs)
        {
            const Gallery::TemplateLook look(stage, vehicle->SharedConfig->Model.Path());
            const Vec3 middle(0, 1.2f, 0);
            stage.LookAt(middle + side * (FarAway / Length(side)), middle);
            pictures.push_back(stage.Draw());
            if (side.x != 1) continue;
            const Vec3 size = look.Size().Size();
            std::printf("%-8s  %.1f m wide, %.1f long, %.1f high, %d quads\n", vehicle->Id().c_str(), size.x, size.z,
                        size.y, look.Quads());
        }
    Arrange(pictures, static_cast<int>(catalog->Configs.size())).Save(file);
}
