#pragma once

#include "engine/core/Gradient.h"
#include "engine/render/Renderer.h"
#include "engine/render/particles/Ribbons.h"

#include <vector>

namespace Engine
{

/// Draws a band behind the object, along the way that it came. A band begins anew whenever the component becomes
/// active. Casts no shadow.
class TrailRenderer : public Renderer
{
public:
    TrailRenderer() { Settings.CastsShadows = false; }

    float Seconds = 1; // how long each piece stays
    float Width = 0.1f;
    float EndWidth = 0; // where it is oldest

    /// From the object to the oldest piece.
    Gradient Colors = Gradient::Between({1, 1, 1, 1}, {1, 1, 1, 0});

    /// The object moves at least so far from one point to the next.
    float PointDistance = 0.1f;

    /// Forgets where the object came from.
    void Clear() { places.clear(); }

    Box WorldBounds() const override;

    bool HasContent() const override { return places.size() >= 2; }

    void OnEnabled() override;
    void OnDisabled() override;

protected:
    BuiltInShader DefaultShader() const override { return BuiltInShader::Line; }

    void AddTo(DrawList& list) override;

    std::uint64_t ShapeVersion() const override { return 0; }

private:
    struct Place
    {
        Vec3 Position;
        double Time;
    };

    void Follow();

    std::vector<Place> places; // the oldest comes first, the object itself last
    std::vector<Vec3> points;  // from the object to the end, for drawing
    Ribbons ribbons;
    Subscription step;

    BOOST_DESCRIBE_CLASS(TrailRenderer, (Renderer), (Seconds, Width, EndWidth, Colors, PointDistance, Clear), (), ())
};

} // namespace Engine
