#pragma once

#include "engine/inject/Scope.h"
#include "game/hud/IViewFactory.h"

#include <string>

namespace KV
{

/// Finds the file of a view class by the class's name: "UI/ShopScreen".
class ResourceViewFactory : public IViewFactory
{
public:
    ResourceViewFactory(std::string resourcesPath, Scope& scope) : resourcesPath(std::move(resourcesPath)), scope(scope)
    {}

    UIView* Create(const std::type_info& type) override;

private:
    std::string resourcesPath;
    Scope& scope;
};

} // namespace KV
