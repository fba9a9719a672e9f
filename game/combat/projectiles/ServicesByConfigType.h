#pragma once

#include "engine/core/ClassName.h"
#include "engine/core/Errors.h"
#include "engine/inject/All.h"
#include "game/common/UsingEngine.h"

#include <typeindex>
#include <unordered_map>

namespace KV
{

/// Finds the service whose ConfigType is an object's exact class. A class derived from that one is another.
template <class Service>
class ServicesByConfigType
{
public:
    explicit ServicesByConfigType(const All<Service>& all)
    {
        for (Service& service : all)
            if (!services.emplace(service.ConfigType(), &service).second)
                throw ArgumentError(ShortClassName(service) + " serves a class that another one serves already.");
    }

    Service& Get(const auto& config) const
    {
        const auto found = services.find(typeid(config));
        if (found == services.end()) throw KeyNotFoundError("Nobody here serves a " + ShortClassName(config) + ".");
        return *found->second;
    }

private:
    std::unordered_map<std::type_index, Service*> services;
};

} // namespace KV
