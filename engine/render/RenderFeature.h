#pragma once

#include "engine/core/Math.h"
#include "engine/data/Asset.h"

namespace Engine
{

class PassList;

/// Adds passes to cameras' pictures. PipelineSettings lists the features that are in use.
class RenderFeature : public Asset
{
public:
    using Asset::Asset;

    /// Asked for each picture, before it is drawn.
    virtual void AddPasses(PassList& passes) = 0;

private:
    BOOST_DESCRIBE_CLASS(RenderFeature, (Asset), (), (), ())
};

/// Keeps the shadows of what doesn't move from frame to frame.
class CachedSunShadow final : public RenderFeature
{
public:
    using RenderFeature::RenderFeature;

    /// Draws them anew in the next frame. Until then they stay, whatever happened to their casters.
    static void RenderAgain();

    /// Only those that fall into the box, or that it casts itself: for a hole in a wall.
    static void RenderAgain(const Box& part);

    void AddPasses(PassList&) override {}

private:
    BOOST_DESCRIBE_CLASS(CachedSunShadow, (RenderFeature), (), (), ())
};

} // namespace Engine
