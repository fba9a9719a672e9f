#pragma once

#include "engine/core/Ref.h"
#include "engine/core/Subscription.h"
#include "game/common/UsingEngine.h"

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

namespace KV
{

class GenericControl;

/// All controls that can be used at this moment, and what is done to them: locked, lit, hidden, listened to.
///
///     Subscription locks = ControlsRegistry::Current().Apply(
///         [](std::string_view id) { return id != "Hangar/Equip"; },
///         [](GenericControl& control) { return control.Lock(); });
class ControlsRegistry : public Living
{
public:
    using Filter = std::function<bool(std::string_view id)>;
    using Effect = std::function<Subscription(GenericControl& control)>;

    static ControlsRegistry& Current();

    /// To each control whose id passes, as soon as it appears. It ends for a control that goes, and for all when the
    /// subscription ends.
    Subscription Apply(Filter filter, Effect effect);

    /// The first one for which that is true; null when there is none. What a lesson has hidden isn't there.
    template <class Predicate>
    GenericControl* FindIf(Predicate isIt) const
    {
        for (const Ref<GenericControl>& control : controls)
            if (IsThere(control) && std::invoke(isIt, *control)) return control.Get();
        return nullptr;
    }

    /// The one of exactly that id.
    GenericControl* Find(std::string_view id) const;

    /// The one that a hand points at, while somebody asks for a touch.
    GenericControl* FindPointedAt() const;

private:
    friend class GenericControl;

    struct Group
    {
        Filter Passes;
        ControlsRegistry::Effect Effect;
        std::vector<std::pair<Ref<GenericControl>, Subscription>> Members;
    };

    static bool IsThere(const Ref<GenericControl>& control);
    void Add(GenericControl& control);
    void Remove(GenericControl& control);
    void Join(const std::shared_ptr<Group>& group, GenericControl& control);

    std::vector<Ref<GenericControl>> controls;
    std::vector<std::shared_ptr<Group>> groups;
};

} // namespace KV
