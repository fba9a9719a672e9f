#pragma once

#include "engine/data/TypeOf.h"
#include "engine/inject/All.h"
#include "game/common/UsingEngine.h"

#include <memory>
#include <string_view>
#include <vector>

namespace KV
{

/// Anything that the player can receive, as authored data.
class IGameContent
{
public:
    virtual ~IGameContent() = default;

    BOOST_DESCRIBE_CLASS(IGameContent, (), (), (), ())
};

/// What a restored purchase may grant once more.
class IRestorableGameContent : public IGameContent
{
public:
    BOOST_DESCRIBE_CLASS(IRestorableGameContent, (IGameContent), (), (), ())
};

using GameContents = std::vector<std::shared_ptr<IGameContent>>;

class IGameContentHandler
{
public:
    virtual ~IGameContentHandler() = default;
    virtual void Process(const IGameContent& content, std::string_view source) = 0;
    virtual void Process(const GameContents& contents, std::string_view source) = 0;
};

/// Grants one kind of content. It lives with that content.
class IGameContentProcessor
{
public:
    virtual ~IGameContentProcessor() = default;

    /// False when the content isn't of its kind. What is inside the content it can pass on to `handler`.
    virtual bool TryProcess(const IGameContent& content, IGameContentHandler& handler, std::string_view source) = 0;
};

/// The one road on which the player receives things: the first processor that accepts a piece grants it.
class GameContentGrantingSystem : public IGameContentHandler
{
public:
    explicit GameContentGrantingSystem(All<IGameContentProcessor> processors) : processors(std::move(processors)) {}

    /// InvalidOperationError when nobody accepts it.
    void Process(const IGameContent& content, std::string_view source) override;

    /// One after another. What was granted before an error stays granted.
    void Process(const GameContents& contents, std::string_view source) override;

private:
    All<IGameContentProcessor> processors;
};

} // namespace KV
