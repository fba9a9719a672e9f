#pragma once

#include "engine/scene/AuthoredBindings.h"
#include "engine/ui/binding/Binding.h"

namespace Engine
{

/// Brings the bindings of an object's components to life: those of plain members and of the object's own `Active`.
/// Slots get their paths from it and connect by themselves. While a member's path has no value, it holds what it held
/// before.
class Bindings : public AuthoredBindings
{
public:
    /// What is wrong with binding a component's member to something of the given type, such as Observable<int>. Empty
    /// when all is well.
    static std::string FaultOf(Component& component, const std::string& member, const TypeInfo& handle);

    void OnRead();
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnParentChanged() override;
    void OnDestroyed() override;

private:
    /// A bound member.
    struct Field
    {
        Ref<Component> Target;
        std::string Member;
        TypeInfo::Owned Initial; // what it holds without a value
        std::unique_ptr<Binding> Source;
    };

    void Write(Field& field);
    void SetActive(Binding& binding);

    std::vector<std::unique_ptr<Field>> fields;
    std::unique_ptr<Binding> active; // lives on while it has switched its object off

    BOOST_DESCRIBE_CLASS(Bindings, (AuthoredBindings), (), (), ())
};

} // namespace Engine
