#pragma once

namespace Engine
{

/// A place in a list that its members form by themselves: joining and leaving cost a few writes and no memory, and a
/// member leaves when it goes. The list's owner holds one Link as its head.
class Link
{
public:
    constexpr Link() = default;
    Link(const Link&) = delete;
    Link& operator=(const Link&) = delete;

    ~Link() { Leave(); }

    bool IsAlone() const { return next == this; }

    /// The first member, when this is the head.
    Link* Next() const { return next; }

    /// Before the head is the end of the list.
    void JoinBefore(Link& other)
    {
        Leave();
        previous = other.previous;
        next = &other;
        previous->next = this;
        next->previous = this;
    }

    void Leave()
    {
        previous->next = next;
        next->previous = previous;
        previous = next = this;
    }

private:
    Link* previous = this;
    Link* next = this;
};

} // namespace Engine
