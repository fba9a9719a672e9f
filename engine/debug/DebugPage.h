#pragma once

#include "engine/data/TypeOf.h"
#include "engine/debug/DebugOption.h"

#include <concepts>
#include <deque>
#include <functional>
#include <string>
#include <vector>

namespace Engine
{

/// A page of the debug panel, there for as long as this lives. Pages of the same name share a tab.
///
///     DebugPage page{"Game"};
///     page.Value("Inventory", "SoftCurrency", [this] { return inventory.Get(Soft); }, [this](int n) { … });
///     page.Choice("Levels", "LevelsList", names, [this] { return current; }, [this](int index) { Load(index); });
///     page.Action("Technical", "Save", [this] { persistence.Save(); });
///     page.Fields("Shooting", *shootingConfig);
///
/// One without a name isn't on the panel: its options are for scripts and tests.
///
/// Getters run only while their line is on the screen; setters run once for each finished edit. Category and name make
/// the path by which scripts and tests reach an option.
class DebugPage
{
public:
    explicit DebugPage(std::string name);
    ~DebugPage();
    DebugPage(const DebugPage&) = delete;
    DebugPage& operator=(const DebugPage&) = delete;

    const std::string& Name() const { return name; }

    /// A flag, number, text or described enum, or any other described value, as JSON. Without `set` it can only be
    /// read.
    template <std::invocable Get, class Set = std::nullptr_t>
    void Value(std::string_view category, std::string_view option, Get get, Set set = nullptr)
    {
        using T = std::decay_t<std::invoke_result_t<Get&>>;
        DebugOption added{.Type = &TypeOf<T>(), .Read = [get = std::move(get)]() mutable {
                              const T value = get();
                              return ToDebugText(TypeOf<T>(), &value);
                          }};
        if constexpr (!std::is_null_pointer_v<Set>)
            added.Write = [set = std::move(set)](std::string_view text) mutable {
                T value{};
                ReadDebugText(text, TypeOf<T>(), &value);
                set(value);
            };
        Add(category, option, std::move(added));
    }

    /// One of these texts, by its index; -1 when it is none.
    void Choice(std::string_view category, std::string_view option, std::vector<std::string> items,
                std::function<int()> get, std::function<void(int)> set);

    void Action(std::string_view category, std::string_view option, std::function<void()> run);

    /// All described fields, edited in place. The object must outlive the page.
    template <class T>
    void Fields(std::string_view category, T& object)
    {
        AddFields(category, {}, TypeOf<T>(), &object);
    }

    /// Takes all options away.
    void Clear() { options.clear(); }

    std::deque<DebugOption>& Options() { return options; }

private:
    void Add(std::string_view category, std::string_view option, DebugOption added);
    void AddFields(std::string_view category, const std::string& outer, const TypeInfo& type, void* object);

    std::string name;
    std::deque<DebugOption> options;
    std::weak_ptr<void> panel; // gone with the application
};

} // namespace Engine
