/*
 * Writes marks straight into the Member, EnumValue or TypeInfo being described. MemberMarks holds
 * a reference, so the copy each method returns changes the same member and calls can be chained.
 * The typed templates in the header turn member pointers and enum values into offsets and numbers
 * before calling TypeMarks.
 */
#include "engine/data/Marks.h"

#include "engine/core/Errors.h"

#include <algorithm>
#include <fmt/format.h>

namespace Engine
{

MemberMarks MemberMarks::Named(std::string_view key) const
{
    member.Key = key;
    return *this;
}

MemberMarks MemberMarks::Formerly(std::string_view key) const
{
    member.FormerKeys.push_back(key);
    return *this;
}

MemberMarks MemberMarks::Required() const
{
    member.IsRequired = true;
    return *this;
}

MemberMarks MemberMarks::NotNull() const
{
    member.IsNotNull = true;
    return *this;
}

MemberMarks MemberMarks::Range(double least, double most) const
{
    member.Least = least;
    member.Most = most;
    return *this;
}

MemberMarks MemberMarks::AtLeast(double least) const
{
    // Leaves an upper limit from an earlier Range in place.
    member.Least = least;
    return *this;
}

MemberMarks MemberMarks::Main() const
{
    member.IsMain = true;
    return *this;
}

MemberMarks MemberMarks::Secret() const
{
    member.IsSecret = true;
    return *this;
}

Member& TypeMarks::MemberAt(std::size_t offset) const
{
    return const_cast<Member&>(type.MemberAt(offset));
}

EnumValue& TypeMarks::ValueOf(std::int64_t value) const
{
    const auto found = std::ranges::find(type.values, value, &EnumValue::Value);
    if (found == type.values.end())
        throw InvalidOperationError(fmt::format("{} marks a value that its description lacks.", type.Name()));
    return *found;
}

void TypeMarks::AddNeed(const TypeInfo& (*component)()) const
{
    // Keeps the function and doesn't call it, so two components may need each other.
    type.needs.push_back(component);
}

void TypeMarks::SetNotNull() const
{
    // Reaches only members already in the description.
    for (Member& member : type.members)
        member.IsNotNull = true;
}

void TypeMarks::SetOnlyOne() const
{
    type.isOnlyOne = true;
}

void TypeMarks::SetRow() const
{
    type.isRow = true;
}

void TypeMarks::SetNamed(const TypeInfo& (*resource)()) const
{
    type.elementOf = resource;
}

JsonForm& TypeMarks::Form() const
{
    // Shape replaces this form whole while Short sets two parts of it, so with both, Shape comes
    // first.
    return type.form;
}

} // namespace Engine
