#pragma once

#include "engine/data/TypeInfo.h"

#include <bit>
#include <boost/describe/class.hpp>
#include <boost/describe/enum.hpp>
#include <concepts>

namespace Engine
{

template <class T>
const TypeInfo& TypeOf();

/// Says about one member what its name, type and initial value can't.
class MemberMarks
{
public:
    explicit MemberMarks(Member& member) : member(member) {}

    /// The key in JSON, where it isn't the member's name.
    MemberMarks Named(std::string_view key) const;

    /// An older key that is still read.
    MemberMarks Formerly(std::string_view key) const;

    /// Missing or null is a fault.
    MemberMarks Required() const;

    /// May be missing, but an explicit null is a fault.
    MemberMarks NotNull() const;

    /// Limits, both included: the asset check reports a breach, debug pages make sliders of them, Limited() clamps.
    MemberMarks Range(double least, double most) const;
    MemberMarks AtLeast(double least) const;

    /// A plain value in an authored file sets this member: "Text": "Play".
    MemberMarks Main() const;

    /// Shown as *** wherever text is made for people.
    MemberMarks Secret() const;

private:
    Member& member;
};

/// The part of Marks that knows no types.
class TypeMarks
{
protected:
    explicit TypeMarks(TypeInfo& type) : type(type) {}

    Member& MemberAt(std::size_t offset) const;
    EnumValue& ValueOf(std::int64_t value) const;
    void AddNeed(const TypeInfo& (*component)()) const;
    void SetNotNull() const;
    void SetOnlyOne() const;
    void SetRow() const;
    void SetNamed(const TypeInfo& (*resource)()) const;
    JsonForm& Form() const;

private:
    TypeInfo& type;
};

/// Sparse marks beside a description, keyed by member pointer, so that a renamed member no longer compiles. A class has
/// them in a static function:
///
///     static void Mark(Marks<IapProduct>& marks)
///     {
///         marks[&IapProduct::StoreId].Required();
///         marks[&IapProduct::FallbackPrice].Formerly("editorPrice").AtLeast(0);
///     }
///     BOOST_DESCRIBE_CLASS(IapProduct, (ConfigAsset), (StoreId, FallbackPrice), (), ())
template <class T>
class Marks : TypeMarks
{
public:
    explicit Marks(TypeInfo& type) : TypeMarks(type) {}

    template <class Value, class Declaring>
        requires std::derived_from<T, Declaring>
    MemberMarks operator[](Value Declaring::* member) const
    {
        return MemberMarks(MemberAt(OffsetOf<Value>(member)));
    }

    /// The ABI of our compilers keeps a pointer to a data member as its offset.
    template <class Value>
    static std::size_t OffsetOf(Value T::* member)
    {
        return std::bit_cast<std::size_t>(member);
    }

    /// An explicit null is a fault for every member.
    void NotNull() const { SetNotNull(); }

    /// Adding this component adds a Component too, where the object has none.
    template <class Component>
    void Needs() const
    {
        AddNeed(&TypeOf<Component>);
    }

    /// An object can carry one such component.
    void OnlyOne() const { SetOnlyOne(); }

    /// The main member is the path of a resource that serves as a Resource: the asset check sees that it is there.
    template <class Resource>
    void Names() const
    {
        SetNamed(&TypeOf<Resource>);
    }

    /// In our own files the members may also be given as a list, in their order: [1, 4].
    void Row() const { SetRow(); }

    /// A shorter way to write a T in our own files; `read` gives false when the value isn't written so.
    void Short(std::function<bool(const JsonValue& from, T& to)> read,
               std::function<void(const T& from, JsonValue& to)> write = nullptr) const
    {
        Form().ReadShort = [read = std::move(read)](const JsonValue& from, void* to) {
            return read(from, *static_cast<T*>(to));
        };
        Form().WriteShort = JsonForm::Of<T>(nullptr, std::move(write)).Write;
    }

    /// The only shape of T in any JSON; see JsonForm.
    void Shape(std::function<void(const JsonValue& from, T& to)> read,
               std::function<void(const T& from, JsonValue& to)> write) const
    {
        Form() = JsonForm::Of<T>(std::move(read), std::move(write));
    }
};

/// Of an enum they stand in a free function beside it:
///
///     BOOST_DESCRIBE_ENUM(AdsPlacement, Revive, DailyChest)
///     inline void Mark(Marks<AdsPlacement>& marks) { marks[AdsPlacement::Revive].Text("ad_rewarded_revive"); }
template <class T>
    requires std::is_enum_v<T>
class Marks<T> : TypeMarks
{
public:
    explicit Marks(TypeInfo& type) : TypeMarks(type) {}

    class ValueMarks
    {
    public:
        explicit ValueMarks(EnumValue& value) : value(value) {}

        /// What EnumText gives: the text for people, or for analytics.
        void Text(std::string_view text) const { value.Text = text; }

    private:
        EnumValue& value;
    };

    ValueMarks operator[](T value) const { return ValueMarks(ValueOf(static_cast<std::int64_t>(value))); }
};

} // namespace Engine
