#include "engine/inject/Answers.h"

namespace Engine
{

void Answers::Add(const Recipe& recipe)
{
    for (const Recipe::Answer& answer : recipe.Answers)
        byType[answer.Type].push_back({&recipe, answer.Cast});
    if (!recipe.RunTimeClass.empty()) withRunTimeClass.push_back(&recipe);
}

std::span<const Answers::Answer> Answers::For(const ServiceKey& type)
{
    const auto found = byType.find(&type);
    if (found != byType.end()) return found->second;

    // The key of a class that is known by name only turns up when somebody asks for it.
    for (const Recipe* recipe : withRunTimeClass)
        if (recipe->RunTimeClass == type.ClassName) byType[&type].push_back({recipe, nullptr});
    return withRunTimeClass.empty() || !byType.contains(&type) ? std::span<const Answer>() : byType[&type];
}

} // namespace Engine
