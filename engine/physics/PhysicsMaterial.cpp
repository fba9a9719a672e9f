/*
 * Limits a material's values: friction from 0 up, bounce from 0 to 1.
 */
#include "engine/physics/PhysicsMaterial.h"

namespace Engine
{

void PhysicsMaterial::Mark(Marks<PhysicsMaterial>& marks)
{
    marks[&PhysicsMaterial::Friction].AtLeast(0);
    marks[&PhysicsMaterial::Bounce].Range(0, 1);
}

} // namespace Engine
