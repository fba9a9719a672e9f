#pragma once

#include "engine/inject/Recipe.h"

#include <span>
#include <unordered_map>
#include <vector>

namespace Engine
{

/// Tells which registrations of one scope answer for a type.
class Answers
{
public:
    struct Answer
    {
        const Recipe* From;
        void* (*Cast)(void* object); // null: it is the whole object

        void* Of(const Service& service) const { return Cast ? Cast(service.Object) : service.Whole; }
    };

    void Add(const Recipe& recipe);

    /// In order of registration.
    std::span<const Answer> For(const ServiceKey& type);

private:
    std::unordered_map<const ServiceKey*, std::vector<Answer>> byType;
    std::vector<const Recipe*> withRunTimeClass;
};

} // namespace Engine
