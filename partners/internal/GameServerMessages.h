#pragma once

#include "engine/data/Marks.h"

#include <string>

namespace Partners
{

// What the game server and its client say to each other, as JSON.

struct SignIn
{
    std::string Secret;
    bool Create = false; // an account, when there is none

    BOOST_DESCRIBE_CLASS(SignIn, (), (Secret, Create), (), ())
};

struct Renewal
{
    std::string Refresh;

    BOOST_DESCRIBE_CLASS(Renewal, (), (Refresh), (), ())
};

/// The answer to both.
struct SignedIn
{
    std::string User, Token, Refresh;
    double Seconds = 0; // until the token expires

    static void Mark(Engine::Marks<SignedIn>& marks)
    {
        marks[&SignedIn::User].Required();
        marks[&SignedIn::Token].Required();
        marks[&SignedIn::Refresh].Required();
    }

    BOOST_DESCRIBE_CLASS(SignedIn, (), (User, Token, Refresh, Seconds), (), ())
};

} // namespace Partners
