#pragma once

#include "engine/ui/binding/Slot.h"

namespace Engine
{

/// Base of components that connect a view model's members to anything that needs code:
///
///     class GameplayToastVisibilityBinder : public Binder
///     {
///     public:
///         VariableSlot<float> visibility;              // in the file: "Visibility": "{Toasts.Visibility}"
///
///     protected:
///         void DeclareBindings() override { On(visibility, [this](float v) { Apply(v); }, [this] { Apply(0); }); }
///     };
///
/// It is connected while it is enabled. Connecting calls exactly one of a variable's two handlers: with the present
/// value, or for none.
class Binder : public Component
{
public:
    void OnCreated() override { DeclareBindings(); }

    void OnEnabled() override { slots.Connect(*this); }

    void OnDisabled() override { slots.Disconnect(); }

    void OnParentChanged() override
    {
        slots.Disconnect();
        slots.Connect(*this);
    }

protected:
    /// Calls On for each slot, once.
    virtual void DeclareBindings() = 0;

    template <class SlotType, class... Handlers>
    void On(SlotType& slot, Handlers... handlers)
    {
        slots.On(slot, std::move(handlers)...);
    }

private:
    Slots slots;

    BOOST_DESCRIBE_CLASS(Binder, (Component), (), (), ())
};

} // namespace Engine
