#pragma once

#include "engine/async/Link.h"
#include "engine/core/Clock.h"
#include "engine/core/Subscription.h"

#include <boost/smart_ptr/intrusive_ptr.hpp>
#include <functional>
#include <initializer_list>

namespace Engine
{

class CancellationState;
void intrusive_ptr_add_ref(CancellationState* state);
void intrusive_ptr_release(CancellationState* state);

/// Hears once of a cancellation, unless it leaves before.
class CancelListener : public Link
{
public:
    virtual void OnCancelled() = 0;

protected:
    ~CancelListener() = default;
};

/// Passed to work that somebody may want to stop. An empty one never cancels. Outlives its source, and two tokens of
/// one source are equal.
class Token
{
public:
    Token() = default;

    bool IsCancelled() const;
    void ThrowIfCancelled() const;

    /// Calls inside Cancel, in the order of registration, unless the subscription has gone; at once when it is too
    /// late.
    Subscription OnCancel(std::move_only_function<void()> callback) const;

    bool operator==(const Token& other) const { return state == other.state; }

    /// The same for those who bring their own memory. Not for a token that is cancelled already.
    void Listen(CancelListener& listener) const;

private:
    friend class CancellationSource;

    explicit Token(boost::intrusive_ptr<CancellationState> state) : state(std::move(state)) {}

    boost::intrusive_ptr<CancellationState> state;
};

/// Decides when its token cancels.
///
///     CancellationSource turn = CancellationSource::Linked({battle, caller});
///     turn.CancelAfter(30);
///     co_await Decide(turn.GetToken());
class CancellationSource
{
public:
    CancellationSource();
    CancellationSource(CancellationSource&& other) noexcept = default;
    CancellationSource& operator=(CancellationSource&& other) noexcept;

    /// Going is disposing: nothing is cancelled.
    ~CancellationSource();

    /// Cancels when one of the tokens does, at once when one has already.
    static CancellationSource Linked(std::initializer_list<Token> tokens);

    Token GetToken() const { return Token(state); }

    bool IsCancelled() const { return GetToken().IsCancelled(); }

    /// Resumes waits and runs callbacks inside the call, in the order in which they came; so look again afterwards at
    /// whether you still exist. An error of a callback doesn't stop the others; the first one reaches the caller.
    void Cancel();

    /// With the first Update at or after that moment; a later call replaces the earlier one.
    void CancelAfter(double seconds, Time time = Time::Scaled);

    /// Lets go without cancelling: from now on nothing cancels the token any more.
    void Dispose();

private:
    boost::intrusive_ptr<CancellationState> state;
};

} // namespace Engine
