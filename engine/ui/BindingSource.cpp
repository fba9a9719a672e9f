#include "engine/ui/BindingSource.h"

#include "engine/data/TypeRegistry.h"

namespace Engine
{

BoundMember FindMember(const Living* object, std::string_view name)
{
    const TypeInfo* type = object ? TypeRegistry::Current().Find(typeid(*object)) : nullptr;
    const Member* member = type ? type->FindMember(name) : nullptr;
    if (!member) return {};
    return {member->Type().BindableAt(member->Address(dynamic_cast<const void*>(object))), &member->Type()};
}

} // namespace Engine
