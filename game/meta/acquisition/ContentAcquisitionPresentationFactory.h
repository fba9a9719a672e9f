#pragma once

#include "engine/inject/All.h"
#include "game/meta/acquisition/ContentAcquisitionPresenters.h"

#include <typeindex>
#include <unordered_map>

namespace KV
{

/// Makes the view models of prices and gates. A class of them without a presenter of its own is a KeyNotFoundError.
class ContentAcquisitionPresentationFactory
{
public:
    /// ArgumentError when two presenters serve one class.
    ContentAcquisitionPresentationFactory(All<IContentAcquisitionPresenter> actions,
                                          All<IContentAcquisitionGatePresenter> gates);

    ContentAcquisitionAction CreateAction(const IRequirement& method) const;

    /// Null for none.
    ContentAcquisitionGate CreateGate(const IRestriction* gate) const;

private:
    std::unordered_map<std::type_index, IContentAcquisitionPresenter*> actions;
    std::unordered_map<std::type_index, IContentAcquisitionGatePresenter*> gates;
};

} // namespace KV
