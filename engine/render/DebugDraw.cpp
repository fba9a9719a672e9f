/*
 * Draws debug lines through one renderer in the permanent scene, which the first call to
 * DebugDraw::Line creates. Each line carries the time at which it ends. AddTo turns the lines into
 * ribbons for the draw list, and a subscription to the Draw step removes the expired ones
 * afterwards.
 */
#include "engine/render/DebugDraw.h"

#include "engine/core/Gradient.h"
#include "engine/host/Application.h"
#include "engine/render/DrawList.h"
#include "engine/render/Renderer.h"
#include "engine/render/particles/Ribbons.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

#include <array>
#include <vector>

namespace Engine
{

namespace
{

class DebugLines : public Renderer
{
public:
    DebugLines() { Settings.CastsShadows = false; }

    void Add(Vec3 from, Vec3 to, Color color, float seconds)
    {
        // With 0 seconds the line ends at the current time, so the next sweep removes it; added at
        // 10 with 2 seconds, it goes in the first sweep at 12 or later.
        lines.push_back({{from, to}, color, Clock::Current().Now() + seconds});
    }

    Box WorldBounds() const override
    {
        Box bounds = Box::Nothing();
        for (const Line& line : lines)
            for (const Vec3 end : line.Ends)
                bounds.Encapsulate(end);
        return lines.empty() ? Box{} : bounds;
    }

    bool HasContent() const override { return !lines.empty(); }

    void OnEnabled() override
    {
        Renderer::OnEnabled();
        sweep = Application::Current().On(FrameStep::Draw, [this] { // after the pictures
            std::erase_if(lines, [](const Line& line) { return line.End <= Clock::Current().Now(); });
        });
    }

    void OnDisabled() override
    {
        // The callback holds `this`, so the subscription is dropped here. While disabled, lines
        // stay in the list even when their time is up.
        sweep.Reset();
        Renderer::OnDisabled();
    }

protected:
    BuiltInShader DefaultShader() const override { return BuiltInShader::Line; }

    std::uint64_t ShapeVersion() const override { return 0; }

    void AddTo(DrawList& list) override
    {
        constexpr float width = 0.05f;
        // Static because DrawList keeps the address of the matrix until it draws; a local one
        // would be gone by then. The ends are already in world space.
        static const Matrix4 world;
        ribbons.Clear();
        for (const Line& line : lines)
            ribbons.Add(line.Ends, width, width, Gradient::Between(line.Color, line.Color));
        list.Add(*this, VertexKind::Ribbons, ribbons.Upload(), world);
    }

private:
    struct Line
    {
        std::array<Vec3, 2> Ends;
        Engine::Color Color;
        double End;
    };

    std::vector<Line> lines;
    Ribbons ribbons;
    Subscription sweep;
};

/// Makes the renderer when the first line is drawn.
struct DebugLinesPlace
{
    Ref<DebugLines> Lines = Scenes::Current().Permanent().Create("Debug lines").Add<DebugLines>();
};

} // namespace

void DebugDraw::Line(Vec3 from, Vec3 to, Color color, float seconds)
{
    Application& application = Application::Current();
    // Comes before Shared, so without a display no renderer is created and no lines pile up.
    if (!application.Display().CanDraw()) return;
    if (DebugLines* lines = application.Shared<DebugLinesPlace>().Lines.Get()) lines->Add(from, to, color, seconds);
}

} // namespace Engine
