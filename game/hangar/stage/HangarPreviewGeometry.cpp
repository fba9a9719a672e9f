/*
 * Turns a vehicle's model into geometry that can be copied for display. LoadAsync keeps the model
 * as a template, collects the renderers that would be visible and unpacks their voxel data.
 * CreateInstance then rebuilds only the objects that lead to those renderers, with mesh, materials
 * and settings, so other components of the template don't come along.
 */
#include "game/hangar/stage/HangarPreviewGeometry.h"

#include "engine/async/Combine.h"
#include "engine/core/Log.h"
#include "engine/scene/Transform.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/VoxelsContainer.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

/// A template sleeps, so this asks the objects' own switches.
bool IsShown(const MeshRenderer& renderer)
{
    if (!renderer.IsEnabled()) return false;
    // One object switched off anywhere up to the root hides the renderer.
    for (const SceneObject* object = &renderer.Object(); object; object = object->Parent())
        if (!object->IsSwitchedOn()) return false;
    return true;
}

std::shared_ptr<Mesh> MeshOf(const MeshRenderer& renderer)
{
    const auto* voxels = renderer.Get<Cindrel::VoxelsContainer>();
    // The mesh of a voxel asset goes before that of a MeshFilter. Without either the result is
    // null.
    if (voxels && voxels->Asset()) return voxels->Asset()->ImportedMesh();
    const auto* filter = renderer.Get<MeshFilter>();
    return filter ? filter->Mesh : nullptr;
}

/// The objects of a template that were copied, with their copies.
using Copies = OrderedMap<const SceneObject*, SceneObject*>;

SceneObject& CopyWithParents(const SceneObject& source, Copies& copies)
{
    // Ends the recursion, so the caller must have entered the top object first; otherwise the
    // climb would run past the root. It also makes renderers share parents: for A/B and A/C, A is
    // copied once.
    if (SceneObject* const* known = copies.Find(&source)) return **known;
    SceneObject& parent = CopyWithParents(*source.Parent(), copies);
    SceneObject& copy = parent.GetScene().Create(source.Name(), parent);
    const Transform& place = source.GetTransform();
    copy.SetLayer(source.Layer());
    copy.GetTransform().SetLocalPosition(place.LocalPosition());
    copy.GetTransform().SetLocalRotation(place.LocalRotation());
    copy.GetTransform().SetLocalScale(place.LocalScale());
    // Entered after the parent's copy exists, so that children found later hang under this same
    // one.
    copies[&source] = &copy;
    return copy;
}

} // namespace

Task<std::shared_ptr<const HangarPreviewGeometry>>
HangarPreviewGeometry::LoadAsync(std::shared_ptr<VehicleConfig> vehicle)
{
    const auto geometry = std::make_shared<HangarPreviewGeometry>();
    geometry->model = co_await vehicle->Model.LoadAsync();
    if (!geometry->model)
    {
        Log::Error(fmt::format("Cannot load Hangar model for {}.", vehicle->Id()));
        co_return nullptr;
    }
    // Inactive ones are included because the template itself sleeps; the next step removes those
    // that are switched off.
    geometry->model->Object().GetAllInChildren<MeshRenderer>(geometry->renderers, Inactive::Include);
    std::erase_if(geometry->renderers, [](const MeshRenderer* renderer) { return !IsShown(*renderer); });

    std::vector<std::shared_ptr<Cindrel::VoxModelAsset>> wanted;
    for (const MeshRenderer* renderer : geometry->renderers)
        if (const auto* voxels = renderer->Get<Cindrel::VoxelsContainer>();
            voxels && voxels->Asset() && std::ranges::find(wanted, voxels->Asset()) == wanted.end())
            wanted.push_back(voxels->Asset());

    std::vector<Task<Cindrel::SharedVoxelData>> unpacking; // all at once, beside the frame
    for (const auto& asset : wanted)
        unpacking.push_back(asset->ShareDataAsync());
    for (std::size_t i = 0; i < wanted.size(); i++)
    {
        // The first wait looks only at how the task ended, so that a failure can be logged with
        // the asset's name. The second one below takes the data from the finished task.
        const Outcome<> unpacked = co_await Settle(Task<>(unpacking[i]));
        if (unpacked.IsFailed())
            Log::Error(fmt::format("Cannot decode Hangar voxel data for {}: {}", wanted[i]->Name(),
                                   DescribeError(unpacked.Failure())));
        // One asset without data makes the whole geometry null, so no vehicle appears with parts
        // missing.
        if (!unpacked.HasValue()) co_return nullptr;
        geometry->models.push_back(co_await std::move(unpacking[i]));
    }
    co_return geometry;
}

SceneObject& HangarPreviewGeometry::CreateInstance(SceneObject& parent) const
{
    const SceneObject& top = model->Object();
    SceneObject& instance = parent.GetScene().Create(top.Name(), parent);
    instance.SetLayer(top.Layer());
    // Rotation and scale come from the template, but its position isn't copied.
    instance.GetTransform().SetLocalRotation(top.GetTransform().LocalRotation());
    instance.GetTransform().SetLocalScale(top.GetTransform().LocalScale());

    Copies copies;
    // The starting point for CopyWithParents. A renderer on the top object itself puts its
    // components straight on the instance.
    copies[&top] = &instance;
    for (const MeshRenderer* renderer : renderers)
    {
        SceneObject& place = CopyWithParents(renderer->Object(), copies);
        // The mesh is the template's own, shared by all copies through its pointer.
        place.Add<MeshFilter>().Mesh = MeshOf(*renderer);
        auto& look = place.Add<MeshRenderer>();
        look.Materials = renderer->Materials;
        look.Settings = renderer->Settings;
    }
    return instance;
}

} // namespace KV
