/*
 * Collects recipes while a scope is being described, then hands them over in their final order,
 * each numbered with its place.
 */
#include "engine/inject/Builder.h"

#include "engine/core/Errors.h"

#include <algorithm>
#include <fmt/format.h>
#include <unordered_map>

namespace Engine
{

Recipe& Builder::AddRecipe(const ServiceKey& type, Lifetime lifetime)
{
    // Each recipe has its own allocation, so the reference returned here stays valid while the
    // vector grows or is sorted.
    Recipe& recipe = *recipes.emplace_back(std::make_unique<Recipe>());
    recipe.Name = &type;
    recipe.Lifespan = lifetime;
    recipe.Answers.push_back({&type, [](void* object) { return object; }});
    return recipe;
}

std::vector<std::unique_ptr<Recipe>> Builder::TakeRecipes()
{
    if (!order.empty()) SortRecipes();
    // Numbered after sorting, so that Place matches the index in the result.
    for (std::size_t i = 0; i < recipes.size(); i++)
        recipes[i]->Place = i;
    return std::move(recipes);
}

void Builder::SortRecipes()
{
    std::unordered_map<std::string_view, std::size_t> places;
    // A name listed twice keeps its first place: A, B, A gives A 0 and B 1.
    for (const std::string_view listed : order)
        places.try_emplace(listed, places.size());

    const auto place = [&](const std::unique_ptr<Recipe>& recipe) {
        const auto found = places.find(recipe->Name->ShortName());
        if (found != places.end()) return found->second;
        throw InvalidOperationError(fmt::format("{} is registered, but missing in the list that orders the services.",
                                                recipe->Name->ShortName()));
    };
    // Stable, because several recipes of one class share a place and the last registered must stay
    // last.
    std::ranges::stable_sort(recipes, {}, place);
}

} // namespace Engine
