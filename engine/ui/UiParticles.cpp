/*
 * Draws the particles of a neighbouring system into a canvas mesh. LateUpdate asks for a redraw
 * when the system's version has moved on; Draw then builds a shape around the origin for each
 * particle, turns its vertices and moves them into place.
 */
#include "engine/ui/UiParticles.h"

#include "engine/scene/SceneObject.h"

#include <cmath>
#include <numbers>

namespace Engine
{

ParticleSystem& UiParticles::System() const
{
    return *Get<ParticleSystem>();
}

void UiParticles::OnEnabled()
{
    System().Space = ParticleSpace::Local;
    Graphic::OnEnabled();
}

void UiParticles::LateUpdate()
{
    if (std::exchange(drawnVersion, System().Version()) != System().Version()) Redraw();
}

void UiParticles::Draw(CanvasMesh& mesh)
{
    const ParticleSystem& system = System();
    if (Sprite) mesh.Texture = Sprite->Texture;
    for (const Particle& particle : system.Particles())
    {
        // The canvas is flat, so depth is added to height: a particle at y 2 and z 3 is drawn at
        // height 5.
        const Vec2 center(particle.Position.x, particle.Position.y + particle.Position.z);
        const float share = system.SizeOf(particle);
        const Vec2 size = particle.Size.XY() * share;
        const Engine::Color color = ToColor(system.ColorOf(particle)) * Color;
        // Marks where this particle's vertices begin, so that the turn below leaves those of
        // earlier particles alone.
        const std::size_t first = mesh.Vertices.size();
        const Rect place = Rect::Around({}, size);
        if (!Sprite)
            mesh.AddBox(place, color, {.Radius = size.x / 2, .Softness = size.x / 3});
        else if (Sprite->IsOutlined)
            mesh.AddLetter(place, Sprite->Area, color);
        else
            mesh.AddPicture(place, Sprite->Area, color);
        const float angle = (particle.Rotation.z + particle.Turned) * std::numbers::pi_v<float> / 180;
        const float c = std::cos(angle), s = std::sin(angle);
        for (std::size_t i = first; i < mesh.Vertices.size(); i++)
        {
            const Vec3 corner = mesh.Vertices[i].Position;
            // At 90 degrees a corner (1, 0) becomes (0, 1) before the center is added.
            mesh.Vertices[i].Position =
                Vec3(center.x + corner.x * c - corner.y * s, center.y + corner.x * s + corner.y * c, 0);
        }
    }
}

} // namespace Engine
