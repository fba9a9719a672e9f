/*
 * Turns ways of acquisition and gates into view models that a button can show. Each presenter
 * names the class it serves, by which it can be looked up, and Create reads what it needs from the
 * object, the inventory or the store. Methods share a base that checks the type before the cast,
 * while gate presenters rely on the caller to pass the right class.
 */
#pragma once

#include "engine/core/Errors.h"
#include "game/core/adverts/RewardedRequirement.h"
#include "game/core/inventory/InventoryItemRequirement.h"
#include "game/core/purchases/IapRequirement.h"
#include "game/meta/acquisition/ContentAcquisitionActions.h"
#include "game/meta/acquisition/PlayerLevelRestriction.h"

namespace KV
{

using ContentAcquisitionAction = std::shared_ptr<ContentAcquisitionActionViewModel>;
using ContentAcquisitionGate = std::shared_ptr<ContentAcquisitionGateViewModel>;

/// Knows how requirements of one class look.
class IContentAcquisitionPresenter
{
public:
    virtual ~IContentAcquisitionPresenter() = default;

    virtual const std::type_info& RequirementType() const = 0;

    virtual ContentAcquisitionAction Create(const IRequirement& requirement) = 0;
};

/// Base of all presenters. A requirement of another class is an InvalidCastError.
template <class T>
class ContentAcquisitionPresenter : public IContentAcquisitionPresenter
{
public:
    const std::type_info& RequirementType() const override { return typeid(T); }

    ContentAcquisitionAction Create(const IRequirement& requirement) override
    {
        // The cast also lets subclasses of T through, though RequirementType names T alone.
        const T* known = dynamic_cast<const T*>(&requirement);
        if (!known) throw InvalidCastError("The requirement is of another type than its presenter.");
        return Create(*known);
    }

protected:
    // Subclasses override this overload and get the requirement already cast. Their override hides
    // the public Create, so callers go through the interface.
    virtual ContentAcquisitionAction Create(const T& requirement) = 0;
};

class AutomaticAcquisitionPresenter : public ContentAcquisitionPresenter<AutomaticRequirement>
{
protected:
    ContentAcquisitionAction Create(const AutomaticRequirement&) override
    {
        return std::make_shared<ContentAcquisitionActionViewModel>();
    }
};

class InventoryAcquisitionPresenter : public ContentAcquisitionPresenter<InventoryItemRequirement>
{
public:
    // The inventory is kept by reference and must outlive the presenter.
    explicit InventoryAcquisitionPresenter(InventoryStorage& inventory) : inventory(inventory) {}

protected:
    ContentAcquisitionAction Create(const InventoryItemRequirement& requirement) override
    {
        const ItemValue& price = requirement.Value;
        // The price is copied into the view model and the icon is loaded anew with each call, so a
        // later change of price needs a new view model.
        return std::make_shared<CurrencyAcquisitionActionViewModel>(
            price, inventory.GetItemData(price.Item).Config.DefaultIcon.Load());
    }

private:
    InventoryStorage& inventory;
};

class RewardedAcquisitionPresenter : public ContentAcquisitionPresenter<RewardedRequirement>
{
protected:
    ContentAcquisitionAction Create(const RewardedRequirement& requirement) override
    {
        // IsFree stays false here; whoever knows that the advert can be skipped has to set it.
        return std::make_shared<RewardedAcquisitionActionViewModel>(requirement.Placement);
    }
};

class IapAcquisitionPresenter : public ContentAcquisitionPresenter<IapRequirement>
{
public:
    explicit IapAcquisitionPresenter(IIapPurchaseService& purchases) : purchases(purchases) {}

protected:
    ContentAcquisitionAction Create(const IapRequirement& requirement) override
    {
        // The price is a snapshot of what the store has told so far. If it is empty, the view
        // model starts with HasLocalizedPrice false, and it doesn't follow when the price arrives
        // later.
        const IapProductInfo product = purchases.GetProduct(requirement.Product);
        return std::make_shared<IapAcquisitionActionViewModel>(product.ProductId, product.LocalizedPrice);
    }

private:
    IIapPurchaseService& purchases;
};

/// Knows how gates of one class look. It is asked for that class alone.
class IContentAcquisitionGatePresenter
{
public:
    virtual ~IContentAcquisitionGatePresenter() = default;

    virtual const std::type_info& RestrictionType() const = 0;

    virtual ContentAcquisitionGate Create(const IRestriction& restriction) = 0;
};

class PlayerLevelAcquisitionGatePresenter : public IContentAcquisitionGatePresenter
{
public:
    const std::type_info& RestrictionType() const override { return typeid(PlayerLevelRestriction); }

    ContentAcquisitionGate Create(const IRestriction& restriction) override
    {
        // The cast is unchecked, so another restriction here would be undefined behaviour. The
        // caller must first match the exact class with RestrictionType.
        return std::make_shared<PlayerLevelAcquisitionGateViewModel>(
            static_cast<const PlayerLevelRestriction&>(restriction).RequiredLevel);
    }
};

class BoolAcquisitionGatePresenter : public IContentAcquisitionGatePresenter
{
public:
    const std::type_info& RestrictionType() const override { return typeid(BoolRestriction); }

    ContentAcquisitionGate Create(const IRestriction&) override
    {
        // A yes-or-no gate has no figure to show, so the restriction isn't read and the plain gate
        // view model is enough.
        return std::make_shared<ContentAcquisitionGateViewModel>();
    }
};

} // namespace KV
