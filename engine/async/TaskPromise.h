#pragma once

// How the compiler turns a function that returns a Task into a coroutine. Callers read Task.h.

#include "engine/async/Task.h"
#include "engine/core/Living.h"

#include <array>
#include <source_location>
#include <span>
#include <string_view>
#include <type_traits>

namespace Engine
{

/// Awaits a task's end, whatever it is, and throws nothing.
template <std::derived_from<AnyTask> Awaited>
class TaskEnd
{
public:
    explicit TaskEnd(Awaited task) : task(std::move(task)) {}

    bool await_ready() const { return task.IsDone(); }

    void await_suspend(std::coroutine_handle<> frame)
    {
        waiter.Frame = frame;
        task.Await(waiter);
    }

    void await_resume() const {}

protected:
    Awaited task;
    Waiter waiter;
};

/// Awaits a task and gives its result.
template <class T>
class TaskResult : public TaskEnd<Task<T>>
{
public:
    using TaskEnd<Task<T>>::TaskEnd;

    T await_resume() { return std::move(this->task).Result(); }
};

template <class T>
TaskResult<T> operator co_await(Task<T> task)
{
    return TaskResult<T>(std::move(task));
}

/// A coroutine that has started and not ended yet.
class RunningTask : public Link
{
public:
    /// All of them, the oldest first.
    static inline constinit Link All;

    /// Those that keep this object. Whoever waits for one is cancelled at the start of the next frame.
    static void EndAllOf(const Life& object);

    std::source_location Place;
    std::coroutine_handle<> Frame;
    std::span<const Pin> Kept;
};

/// Values that refer to what others own.
template <class Value>
inline constexpr bool IsView = false;
template <>
inline constexpr bool IsView<std::string_view> = true;
template <class Element, std::size_t Size>
inline constexpr bool IsView<std::span<Element, Size>> = true;

/// What a parameter refers to, when the frame keeps it; otherwise void.
template <class Parameter>
using KeptObject = std::conditional_t<std::is_reference_v<Parameter> || std::is_pointer_v<Parameter>,
                                      std::remove_pointer_t<std::remove_reference_t<Parameter>>, void>;

/// Refuses what could be gone when the coroutine goes on, and answers whether the frame has to keep the parameter.
template <class Parameter>
consteval bool CheckParameter()
{
    using Object = std::remove_cv_t<KeptObject<Parameter>>;
    using Value = std::remove_cv_t<Parameter>;
    if constexpr (std::is_void_v<Object> && !std::is_pointer_v<Parameter>)
    {
        static_assert(!IsView<Value>, "A coroutine takes text as a std::string, and a list as a std::vector.");
        return false;
    }
    else if constexpr (std::is_function_v<Object>)
        return false;
    else
    {
        constexpr bool isComplete = requires { sizeof(Object); };
        static_assert(isComplete, "A coroutine lambda takes its captures along: [x](this auto) -> Task<> { ... }. "
                                  "For other parameters, include the header that defines their class.");
        if constexpr (isComplete)
        {
            constexpr bool canBeKept = std::is_base_of_v<Living, Object> || std::is_abstract_v<Object>;
            static_assert(canBeKept, "The parameters of a coroutine, and the object it belongs to, are values, Living "
                                     "objects, or interfaces of these. Nothing else can be kept while it waits.");
        }
        return true;
    }
}

/// Keeps the object of a member coroutine, and all objects that it was given.
template <int Count>
class KeptObjects
{
public:
    template <class Parameter>
    void Add(Parameter& parameter)
    {
        if constexpr (std::is_pointer_v<Parameter>)
        {
            if constexpr (std::is_class_v<std::remove_pointer_t<Parameter>>)
                if (parameter) Add(*parameter);
        }
        else if constexpr (std::is_base_of_v<Living, Parameter> || std::is_abstract_v<Parameter>)
            pins[count++] = Pin(LivingPart(parameter));
    }

    std::span<const Pin> Name(const char* coroutine)
    {
        for (Pin& pin : pins)
            pin.Name(coroutine, &RunningTask::EndAllOf);
        return pins;
    }

private:
    std::array<Pin, Count> pins;
    int count = 0;
};

template <>
class KeptObjects<0>
{
public:
    template <class Parameter>
    void Add(Parameter&)
    {}

    std::span<const Pin> Name(const char*) { return {}; }
};

template <class T>
class TaskPromiseResult
{
public:
    template <std::convertible_to<T> U = T>
    void return_value(U&& value)
    {
        state->Value.emplace(std::forward<U>(value));
        state->NoteValue();
    }

protected:
    boost::intrusive_ptr<ValueState<T>> state{new ValueState<T>};
};

template <>
class TaskPromiseResult<void>
{
public:
    void return_void() { state->NoteValue(); }

protected:
    boost::intrusive_ptr<TaskState> state{new TaskState};
};

template <class T, int KeptCount>
class TaskPromise : public TaskPromiseResult<T>, public Pooled
{
public:
    template <class... Parameters>
    explicit TaskPromise(Parameters&... parameters)
    {
        (kept.Add(parameters), ...);
    }

    TaskPromise(const TaskPromise&) = delete;
    TaskPromise& operator=(const TaskPromise&) = delete;

    ~TaskPromise()
    {
        if (this->state && !this->state->HasOneHolder()) CancelAbandoned(std::move(this->state));
    }

    Task<T> get_return_object() { return Task<T>(this->state); }

    std::suspend_never initial_suspend(std::source_location place = std::source_location::current())
    {
        running.Kept = kept.Name(place.function_name());
        running.Place = place;
        running.Frame = std::coroutine_handle<TaskPromise>::from_promise(*this);
        running.JoinBefore(RunningTask::All);
        return {};
    }

    void unhandled_exception() { this->state->NoteExceptionInFlight(); }

    /// Locals, parameters and captures go first, then the kept objects, then the waiters resume.
    auto final_suspend() noexcept
    {
        struct End
        {
            bool await_ready() const noexcept { return false; }

            std::coroutine_handle<> await_suspend(std::coroutine_handle<TaskPromise> frame) const noexcept
            {
                const boost::intrusive_ptr<TaskState> state = std::move(frame.promise().state);
                {
                    [[maybe_unused]] const auto kept = std::move(frame.promise().kept);
                    frame.destroy();
                }
                return state->Publish();
            }

            void await_resume() const noexcept {}
        };

        return End();
    }

private:
    [[no_unique_address]] KeptObjects<KeptCount> kept;
    RunningTask running;
};

} // namespace Engine

template <class T, class... Parameters>
struct std::coroutine_traits<Engine::Task<T>, Parameters...>
{
    using promise_type = Engine::TaskPromise<T, (0 + ... + Engine::CheckParameter<Parameters>())>;
};
