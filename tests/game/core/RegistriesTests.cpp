/*
 * Checks that restrictions, requirements, content and commands each reach the handler registered
 * for them in a scope. Services registers the core types, then builds an outermost scope holding
 * the real processors and executors over an inventory of 100 SoftCurrency. The tests resolve a
 * dispatcher from a scope, hand it shared objects or plain pointers, and judge it by its result,
 * its error text or the quantity left in stock. Since the stock changes as a test runs, the order
 * of calls within a test matters, while each Services starts afresh.
 */
#include "engine/core/Errors.h"
#include "engine/inject/Builder.h"
#include "engine/inject/Scope.h"
#include "game/core/CoreTypes.h"
#include "game/core/commands/CallbackCommand.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/core/inventory/InventoryItemContent.h"
#include "game/core/inventory/InventoryItemRequirement.h"
#include "game/core/requirements/RequirementsExecutor.h"
#include "game/core/restrictions/RestrictionsProcessor.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

struct DerivedRestriction : BoolRestriction
{};

struct FreeContent : IGameContent
{};

// Catches only Error, so an exception of an unrelated type escapes and fails the test. When
// nothing is thrown it returns a phrase that matches none of the expected messages.
template <class Error, class Call>
std::string MessageOf(Call call)
{
    try
    {
        call();
        return "nothing was thrown";
    }
    catch (const Error& error)
    {
        return error.Sentence();
    }
}

struct Services
{
    Services()
    {
        RegisterCoreTypes(Types);
        auto config = std::make_shared<InventoryConfig>();
        // The tests count on this amount: a price of 60 can be paid once but not twice, and two
        // grants of 5 bring it to 110.
        config->Items = {{ItemType::SoftCurrency, {.InitialQuantity = 100}}};
        Scope = Engine::Scope::CreateOutermost([&](Builder& builder) {
            builder.Use(config);
            builder.Add<InventoryStorage>();
            builder.Add<InventoryItemContentProcessor>().As<IGameContentProcessor>();
            builder.Add<GameContentGrantingSystem>().As<IGameContentHandler>();
            builder.Add<InventoryItemExecutor>().As<IRequirementExecutor>();
            builder.Add<AutomaticRequirementExecutor>().As<IRequirementExecutor>();
            builder.Add<RequirementsExecutor>();
            builder.Add<BoolRestrictionProcessor>().As<IRestrictionProcessor>();
            builder.Add<RestrictionsProcessor>();
            // Scoped gives every scope a factory of its own. With one factory shared by all
            // scopes, a command made in a child scope would be handed the outermost scope.
            builder.Add<CommandsFactory>(Lifetime::Scoped);
        });
    }

    // Declared before the scope so that it is destroyed after the scope has been released.
    TypeRegistry Types;
    std::shared_ptr<Engine::Scope> Scope;
};

TEST(Restrictions, AreJudgedByTheProcessorOfTheirExactClass)
{
    Services services;
    const auto& processor = services.Scope->Get<RestrictionsProcessor>();
    const auto make = [](bool pass) {
        auto restriction = std::make_shared<BoolRestriction>();
        restriction->Pass = pass;
        return restriction;
    };
    // Inherits from BoolRestriction but has no processor registered for its own class, so dispatch
    // by exact class can't find one.
    const auto unknown = std::make_shared<DerivedRestriction>();
    EXPECT_TRUE(processor.IsPassed(Restrictions{}));
    // Empty lists pass, and null entries are skipped rather than refused.
    EXPECT_TRUE(processor.IsPassed({make(true), nullptr, make(true)}));
    // The first failure ends the check: had the unknown restriction been reached, this call would
    // have thrown as the next one does.
    EXPECT_FALSE(processor.IsPassed({make(true), make(false), unknown}));
    EXPECT_TRUE(MessageOf<InvalidOperationError>([&] {
                    processor.IsPassed({make(true), unknown});
                }).starts_with("No processor found for restriction of type "));
}

// Refuses whatever it is given, so the outcome shows which of two processors for the same class
// was asked.
struct SternProcessor : RestrictionProcessor<BoolRestriction>
{
    bool IsPassedInternal(const BoolRestriction&) override { return false; }
};

TEST(Registries, OfOneClassHoldTheLaterProcessorAndOneExecutor)
{
    const TypeRegistry types;
    const auto scope = Engine::Scope::CreateOutermost([](Builder& builder) {
        builder.Add<BoolRestrictionProcessor>().As<IRestrictionProcessor>();
        builder.Add<SternProcessor>().As<IRestrictionProcessor>();
        builder.Add<RestrictionsProcessor>();
        builder.Add<AutomaticRequirementExecutor>().As<IRequirementExecutor>();
        builder.Add<AutomaticRequirementExecutor>().As<IRequirementExecutor>();
        builder.Add<RequirementsExecutor>();
    });
    // A restriction that BoolRestrictionProcessor would let pass, so a refusal can come only from
    // SternProcessor, which was added later.
    BoolRestriction open;
    open.Pass = true;
    EXPECT_FALSE(scope->Get<RestrictionsProcessor>().IsPassed(&open));
    // Executors are stricter than processors: two for one requirement class are an error. It
    // appears when RequirementsExecutor is resolved, since building the scope above went through.
    EXPECT_THROW(scope->Get<RequirementsExecutor>(), ArgumentError);
}

TEST(Requirements, ArePaidByTheirExecutor)
{
    Services services;
    const auto& executor = services.Scope->Get<RequirementsExecutor>();
    const auto price = std::make_shared<InventoryItemRequirement>();
    price->Value = {ItemType::SoftCurrency, 60};
    const auto pay = [&](const Token& token) { return executor.ExecuteAsync(price, "shop", token).Result(); };
    CancellationSource cancelled;
    cancelled.Cancel();
    // Neither the cancelled attempt nor Evaluate may take anything. If either had removed 60, only
    // 40 would be left and the payment after them would fail.
    EXPECT_EQ(pay(cancelled.GetToken()), RequirementResult::Cancelled);
    EXPECT_EQ(executor.Evaluate(price.get()), RequirementResult::Succeeded);
    EXPECT_EQ(pay({}), RequirementResult::Succeeded);
    // The successful payment left 100 - 60 = 40, which is less than 60.
    EXPECT_EQ(pay({}), RequirementResult::InsufficientResources);
    // Null has no class to look up, so the message ends where the name of the type would follow.
    EXPECT_EQ(MessageOf<InvalidOperationError>([&] { executor.Evaluate(nullptr); }),
              "No executor found for requirement of type ");
}

TEST(Granting, StopsAtTheFirstPieceThatNobodyAccepts)
{
    Services services;
    auto& handler = services.Scope->Get<IGameContentHandler>();
    const auto coins = std::make_shared<InventoryItemContent>(ItemType::SoftCurrency, 5);
    // Pieces are granted in order and without rollback: the first 5 coins stay granted,
    // FreeContent has no processor and throws, and the last coins are never reached.
    EXPECT_THROW(handler.Process({coins, std::make_shared<FreeContent>(), coins}, "test"), InvalidOperationError);
    EXPECT_THROW(handler.Process({coins, nullptr, coins}, "test"), InvalidOperationError);
    // Two calls that each granted one piece give 100 + 5 + 5 = 110. Undoing the grants would give
    // 100, and carrying on past the bad piece would give 120.
    EXPECT_EQ(services.Scope->Get<InventoryStorage>().GetItemData(ItemType::SoftCurrency).Quantity.Value(), 110);
}

// Keeps a reference to the scope it was constructed with, so that a test can compare addresses and
// tell which scope the factory passed in.
struct WhereCommand : ICommand
{
    explicit WhereCommand(Scope& scope) : Home(scope) {}

    void Execute() override {}

    Scope& Home;
};

TEST(Commands, SeeTheScopeOfTheirFactory)
{
    Services services;
    Scope& level = services.Scope->CreateChild();
    EXPECT_EQ(&services.Scope->Get<CommandsFactory>().Create<WhereCommand>()->Home, services.Scope.get());
    EXPECT_EQ(&level.Get<CommandsFactory>().Create<WhereCommand>()->Home, &level);
    // A command that was given no callback must still be executable.
    CallbackCommand().Execute();
}

} // namespace
