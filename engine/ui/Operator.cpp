/*
 * Feeds an operator from a bound path while it is enabled: the value at once, then its changes.
 * Without a path, and when disabled, it gets an empty value.
 */
#include "engine/ui/Operator.h"

#include "engine/core/ClassName.h"
#include "engine/ui/Binding.h"

namespace Engine
{

OperatorBase::OperatorBase() = default;
OperatorBase::~OperatorBase() = default;

std::string OperatorBase::Describe() const
{
    return ShortClassName(*this);
}

void OperatorBase::OnEnabled()
{
    if (Input.empty()) return Feed({});
    binding = std::make_unique<Binding>(Input, [this] { Feed(binding->Value()); });
    binding->Connect(*this);
    Feed(binding->Value());
}

void OperatorBase::OnDisabled()
{
    // Goes first, so that no change follows the empty value.
    binding.reset();
    Feed({});
}

} // namespace Engine
