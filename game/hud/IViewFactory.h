#pragma once

#include "engine/ui/UIView.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Makes screens, panels and popups from their files. Whoever asks for one registers it with the window frame.
class IViewFactory
{
public:
    virtual ~IViewFactory() = default;

    /// A new view with its services, asleep and without a parent. Null when the class has no file.
    virtual UIView* Create(const std::type_info& type) = 0;

    template <std::derived_from<UIView> T>
    T* Create()
    {
        return static_cast<T*>(Create(typeid(T)));
    }
};

} // namespace KV
