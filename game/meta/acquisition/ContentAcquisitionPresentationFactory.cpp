/*
 * Finds the presenter for a requirement or restriction by its runtime class and lets it make the
 * view model. The constructor sorts the presenters into two tables, one for ways of paying and one
 * for gates, and both are only read afterwards. The tables hold plain pointers, so the presenters
 * must outlive the factory.
 */
#include "game/meta/acquisition/ContentAcquisitionPresentationFactory.h"

#include "game/core/FullTypeName.h"

namespace KV
{

namespace
{

template <class Presenter>
void Add(std::unordered_map<std::type_index, Presenter*>& table, const std::type_info& type, Presenter& presenter)
{
    // The emplace leaves an existing entry in place and reports it, so a second presenter can't
    // silently replace the first.
    if (!table.emplace(type, &presenter).second)
        throw ArgumentError("Two presenters serve " + FullTypeName(type) + ".", "presenters");
}

template <class Presenter>
Presenter& Find(const std::unordered_map<std::type_index, Presenter*>& table, const std::type_info& type)
{
    const auto found = table.find(type);
    if (found == table.end()) throw KeyNotFoundError("Nothing presents " + FullTypeName(type) + ".");
    return *found->second;
}

} // namespace

ContentAcquisitionPresentationFactory::ContentAcquisitionPresentationFactory(
    All<IContentAcquisitionPresenter> allActions, All<IContentAcquisitionGatePresenter> allGates)
{
    for (IContentAcquisitionPresenter& presenter : allActions)
        Add(actions, presenter.RequirementType(), presenter);
    for (IContentAcquisitionGatePresenter& presenter : allGates)
        Add(gates, presenter.RestrictionType(), presenter);
}

ContentAcquisitionAction ContentAcquisitionPresentationFactory::CreateAction(const IRequirement& method) const
{
    // typeid gives the exact class of the object, so a subclass of a served requirement needs its
    // own presenter.
    return Find(actions, typeid(method)).Create(method);
}

ContentAcquisitionGate ContentAcquisitionPresentationFactory::CreateGate(const IRestriction* gate) const
{
    return gate ? Find(gates, typeid(*gate)).Create(*gate) : nullptr;
}

} // namespace KV
