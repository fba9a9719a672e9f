/*
 * Looks a name up in the registered description of an object's actual class and returns the
 * bindable at that member; a sample, whose class isn't registered, is asked for its own names
 * instead.
 */
#include "engine/ui/binding/BindingSource.h"

#include "engine/data/TypeRegistry.h"
#include "engine/ui/binding/SampleViewModel.h"

namespace Engine
{

BindingTarget FindMember(const std::shared_ptr<Living>& object, std::string_view name)
{
    const Living* living = object.get();
    const TypeInfo* type = living ? TypeRegistry::Current().Find(typeid(*living)) : nullptr;
    if (const auto* sample = type ? nullptr : dynamic_cast<const SampleViewModel*>(living)) return sample->Find(name);
    const Member* member = type ? type->FindMember(name) : nullptr;
    if (!member) return {};
    return {member->Type().BindableAt(member->Address(dynamic_cast<const void*>(living))), &member->Type(), object};
}

} // namespace Engine
