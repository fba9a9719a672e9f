/*
 * Drives an operator that is a component: changes of its input are fed to it while it is
 * connected, and disabling feeds it an empty value.
 */
#include "engine/ui/binding/Operator.h"

#include "engine/core/ClassName.h"

namespace Engine
{

std::string OperatorBase::Describe() const
{
    return ShortClassName(*this);
}

void OperatorBase::OnCreated()
{
    slots.On(Input, [this] { Feed(Input.Value()); });
}

void OperatorBase::OnEnabled()
{
    slots.Connect(*this);
}

void OperatorBase::OnDisabled()
{
    slots.Disconnect();
    Feed({});
}

} // namespace Engine
