/*
 * Shares one counted state between a source and its tokens, and cancels through it. Listeners join
 * the state's list by way of a token; Cancel takes them off one at a time and calls them. A timer
 * polled in the Update phase or links to other tokens can trigger the same Cancel, and cancelling
 * or disposing drops both.
 */
#include "engine/async/Cancellation.h"

#include "engine/async/FrameLoop.h"
#include "engine/core/Errors.h"

#include <exception>
#include <memory>
#include <vector>

namespace Engine
{

namespace
{

class Callback final : public Registration, public CancelListener
{
public:
    explicit Callback(std::move_only_function<void()> callback) : callback(std::move(callback)) {}

    void Remove() noexcept override { Leave(); }

    void OnCancelled() override
    {
        // The callback may drop its own subscription; this second one holds the object until the
        // call is over.
        const Subscription keepsThis(*this);
        callback();
    }

private:
    std::move_only_function<void()> callback;
};

class Timer final : public Polled
{
public:
    Timer(CancellationState& state, double seconds, Time time) : state(state), moment(seconds, time) {}

    bool Poll() override;

private:
    CancellationState& state;
    Moment moment;
};

} // namespace

class CancellationState : public Pooled
{
public:
    void Cancel()
    {
        if (IsCancelled || IsDisposed) return;
        // A listener may drop the last source or token while the loop below still needs the state.
        const boost::intrusive_ptr<CancellationState> keepsThis(this);
        // Set before any listener runs, so that a nested Cancel returns at once and a late
        // OnCancel calls back directly instead of joining the list.
        IsCancelled = true;
        LetGo();
        std::exception_ptr firstError;
        // Starts from the head each time, because a listener may remove itself or others. Leaving
        // before the call lets the loop end even when a listener throws.
        while (!Listeners.IsAlone())
        {
            CancelListener& listener = static_cast<CancelListener&>(*Listeners.Next());
            listener.Leave();
            try
            {
                listener.OnCancelled();
            }
            catch (...)
            {
                if (!firstError) firstError = std::current_exception();
            }
        }
        if (firstError) std::rethrow_exception(firstError);
    }

    /// Of everything that could cancel it.
    void LetGo()
    {
        // The members are emptied first; their old contents, perhaps the timer that is calling,
        // are destroyed on return.
        const auto goes = std::move(Links);
        const auto timer = std::move(Timeout);
        Links.clear();
    }

    int References = 0;
    bool IsCancelled = false, IsDisposed = false;
    Link Listeners;
    std::vector<Subscription> Links;
    std::unique_ptr<Timer> Timeout;
};

bool Timer::Poll()
{
    if (!moment.HasCome()) return true;
    // Destroys this timer by way of LetGo, so no member may be touched afterwards.
    state.Cancel();
    return false;
}

void intrusive_ptr_add_ref(CancellationState* state)
{
    // A plain int, so a state and its tokens belong to one thread.
    state->References++;
}

void intrusive_ptr_release(CancellationState* state)
{
    if (--state->References == 0) delete state;
}

bool Token::IsCancelled() const
{
    return state && state->IsCancelled;
}

void Token::ThrowIfCancelled() const
{
    if (IsCancelled()) throw Cancelled();
}

Subscription Token::OnCancel(std::move_only_function<void()> callback) const
{
    if (!state) return {};
    if (state->IsCancelled)
    {
        callback();
        return {};
    }
    Callback* listener = new Callback(std::move(callback));
    Subscription subscription(*listener);
    Listen(*listener);
    return subscription;
}

void Token::Listen(CancelListener& listener) const
{
    if (state) listener.JoinBefore(state->Listeners);
}

CancellationSource::CancellationSource() : state(new CancellationState) {}

CancellationSource& CancellationSource::operator=(CancellationSource&& other) noexcept
{
    if (this == &other) return *this;
    Dispose();
    state = std::move(other.state);
    return *this;
}

CancellationSource::~CancellationSource()
{
    Dispose();
}

CancellationSource CancellationSource::Linked(std::initializer_list<Token> tokens)
{
    CancellationSource source;
    CancellationState* state = source.state.get();
    for (const Token& token : tokens)
    {
        if (state->IsCancelled) break;
        // A raw pointer is enough, because the state holds its links; a counted one would form a
        // cycle. A token that is cancelled already cancels the state inside this call and gives an
        // empty link.
        Subscription link = token.OnCancel([state] { state->Cancel(); });
        if (link && !state->IsCancelled) state->Links.push_back(std::move(link));
    }
    return source;
}

void CancellationSource::Cancel()
{
    if (state) state->Cancel();
}

void CancellationSource::CancelAfter(double seconds, Time time)
{
    if (!state || state->IsCancelled || state->IsDisposed) return;
    // The timer that this replaces is destroyed, and its Link takes it out of the phase.
    state->Timeout = std::make_unique<Timer>(*state, seconds, time);
    FrameLoop::Current().Add(Phase::Update, *state->Timeout);
}

void CancellationSource::Dispose()
{
    if (!state) return;
    state->IsDisposed = true;
    state->LetGo();
}

} // namespace Engine
