#pragma once

#include "engine/render/particles/ParticleSystem.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Sprite.h"

namespace Engine
{

/// Shows the particle system beside it on a canvas, in the element's units: sparks over a reward, confetti. Without a
/// sprite the particles are soft dots. What leaves the system forward rises.
class UiParticles : public Graphic
{
public:
    std::shared_ptr<Engine::Sprite> Sprite;

    void Play() { System().Play(); }

    /// Emits no more; what flies goes on.
    void Stop() { System().Stop(); }

    void Clear() { System().StopAndClear(); }

    ParticleSystem& System() const;

    UiParticles() { IsTouchTarget = false; }

    void OnEnabled() override;
    void LateUpdate() override;
    void Draw(CanvasMesh& mesh) override;

    static void Mark(Marks<UiParticles>& marks)
    {
        marks[&UiParticles::Sprite].Main();
        marks.Needs<ParticleSystem>();
    }

private:
    std::uint64_t drawnVersion = 0;

    BOOST_DESCRIBE_CLASS(UiParticles, (Graphic), (Sprite, Play, Stop, Clear), (), ())
};

} // namespace Engine
