/*
 * Checks an insertion-ordered map and set through the effects that a caller can see: what a
 * repeated key does, where a key lands when it comes back, and what a move leaves behind. The set
 * is also compared with a plain vector that goes through the same random changes, so the vector
 * defines the right answer.
 */
#include "engine/core/Errors.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/OrderedSet.h"
#include "engine/core/Random.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <memory>
#include <string>

namespace Engine
{

namespace
{

TEST(OrderedMap, KeepsTheOrderOfInsertion)
{
    OrderedMap<std::string, int> map{{"tank", 1}, {"plane", 2}, {"tank", 9}, {"boat", 3}};
    // This reference is used again after a removal, an insertion and the loop, so entries that
    // stay must keep their address.
    int& boat = map["boat"];
    EXPECT_TRUE(map.Remove("tank"));
    EXPECT_FALSE(map.Remove("tank"));
    // The key was removed before, so it comes back at the end and not at its old place in front.
    map["tank"] = 4;
    for (auto& [name, value] : map)
        value *= 10;
    EXPECT_EQ(boat, 30);
    EXPECT_EQ(map, (OrderedMap<std::string, int>{{"plane", 20}, {"boat", 30}, {"tank", 40}}));

    // The copy is declared first because declarators run from left to right, and the move empties
    // the map.
    OrderedMap<std::string, int> copy = map, moved = std::move(map);
    copy.RemoveIf([](const auto& item) { return item.second == 30; });
    copy["new"];
    EXPECT_EQ(copy, (OrderedMap<std::string, int>{{"plane", 20}, {"tank", 40}, {"new", 0}}));
    EXPECT_EQ(std::as_const(moved).At(std::string_view("boat")), 30);
    EXPECT_THROW(copy.At("boat"), KeyNotFoundError);
    EXPECT_TRUE(map.IsEmpty());
    // A map that was moved from must still take new entries.
    map.Add("again", 1);
    EXPECT_EQ(map.Count(), 1u);
}

TEST(OrderedMap, TakesKeysOfManyParts)
{
    OrderedMap<std::pair<int, IVec3>, std::unique_ptr<int>> map;
    map[{7, {1, 2, 3}}] = std::make_unique<int>(5);
    EXPECT_EQ(*map.At(std::pair(7, IVec3(1, 2, 3))), 5);
    EXPECT_EQ(map.Find(std::pair(7, IVec3(3, 2, 1))), nullptr);
}

TEST(OrderedSet, AgreesWithAPlainListUnderRandomChanges)
{
    Random random(3);
    OrderedSet<int> set;
    std::vector<int> list;
    for (int i = 0; i < 5000; i++)
    {
        const int item = random.Range(0, 50);
        // The search comes before the set changes, so the checks below compare both with the state
        // before this step.
        const auto found = std::ranges::find(list, item);
        EXPECT_EQ(set.Contains(item), found != list.end());
        if (random.Range(0, 2))
            EXPECT_EQ(set.Add(item), found == list.end());
        else
            EXPECT_EQ(set.Remove(item), found != list.end());
        if (set.Contains(item) && found == list.end())
            list.push_back(item);
        else if (!set.Contains(item) && found != list.end())
            list.erase(found);
    }
    EXPECT_TRUE(std::ranges::equal(set, list));
}

} // namespace
} // namespace Engine
