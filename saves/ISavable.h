#pragma once

namespace Durabel
{

/// Owns a section of the record T.
template <class T>
class ISavable
{
public:
    virtual ~ISavable() = default;

    /// Takes over the section of a record that was loaded.
    virtual void Load(const T& data) = 0;

    /// Writes the section into the record that is about to be saved.
    virtual void Save(T& data) = 0;
};

} // namespace Durabel
