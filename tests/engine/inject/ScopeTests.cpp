#include "engine/inject/Builder.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

struct Storage : Living
{};

struct Shop : Living, ITickable
{
    explicit Shop(Storage& storage, int price) : Store(storage), Price(price) {}

    void Tick() override { Price++; }

    Storage& Store;
    int Price;
};

TEST(Scope, GivesAConstructorWhatItAsksFor)
{
    const auto scope = Scope::CreateOutermost([](Builder& builder) {
        builder.Add<Shop>().With(5);
        builder.Add<Storage>();
    });
    EXPECT_EQ(&scope->Get<Shop>().Store, &scope->Get<Storage>());
    scope->Tick(TickPhase::Update);
    EXPECT_EQ(scope->Get<Shop>().Price, 6);
}

} // namespace
