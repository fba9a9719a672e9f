/*
 * Walks the object tree of each view asset and resolves its bindings against described classes, so
 * nothing has to run. `CheckViews` starts one walk per view with the view's own view model as the
 * sole source of names. `CheckObject` then adds the sources of an object, checks its binding
 * entries and item templates, descends to its children and drops those sources again. Names are
 * looked up from the nearest source outwards. Where a type can't be told, the lookup ends without
 * a report, so what gets reported is what the classes prove wrong.
 */
#include "engine/ui/binding/ViewCheck.h"

#include "engine/data/Assets.h"
#include "engine/data/Suggest.h"
#include "engine/data/TypeRegistry.h"
#include "engine/scene/TemplateFile.h"
#include "engine/scene/TreeReader.h"
#include "engine/ui/ItemPicker.h"
#include "engine/ui/UIView.h"
#include "engine/ui/binding/Bindings.h"
#include "engine/ui/binding/Operator.h"
#include "engine/ui/binding/ViewModelComponent.h"

#include <fmt/format.h>
#include <set>

namespace Engine
{

namespace
{

/// Follows the bindings of one view through its tree, with the classes of the view models that will be there.
class ViewChecker
{
public:
    explicit ViewChecker(Assets& assets) : assets(assets) {}

    /// `file` is named where something without a place of its own is wrong.
    void Check(const std::string& name, SceneObject& tree, const TypeInfo& viewModel)
    {
        file = name;
        // A pair of tree and class is noted before it is walked. Without that, a template whose
        // items use the same template again would never end.
        if (!done.emplace(&tree, &viewModel).second) return;
        SceneObject* const outerTop = std::exchange(top, &tree);
        // A template sees its own view model and nothing of the view around it, so the outer
        // sources are set aside and put back afterwards. `top` goes with them, since places are
        // told from it.
        const std::vector<Source> outerSources = std::exchange(sources, {{&viewModel, {}, nullptr}});
        CheckObject(tree, true);
        sources = outerSources;
        top = outerTop;
    }

private:
    /// What gives names: a view model, or an operator's result.
    struct Source
    {
        const TypeInfo* Class = nullptr; // null where it can't be told
        std::string Name;                // of a result
        const TypeInfo* Result = nullptr;
    };

    void CheckObject(SceneObject& object, bool isTop)
    {
        // What lies below this index comes from the objects above. A view model component's own
        // path is resolved against just that part, so that it doesn't search the view model it is
        // about to open.
        const std::size_t outside = sources.size();
        const Bindings* bindings = object.Get<Bindings>();
        std::vector<BindingSource*> found;
        object.GetAll<BindingSource>(found);
        // All sources of the object go in before its entries are checked: a binding may use one
        // that stands later among the components.
        for (BindingSource* source : found)
            AddSource(*source, bindings, isTop);
        if (bindings)
            for (const AuthoredBindings::Entry& entry : bindings->Entries)
                CheckEntry(entry, object, outside);
        std::vector<ItemPicker*> pickers;
        object.GetAll<ItemPicker>(pickers);
        for (const ItemPicker* picker : pickers)
            CheckItems(*picker);
        for (Transform* child : object.GetTransform().Children())
            CheckObject(child->Object(), false);
        // Siblings must not see each other's names.
        sources.resize(outside);
    }

    void AddSource(BindingSource& source, const Bindings* bindings, bool isTop)
    {
        if (auto* made = source.As<OperatorBase>())
        {
            // An operator without an output type leaves both pointers null and so counts as a
            // source that can't be told.
            sources.push_back({nullptr, made->Result, made->Output().Type});
            return;
        }
        if (!source.As<ViewModelComponent>())
        {
            sources.push_back({}); // of the game's own: anything may come from it
            return;
        }
        const AuthoredBindings::Entry* opened = nullptr;
        if (bindings)
            for (const AuthoredBindings::Entry& entry : bindings->Entries)
                if (entry.Target == Ref(source)) opened = &entry;
        // If the path can't be resolved, `Pointee` passes the null on. The source then hides what
        // is further out, and names below it go unreported. At the top an unbound component adds
        // nothing, because `Check` has already put the view's class there.
        if (opened)
            sources.push_back({Pointee(Resolve(*opened, sources.size())), {}, nullptr});
        else if (!isTop)
            sources.push_back({}); // code gives it something
    }

    /// The class of the view model that a variable holds.
    static const TypeInfo* Pointee(const TypeInfo* handle)
    {
        if (!handle || !handle->HasElement() || handle->Element().Kind() != TypeKind::Pointer) return nullptr;
        return &handle->Element().Element();
    }

    // Item templates are keyed by the name of a view model class. Each is checked as a tree of its
    // own, with that class as its first source; a known class without a template is passed over.
    void CheckItems(const ItemPicker& picker)
    {
        for (const auto& [name, model] : picker.Templates)
        {
            const TypeInfo* type = assets.Types().Find(name);
            if (type && model)
                Check(file, *model, *type);
            else if (!type)
                Report({.File = file}, picker.Object(), &picker, fmt::format("There is no view model \"{}\"", name),
                       {});
        }
    }

    // Checks the names in all parts of the expression, but the type against the member just for a
    // plain one. With operators or several parts, the type of a handle says nothing about the
    // final value.
    void CheckEntry(const AuthoredBindings::Entry& entry, SceneObject& object, std::size_t outside)
    {
        Component* target = entry.Target.Get();
        const bool isSource = target && target->As<ViewModelComponent>();
        const TypeInfo* last = nullptr;
        for (const BindingExpression::Part& part : BindingExpression::Parse(entry.Binding.Text).Parts)
        {
            last = ResolvePart(part, isSource ? outside : sources.size(), &entry);
            for (const std::string& name : part.Operators)
                if (const TypeInfo* type = assets.Types().Find(name); !type || !type->Is(TypeOf<OperatorBase>()))
                    Report(entry.Binding, object, target, fmt::format("There is no operator \"{}\"", name), {});
            if (!part.Operators.empty()) last = nullptr;
        }
        if (last && target && BindingExpression::Parse(entry.Binding.Text).IsPlain())
            if (const std::string fault = Bindings::FaultOf(*target, entry.Binding.Member, *last); !fault.empty())
                Report(entry.Binding, object, target, fault, {});
    }

    const TypeInfo* Resolve(const AuthoredBindings::Entry& entry, std::size_t visible)
    {
        const BindingExpression expression = BindingExpression::Parse(entry.Binding.Text);
        return expression.IsPlain() ? ResolvePart(expression.Parts.front(), visible, nullptr) : nullptr;
    }

    /// The type of the handle at the path's end, or null. With an entry, what is missing is reported.
    const TypeInfo* ResolvePart(const BindingExpression::Part& part, std::size_t visible,
                                const AuthoredBindings::Entry* entry)
    {
        const TypeInfo* handle = nullptr;
        const TypeInfo* searched = nullptr;
        // Goes from the nearest source outwards until one has the name. With a view model and then
        // a result "Count" as sources, "Count" ends at the result, while "Name" passes it and is
        // sought in the view model.
        for (std::size_t i = visible; i-- > 0 && !handle;)
        {
            const Source& source = sources[i];
            if (source.Result && source.Name == part.Path.front()) handle = source.Result;
            // Such a source could have the name, so neither a report nor a match further out would
            // be certain.
            if (!source.Result && !source.Class) return nullptr;
            if (source.Class) handle = FindHandle(*source.Class, part.Path.front());
            // The nearest class is the one that a report names and takes its suggestions from.
            if (!searched) searched = source.Class;
        }
        if (!handle && searched && entry) ReportMember(*entry, part.Path.front(), *searched);
        // Each further name needs a handle that holds a pointer to a described class. On another
        // handle the path ends as null without a report, since there is no class to name.
        for (std::size_t i = 1; i < part.Path.size() && handle; i++)
        {
            const TypeInfo* type = Pointee(handle);
            handle = type ? FindHandle(*type, part.Path[i]) : nullptr;
            if (type && !handle && entry) ReportMember(*entry, part.Path[i], *type);
        }
        return handle;
    }

    /// Of the class or of one derived from it, since that may be what comes.
    const TypeInfo* FindHandle(const TypeInfo& type, std::string_view name) const
    {
        if (const Member* member = type.FindMember(name)) return &member->Type();
        for (const TypeInfo* derived : assets.Types().Derived(type))
            if (const Member* member = derived->FindMember(name)) return &member->Type();
        return nullptr;
    }

    // Offers the class's member names to `Suggest` for what may have been meant. An entry without
    // a target is placed at the top of the tree.
    void ReportMember(const AuthoredBindings::Entry& entry, const std::string& name, const TypeInfo& type)
    {
        std::vector<std::string_view> names;
        for (const Member& member : type.Members())
            names.push_back(member.Name);
        const Component* target = entry.Target.Get();
        Report(entry.Binding, target ? target->Object() : *top, target,
               fmt::format("There is no member \"{}\" in {}", name, type.Name()), std::string(Suggest(name, names)));
    }

    void Report(const AuthoredBinding& binding, SceneObject& object, const Component* component, std::string message,
                std::string meant)
    {
        AssetFault fault{binding.File,       binding.Line,
                         binding.Column,     TreeReader::PlaceOf(object, *top, component),
                         std::move(message), std::move(meant)};
        // The whole text is the key, so the same fault found through a second view or class is
        // reported once.
        if (reported.insert(fault.ToText()).second) assets.Report(fault);
    }

    Assets& assets;
    std::string file;
    SceneObject* top = nullptr;
    std::vector<Source> sources; // the nearest last
    std::set<std::pair<const SceneObject*, const TypeInfo*>> done;
    std::set<std::string> reported; // a template may be in many views
};

// One checker serves all paths, so its memory of walked trees and reported faults spans the views.
// Files without a `UIView` on their top object are skipped.
void CheckViews(Assets& assets)
{
    ViewChecker checker(assets);
    for (const std::string& path : assets.Paths())
        if (const auto file = assets.Find<TemplateFile>(path))
            if (const UIView* view = file->Top().Get<UIView>()) checker.Check(path, file->Top(), view->ViewModelType());
}

} // namespace

void AddViewCheck(Assets& assets)
{
    assets.AddRule(&CheckViews);
}

} // namespace Engine
