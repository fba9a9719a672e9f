/*
 * Keeps two depth maps of the sun's view up to date, drawing as little as possible. Update first
 * settles the view in LookFrom, then FindChanges goes through the renderers once: it collects
 * stale boxes for the still casters and folds the moving ones into a single number. DrawStill then
 * redraws only the stale parts of the still map, while the moving map is drawn whole when that
 * number has changed. All these steps rely on the view, size and distance that LookFrom has set,
 * and a size of 0 ends the update before any of them.
 */
#include "engine/render/SunShadows.h"

#include "engine/render/Environment.h"
#include "engine/render/Graphics.h"
#include "engine/render/PipelineSettings.h"
#include "engine/render/Renderer.h"
#include "engine/render/SunShadow.h"
#include "engine/render/gl/GlDevice.h"
#include "engine/render/shader/ShaderGlobals.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"

#include <GLES3/gl3.h>

namespace Engine
{

namespace
{

constexpr int StillSize = 2048, MovingSize = 1024;

} // namespace

SunShadows::Map::Map(int size) : Texture(std::make_shared<DepthTexture>(size, size, true)) {}

void SunShadows::Map::Begin(const Rect& part)
{
    GlDevice& device = *GlDevice::Find();
    const unsigned depth = Texture->Prepare();
    if (!Framebuffer)
    {
        Framebuffer = GlObject(GlObject::Kind::Framebuffer);
        // The attachment below goes to whichever framebuffer is bound, so this one has to be the
        // target first.
        device.UseTarget(Framebuffer.Name(), Texture->Width(), Texture->Height());
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depth, 0);
    }
    device.UseTarget(Framebuffer.Name(), Texture->Width(), Texture->Height());
    const auto pixel = [&](float share) { return ToInt32(share * static_cast<float>(Texture->Width()) + 0.5f); };
    const int left = pixel(part.Min.x), bottom = pixel(part.Min.y);
    // The clip comes before the clearing, so that the rest of the map keeps its shadows.
    device.UseClip(left, bottom, pixel(part.Max.x) - left, pixel(part.Max.y) - bottom);
    device.Clear({}, true);
}

SunShadows::SunShadows()
    : still(StillSize), moving(MovingSize), material(Graphics::Current().Plain(BuiltInShader::Shadow))
{}

void SunShadows::Update(const Environment* environment, const std::vector<Renderer*>& renderers)
{
    LookFrom(environment);
    // Without a sun that casts, requests and stale boxes stay as they are until a later update has
    // one.
    if (size == 0) return;
    const bool hasMoved = FindChanges(renderers);
    DrawStill(renderers);
    if (hasMoved) Draw(moving, renderers, false);

    static const ShaderId matrix("_ShadowMatrix"), stillMap("_StillShadows"), movingMap("_MovingShadows");
    const Matrix4 toTexture = PlacementMatrix(Vec3(0.5f), {}, Vec3(0.5f));
    ShaderGlobals& globals = ShaderGlobals::Current();
    globals.Set(matrix, toTexture * view.ViewProjection);
    globals.Set(stillMap, still.Texture);
    globals.Set(movingMap, moving.Texture);
}

/// Another scene or sun, or one that has changed, makes both maps worthless.
void SunShadows::LookFrom(const Environment* environment)
{
    const Light* sun = environment ? environment->Sun.Get() : nullptr;
    const SunShadow* shadow = sun && sun->IsActive() ? sun->Get<SunShadow>() : nullptr;
    size = shadow && shadow->IsActive() && shadow->Distance > 0 ? std::max(shadow->Size, 0.f) : 0;
    if (size == 0) return;
    distance = shadow->Distance;
    const float half = size / 2;
    const Transform& place = sun->GetTransform();
    const CameraView now = CameraView::From(place.Position(), place.Rotation(),
                                            OrthographicMatrix(-half, half, -half, half, 0, distance), true);
    const int nowIn = Scenes::Current().Active().Id();
    // The same view in the same scene keeps both maps. A changed size or distance of the box shows
    // in the matrix, so it needs no test of its own.
    if (now.ViewProjection == view.ViewProjection && scene == nowIn) return;
    view = now;
    scene = nowIn;
    isStillStale = true;
    // FindChanges begins its number at 1, so even a scene without moving casters differs from 0.
    // The moving map is then drawn once more, which clears out what the former view left there.
    movement = 0;
}

// The box is remembered only if the still map shows this renderer. Version 0 makes Compare treat
// it as a new caster should it come back.
void SunShadows::Lose(Renderer& renderer)
{
    if (std::exchange(renderer.shadowVersion, 0)) lost.push_back(renderer.shadowBounds);
}

/// Whether a moving caster has changed. What has to be drawn of the others goes to the stale parts.
bool SunShadows::FindChanges(const std::vector<Renderer*>& renderers)
{
    if (looksAgain) staleParts.insert(staleParts.end(), lost.begin(), lost.end());
    // A stale map is drawn whole, which covers the boxes of those that have left, so they are
    // dropped then as well.
    if (looksAgain || isStillStale) lost.clear();
    std::uint64_t now = 1;
    for (Renderer* renderer : renderers)
    {
        if (renderer->StaticShadowCaster)
            Compare(*renderer);
        else if (renderer->Settings.CastsShadows && renderer->HasContent() && view.Sees(renderer->WorldBounds()))
            now = now * 31 + renderer->ShapeVersion() + static_cast<std::uint64_t>(renderer->InstanceId());
    }
    looksAgain = false;
    return std::exchange(movement, now) != now;
}

/// A new caster is drawn at once, and what becomes of it later when somebody asks.
void SunShadows::Compare(Renderer& renderer)
{
    if (renderer.shadowVersion && !looksAgain && !isStillStale) return;
    const bool casts = renderer.Settings.CastsShadows && renderer.HasContent();
    const std::uint64_t before = std::exchange(renderer.shadowVersion, casts ? renderer.ShapeVersion() : 0);
    if (before == renderer.shadowVersion) return;
    // A caster that has moved leaves two stale boxes: the old one, where its shadow must go, and
    // the new one, where it must appear. One that no longer casts leaves just the old one.
    if (before) staleParts.push_back(renderer.shadowBounds);
    if (casts) staleParts.push_back(renderer.shadowBounds = renderer.WorldBounds());
}

void SunShadows::DrawStill(const std::vector<Renderer*>& renderers)
{
    std::vector<Rect> parts;
    float covered = 0; // of the map
    for (const Box& box : staleParts)
    {
        const Rect& part = parts.emplace_back(PartOf(box));
        const Vec2 reach = Max(part.Max - part.Min, Vec2(0));
        covered += reach.x * reach.y;
    }
    // Beyond half the map, a single whole pass replaces the parts. Overlaps count twice: two boxes
    // that each cover 0.3 add up to 0.6, wherever they lie.
    if (isStillStale || covered > 0.5f) parts.assign(1, {{0, 0}, {1, 1}});
    for (const Rect& part : parts)
        Draw(still, renderers, true, part);
    isStillStale = false;
    staleParts.clear();
}

/// What the box covers, with a few pixels around it.
Rect SunShadows::PartOf(const Box& box) const
{
    constexpr float margin = 4.f / StillSize;
    // Begins inside out, so that the first corner sets both ends. A box beyond the right edge, at
    // 1.2 to 1.3, ends with 1 on both sides, and Draw skips such an empty part.
    Rect part{Vec2(1), Vec2(0)};
    for (int corner = 0; corner < 8; corner++)
    {
        const Vec3 place(corner & 1 ? box.Max.x : box.Min.x, corner & 2 ? box.Max.y : box.Min.y,
                         corner & 4 ? box.Max.z : box.Min.z);
        const Vec4 seen = view.ViewProjection * Vec4(place, 1);
        // The sun's projection is orthographic, so there is no division by w: -1 to 1 becomes 0 to
        // 1, and -0.5 becomes 0.25.
        const Vec2 share = Vec2(seen.x, seen.y) * 0.5f + Vec2(0.5f);
        part = {Min(part.Min, share - Vec2(margin)), Max(part.Max, share + Vec2(margin))};
    }
    return {Max(part.Min, Vec2(0)), Min(part.Max, Vec2(1))};
}

void SunShadows::Draw(Map& map, const std::vector<Renderer*>& renderers, bool areStill, const Rect& part)
{
    if (part.Min.x >= part.Max.x || part.Min.y >= part.Max.y) return;
    // The part in the sun's own units, measured from the middle: with a size of 100, a share from
    // 0.25 to 0.5 reaches from -25 to 0. This narrow column only picks the casters; they are drawn
    // with the whole view, so that they land on the same pixels as before.
    const Vec2 low = (part.Min - Vec2(0.5f)) * size, high = (part.Max - Vec2(0.5f)) * size;
    const CameraView column = CameraView::From(view.Position, view.Rotation,
                                               OrthographicMatrix(low.x, high.x, low.y, high.y, 0, distance), true);
    list.Begin(view);
    for (Renderer* renderer : renderers)
        if (renderer->Settings.CastsShadows && renderer->StaticShadowCaster == areStill && renderer->HasContent() &&
            column.Sees(renderer->WorldBounds()))
            renderer->AddTo(list);
    list.Sort();
    view.TellShaders();
    map.Begin(part);
    glEnable(GL_POLYGON_OFFSET_FILL);
    // Pushes the depths a little away from the sun, more on steep slopes, so that lit surfaces
    // don't shadow themselves.
    glPolygonOffset(1.5f, 2);
    list.DrawWith(*material);
    glDisable(GL_POLYGON_OFFSET_FILL);
    // Otherwise the clip of this part would also cut what is drawn next.
    GlDevice::Find()->UseNoClip();
}

void SunShadows::TellShaders(const PipelineSettings& settings) const
{
    static const ShaderId params("_ShadowParams");
    const bool hasShadows = size > 0 && settings.HasSunShadows && settings.ShadowDistance > 0;
    // The side of one pixel of the moving map, the coarser of the two, in world units: a size of
    // 100 gives about 0.098, and the shaders get 1.5 times that.
    const float pixel = size / MovingSize;
    ShaderGlobals::Current().Set(params, Vec4(hasShadows ? 1 : 0, pixel * 1.5f, std::max(settings.ShadowBorder, 1e-3f),
                                              settings.ShadowDistance));
}

} // namespace Engine
