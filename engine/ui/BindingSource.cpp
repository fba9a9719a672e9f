/*
 * Finds a member by name through the registered description of the object's real class; a null
 * object, an unregistered class or an unknown name gives an empty result.
 */
#include "engine/ui/BindingSource.h"

#include "engine/data/TypeRegistry.h"

namespace Engine
{

BindingTarget FindMember(const std::shared_ptr<Living>& object, std::string_view name)
{
    const Living* living = object.get();
    const TypeInfo* type = living ? TypeRegistry::Current().Find(typeid(*living)) : nullptr;
    const Member* member = type ? type->FindMember(name) : nullptr;
    if (!member) return {};
    // The address is counted from the start of the whole object, hence the cast to void*.
    return {member->Type().BindableAt(member->Address(dynamic_cast<const void*>(living))), &member->Type(), object};
}

} // namespace Engine
