/*
 * Computes where objects stand in the world from their position, rotation and scale below their
 * parents. Setters store a local value and mark the object and what is below it as stale; the
 * place is computed only when World() is asked. Setters for world values convert them through the
 * parent first. SetParent changes the tree and, if asked to, finds local values that leave the
 * object where it was.
 */
#include "engine/scene/Transform.h"

#include "engine/core/Errors.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/Lifecycle.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{

namespace
{
/// A turn as seen from a space whose axes are flipped where `mirror` is negative.
Quaternion Mirrored(Quaternion turn, Vec3 mirror)
{
    // With a mirror of (-1, 1, 1), x stays and y and z change sign: turns about the flipped axis
    // remain, the others run backwards. Doing it twice gives the first turn again.
    return {turn.x * mirror.y * mirror.z, turn.y * mirror.x * mirror.z, turn.z * mirror.x * mirror.y, turn.w};
}

Vec3 Signs(Vec3 v)
{
    // Zero counts as positive, so a product of signs is never 0.
    return {v.x < 0 ? -1.f : 1.f, v.y < 0 ? -1.f : 1.f, v.z < 0 ? -1.f : 1.f};
}

Vec3 DivideOrZero(Vec3 v, Vec3 by)
{
    return {by.x == 0 ? 0 : v.x / by.x, by.y == 0 ? 0 : v.y / by.y, by.z == 0 ? 0 : v.z / by.z};
}
} // namespace

void Transform::SetLocalPosition(Vec3 value)
{
    // An equal value leaves the world place valid, so Version doesn't rise for nothing.
    if (value == localPosition) return;
    localPosition = value;
    Changed();
}

void Transform::SetLocalRotation(Quaternion value)
{
    if (value == localRotation) return;
    localRotation = value;
    Changed();
}

void Transform::SetLocalScale(Vec3 value)
{
    if (value == localScale) return;
    localScale = value;
    Changed();
}

void Transform::SetPosition(Vec3 value)
{
    const Transform* parent = Parent();
    SetLocalPosition(parent ? parent->ToLocalPoint(value) : value);
}

void Transform::SetRotation(Quaternion value)
{
    const Transform* parent = Parent();
    // The reverse of what UpdateWorld does: the parent's rotation is taken off, then the
    // mirroring, which undoes itself when applied again.
    SetLocalRotation(parent ? Mirrored(Normalize(Inverse(parent->Rotation()) * value), parent->World().Mirror) : value);
}

void Transform::SetPose(Vec3 position, Quaternion rotation)
{
    SetPosition(position);
    SetRotation(rotation);
}

Vec3 Transform::LossyScale() const
{
    float above = 1;
    const Transform* parent = Parent();
    // As long as the parents are scaled evenly, their factors just multiply: parents of 2 and 0.5
    // leave a local (1, 3, 1) as it is. The first uneven one ends the loop with parent set, and
    // the matrix must answer.
    for (; parent && parent->localScale == Vec3(parent->localScale.x); parent = parent->Parent())
        above *= parent->localScale.x;
    if (!parent) return localScale * above; // to the last digit, however the object is turned

    const Matrix4& matrix = World().Matrix;
    const Quaternion rotation = World().Rotation;
    // Each matrix column is one side of the object in the world; its length along the turned axis
    // is the scale, negative if it points the other way.
    return {Dot(rotation * Axis::Right, matrix[0].XYZ()), Dot(rotation * Axis::Up, matrix[1].XYZ()),
            Dot(rotation * Axis::Forward, matrix[2].XYZ())};
}

Vec3 Transform::ToLocalPoint(Vec3 point) const
{
    // Undoes one level after another from the top down instead of inverting the matrix, which has
    // no inverse where a scale is 0. Unturned at x = 3 with scale 2, a point at 7 becomes (7 - 3)
    // / 2 = 2.
    if (const Transform* parent = Parent()) point = parent->ToLocalPoint(point);
    return DivideOrZero(Inverse(localRotation) * (point - localPosition), localScale);
}

Vec3 Transform::ToLocalVector(Vec3 vector) const
{
    if (const Transform* parent = Parent()) vector = parent->ToLocalVector(vector);
    return DivideOrZero(Inverse(localRotation) * vector, localScale);
}

void Transform::UpdateWorld() const
{
    world.Matrix = PlacementMatrix(localPosition, localRotation, localScale);
    world.Rotation = localRotation;
    world.Mirror = Signs(localScale);
    if (const Transform* parent = Parent())
    {
        // This brings stale parents up to date first, so a transform is never fresh below a stale
        // one. Changed relies on that.
        const WorldPlace& above = parent->World();
        world.Matrix = above.Matrix * world.Matrix;
        world.Rotation = above.Rotation * Mirrored(localRotation, above.Mirror);
        world.Mirror *= above.Mirror;
    }
    // Counts computations, not changes: three setter calls between two questions raise it by one.
    world.Version++;
    isStale = false;
}

void Transform::Changed()
{
    // Everything below is stale already, so many changes in a row walk the tree only once.
    if (isStale) return;
    isStale = true;
    for (const SceneObject* child : Object().children)
        child->transform->Changed();
}

void Transform::Mark(Marks<Transform>& marks)
{
    marks[&Transform::localPosition].Named("Position");
    marks[&Transform::localRotation].Named("Rotation");
    marks[&Transform::localScale].Named("Scale");
}

void Transform::CopyLocal(const Transform& from)
{
    localPosition = from.localPosition;
    localRotation = from.localRotation;
    localScale = from.localScale;
    Changed();
}

Transform* Transform::Parent() const
{
    const SceneObject* parent = Object().parent;
    return parent ? parent->transform.get() : nullptr;
}

void Transform::SetParent(Transform* parent, Keeping keeping)
{
    SceneObject& object = Object();
    SceneObject* above = parent ? &parent->Object() : nullptr;
    if (above == object.parent) return;
    // A loop in the tree would keep every climb through the parents from ending.
    if (parent == this || (parent && parent->IsBelow(*this)))
        throw ArgumentError("An object can't be moved below itself.", "parent");

    static const Matrix4 top;
    // If both parents have the same matrix, the local values already fit. They stay untouched,
    // free of rounding, and the world place stays valid.
    const bool isSamePlace = (Parent() ? Parent()->LocalToWorld() : top) == (parent ? parent->LocalToWorld() : top);
    // These must be read before the move, while the old parent still counts. Position() also
    // refreshes `world`, which the sides are then taken from directly.
    const Vec3 position = Position();
    const Quaternion rotation = Rotation();
    const std::array sides = {world.Matrix[0].XYZ(), world.Matrix[1].XYZ(), world.Matrix[2].XYZ()};

    object.MoveBelow(above);
    if (!isSamePlace) Changed();
    if (!isSamePlace && keeping == Keeping::World)
    {
        // The rotation has to be set before the scale, because ScaleFor measures along the new
        // local axes.
        SetPose(position, rotation);
        SetLocalScale(ScaleFor(sides));
    }
    OnPlaced(keeping);
    // An object that slept and goes on sleeping needs no word to Lifecycle.
    if (object.isActive || object.ShouldBeActive()) Lifecycle::Current().ParentChanged(object);
}

/// The local scale that gives the object sides like these in the world.
Vec3 Transform::ScaleFor(const std::array<Vec3, 3>& sides) const
{
    const Quaternion back = Inverse(localRotation);
    Vec3 scale;
    // Brings each side into the parent's space, turns it back and keeps the part along its own
    // axis. Unturned below a parent of scale 2, a side of length 3 gives 1.5.
    for (int axis = 0; axis < 3; axis++)
        scale[axis] = (back * (Parent() ? Parent()->ToLocalVector(sides[axis]) : sides[axis]))[axis];
    return scale;
}

int Transform::SiblingIndex() const
{
    const Siblings* siblings = Object().GetSiblings();
    return siblings ? siblings->IndexOf(Object()) : 0;
}

void Transform::SetSiblingIndex(int index)
{
    if (Siblings* siblings = Object().GetSiblings()) siblings->Move(Object(), index);
}

int Transform::ChildCount() const
{
    return Object().children.Size();
}

Transform& Transform::Child(int index) const
{
    const auto& children = Object().children;
    if (index < 0 || index >= children.Size()) throw ArgumentOutOfRangeError("index", std::to_string(index));
    return *children[index].transform;
}

std::vector<Transform*> Transform::Children() const
{
    std::vector<Transform*> result;
    result.reserve(ChildCount());
    for (const SceneObject* child : Object().children)
        result.push_back(child->transform.get());
    return result;
}

Transform* Transform::Find(std::string_view path) const
{
    const SceneObject* found = &Object();
    // "Turret/Barrel" goes to the child Turret, then from there to Barrel. An empty path gives the
    // object itself; a missing name, or ".." at the top, ends the walk with null.
    while (found && !path.empty())
    {
        const std::size_t end = path.find('/');
        const std::string_view name = path.substr(0, end);
        path = end == path.npos ? std::string_view() : path.substr(end + 1);
        if (name != ".") found = name == ".." ? found->parent : found->Child(name);
    }
    return found ? found->transform.get() : nullptr;
}

bool Transform::IsBelow(const Transform& other) const
{
    for (const SceneObject* above = Object().parent; above; above = above->parent)
        if (above == &other.Object()) return true;
    return false;
}

} // namespace Engine
