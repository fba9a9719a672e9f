#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <variant>

namespace Engine
{

/// Small values that the program keeps between two runs, by key: text and numbers. Written by Flush, when the program
/// loses the focus, and at its end.
class Preferences
{
public:
    /// A damaged file is set aside as "….damaged" with a logged error, and nothing is known.
    explicit Preferences(std::filesystem::path file);
    ~Preferences();
    Preferences(const Preferences&) = delete;
    Preferences& operator=(const Preferences&) = delete;

    /// `fallback` when there is no such key, or when it holds a value of the other kind.
    std::string Text(std::string_view key, std::string_view fallback = {}) const;
    double Number(std::string_view key, double fallback = 0) const;

    void SetText(std::string_view key, std::string_view value);
    void SetNumber(std::string_view key, double value);

    bool Has(std::string_view key) const;
    void Delete(std::string_view key);
    void DeleteAll();

    /// Writes what has changed. A failure is logged, and the next Flush tries again.
    void Flush();

private:
    using Value = std::variant<double, std::string>;

    void Read();
    void Set(std::string_view key, Value value);

    std::filesystem::path file;
    std::map<std::string, Value, std::less<>> values;
    bool hasChanged = false;
};

} // namespace Engine
