/*
 * Enters a page in the panel's list for as long as it lives and turns choices, actions and the
 * fields of an object into options made of closures. They all end in Add, which builds the path by
 * which the panel finds them. The page owns its options; the panel only holds a pointer to the
 * page.
 */
#include "engine/debug/DebugPage.h"

#include "engine/core/Errors.h"
#include "engine/debug/DebugPanel.h"

#include <algorithm>

namespace Engine
{

DebugPage::DebugPage(std::string name) : name(std::move(name))
{
    DebugPanel& current = DebugPanel::Current();
    current.pages.push_back(this);
    panel = current.life;
}

DebugPage::~DebugPage()
{
    // A page may outlive the panel, and then there is no list left to leave.
    if (!panel.expired()) std::erase(DebugPanel::Current().pages, this);
}

void DebugPage::Choice(std::string_view category, std::string_view option, std::vector<std::string> items,
                       std::function<int()> get, std::function<void(int)> set)
{
    const auto read = [get = std::move(get), items] {
        const int index = get();
        return index >= 0 && index < std::ssize(items) ? items[static_cast<std::size_t>(index)] : std::string();
    };
    const auto write = [set = std::move(set), items](std::string_view text) {
        // The index goes to the setter, so of two equal texts the first one counts: with A, B, A
        // the last line sets 0.
        const auto item = std::ranges::find(items, text);
        if (item == items.end()) throw InvalidDataError("There is no \"" + std::string(text) + "\" to choose.");
        set(static_cast<int>(item - items.begin()));
    };
    Add(category, option, {.Type = &TypeOf<int>(), .Read = read, .Write = write, .Items = items});
}

void DebugPage::Action(std::string_view category, std::string_view option, std::function<void()> run)
{
    Add(category, option, {.Run = std::move(run)});
}

void DebugPage::Add(std::string_view category, std::string_view option, DebugOption added)
{
    added.Path = std::string(category) + "/" + std::string(option);
    // Adding at the end of a deque leaves the other options where they are, so pointers to them
    // stay good.
    options.push_back(std::move(added));
}

/// The members of records stand on lines of their own.
void DebugPage::AddFields(std::string_view category, const std::string& outer, const TypeInfo& type, void* object)
{
    // The closures keep the address of each field, not a copy, so edits reach the object itself.
    for (const Member& member : type.Members())
    {
        const TypeInfo& inner = member.Type();
        const std::string option = outer + std::string(member.Name);
        void* const place = member.Address(object);
        if (inner.Kind() == TypeKind::Bindable || inner.Kind() == TypeKind::Reference ||
            inner.Kind() == TypeKind::Other || member.IsSecret)
            continue;
        // A plain record is taken apart and its name becomes a prefix: Force inside Recoil gets
        // the option name "Recoil.Force". One with a reader of its own, or a row, stays a single
        // line.
        if (inner.Kind() == TypeKind::Record && !inner.Form().Read && !inner.IsRow())
            AddFields(category, option + ".", inner, place);
        else
            Add(category, option,
                {.Type = &inner,
                 .Read = [place, &inner] { return ToDebugText(inner, place); },
                 .Write = [place, &inner](std::string_view text) { ReadDebugText(text, inner, place); }});
    }
}

} // namespace Engine
