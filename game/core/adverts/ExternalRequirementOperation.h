#pragma once

namespace KV
{

/// Tells that a price is being paid outside the game: an advert is on the screen. There is only one at a time.
class ExternalRequirementOperation
{
public:
    bool IsBusy() const { return isBusy; }

    /// False when another one is running.
    bool TryBegin()
    {
        if (isBusy) return false;
        isBusy = true;
        return true;
    }

    void Complete() { isBusy = false; }

private:
    bool isBusy = false;
};

} // namespace KV
