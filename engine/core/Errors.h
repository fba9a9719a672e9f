#pragma once

#include <exception>
#include <source_location>
#include <string>

namespace Engine
{

/// A broken contract or a failed operation: a full sentence, the error that led to it, and the place where it was made.
class Error : public std::exception
{
public:
    explicit Error(std::string sentence, std::exception_ptr cause = {},
                   std::source_location place = std::source_location::current());

    const char* what() const noexcept override { return sentence.c_str(); }

    const std::string& Sentence() const { return sentence; }

    const std::exception_ptr& Cause() const { return cause; }

    const std::source_location& Place() const { return place; }

private:
    std::string sentence;
    std::exception_ptr cause;
    std::source_location place;
};

/// An argument that the callee can't work with. The parameter's name is a member and never part of the sentence.
class ArgumentError : public Error
{
public:
    explicit ArgumentError(std::string sentence, std::string parameter = {}, std::exception_ptr cause = {},
                           std::source_location place = std::source_location::current());

    const std::string& Parameter() const { return parameter; }

private:
    std::string parameter;
};

class ArgumentNullError : public ArgumentError
{
public:
    explicit ArgumentNullError(std::string parameter, std::string sentence = "Value cannot be null.",
                               std::source_location place = std::source_location::current());
};

class ArgumentOutOfRangeError : public ArgumentError
{
public:
    explicit ArgumentOutOfRangeError(std::string parameter, std::string value = {},
                                     std::string sentence = "Specified argument was out of the range of valid values.",
                                     std::source_location place = std::source_location::current());

    const std::string& Value() const { return value; }

private:
    std::string value;
};

class InvalidOperationError : public Error
{
public:
    using Error::Error;
};

/// The object was used after its end.
class ObjectDisposedError : public InvalidOperationError
{
public:
    using InvalidOperationError::InvalidOperationError;
};

class InvalidDataError : public Error
{
public:
    using Error::Error;
};

class NotSupportedError : public Error
{
public:
    using Error::Error;
};

class KeyNotFoundError : public Error
{
public:
    using Error::Error;
};

class InvalidCastError : public Error
{
public:
    using Error::Error;
};

class OverflowError : public Error
{
public:
    using Error::Error;
};

/// Thrown out of a wait that was cancelled. It is neither an Error nor a std::exception, so that nobody swallows it by
/// accident; catch it by its own name.
struct Cancelled
{};

/// The sentence of whatever was thrown, for logs.
std::string DescribeError(const std::exception_ptr& error);

} // namespace Engine
