#pragma once

#include <vector>

namespace Engine
{

class SceneObject;

/// The children of one object, or the top objects of a scene, in their order. Thousands of them can leave and come back
/// one by one, from whichever end, without the list being searched or moved each time.
class Siblings
{
public:
    auto begin() const { return slots.begin() + first; }

    auto end() const { return slots.end(); }

    int Size() const { return static_cast<int>(slots.size()) - first; }

    SceneObject& operator[](int index) const { return *slots[first + index]; }

    int IndexOf(const SceneObject& object) const;
    void Add(SceneObject& object);
    void Remove(const SceneObject& object);
    void Move(const SceneObject& object, int index);

private:
    std::vector<SceneObject*> slots;
    int first = 0;   // the slots before are free
    int dropped = 0; // how many free slots were given back: objects remember their slot as if these were still there
};

} // namespace Engine
