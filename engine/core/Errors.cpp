/*
 * Builds the errors by moving their texts down to the base classes, and turns whatever was thrown
 * back into a sentence for logs.
 */
#include "engine/core/Errors.h"

namespace Engine
{

Error::Error(std::string sentence, std::exception_ptr cause, std::source_location place)
    : sentence(std::move(sentence)), cause(std::move(cause)), place(place)
{}

ArgumentError::ArgumentError(std::string sentence, std::string parameter, std::exception_ptr cause,
                             std::source_location place)
    : Error(std::move(sentence), std::move(cause), place), parameter(std::move(parameter))
{}

// The place is handed on, because the default of the base would name this constructor and not the
// line that made the error.
ArgumentNullError::ArgumentNullError(std::string parameter, std::string sentence, std::source_location place)
    : ArgumentError(std::move(sentence), std::move(parameter), {}, place)
{}

ArgumentOutOfRangeError::ArgumentOutOfRangeError(std::string parameter, std::string value, std::string sentence,
                                                 std::source_location place)
    : ArgumentError(std::move(sentence), std::move(parameter), {}, place), value(std::move(value))
{}

std::string DescribeError(const std::exception_ptr& error)
{
    // Rethrowing an empty pointer is undefined, so it is answered first.
    if (!error) return "No error.";
    try
    {
        std::rethrow_exception(error);
    }
    catch (const std::exception& known)
    {
        return known.what();
    }
    catch (const Cancelled&)
    {
        // Needs a branch of its own, since Cancelled is no std::exception.
        return "The operation was cancelled.";
    }
    catch (...)
    {
        return "An error of an unknown kind.";
    }
}

} // namespace Engine
