#pragma once

#include "engine/data/Asset.h"
#include "engine/scene/SceneObject.h"

#include <map>
#include <string>

namespace Engine
{

/// A file that describes a tree of objects. Keys are the object's own words, Name, Active, Layer, Position, Rotation,
/// Scale, Template and Children, or components with their members:
///
///     { "Template": "Vehicles/Scout",                     // begins as a copy of that one
///       "TankController": { "MoveForce": 0.3 },           // changes a component that is there, or adds one
///       "BoxCollider bow": { "Size": [1, 0.2, 0.2] },     // a label tells two of one class apart
///       "EntityTarget": { "AimPoint": "Turret/Barrel" },  // refers to an object or component of the tree
///       "Turret/Position": [0, 1.1, 0],                   // reaches into the copy
///       "Turret/Children": [{ "Name": "Smoke", "Template": "Vehicles/Exhaust", "Rotation": [0, 180, 0] }] }
///
/// Others load it as a component of the top object: see Template.h.
class TemplateFile : public Asset
{
public:
    TemplateFile();
    ~TemplateFile() override;

    /// Sleeps for ever; copies of it are used.
    SceneObject& Top() const { return *top; }

    void Read(AssetReader& reader, const JsonValue& from) override;
    void EachPart(const PartVisit& visit) override;
    void* FindPart(const TypeInfo& type) override;
    bool Has(const Living& part) const override;
    void OnUnloaded() override;

private:
    friend class TreeReader;

    void VisitTree(SceneObject& object, const PartVisit& visit) const;

    SceneObject* top;
    std::map<const Living*, std::string> labels; // of components

    BOOST_DESCRIBE_CLASS(TemplateFile, (Asset), (), (), ())
};

/// The same for a whole scene: "$type": "Scene". Its top objects are the children of the file's.
class SceneFile : public TemplateFile
{
public:
    void Read(AssetReader& reader, const JsonValue& from) override;

private:
    BOOST_DESCRIBE_CLASS(SceneFile, (TemplateFile), (), (), ())
};

} // namespace Engine
