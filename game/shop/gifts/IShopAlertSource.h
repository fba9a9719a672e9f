#pragma once

namespace KV
{

/// Something in the shop that deserves a look now and then: the menu's badge counts it.
class IShopAlertSource
{
public:
    virtual ~IShopAlertSource() = default;
    virtual bool HasAlert() = 0;
};

} // namespace KV
