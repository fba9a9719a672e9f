#pragma once

#include "engine/data/Localization.h"
#include "engine/ui/binding/Operator.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// An operator that writes in the language of the moment, and once more whenever that changes.
template <class In>
class TextOperator : public Operator<In, std::string>
{
public:
    void Feed(const BoundValue& value) override
    {
        languageChange.Reset(); // there may be no value any more
        Operator<In, std::string>::Feed(value);
    }

protected:
    void Take(const In& value) override
    {
        this->output.Set(this->Convert(value));
        if (Localization* const texts = Localization::Find())
            languageChange = texts->Changed.Subscribe([this, value] { this->output.Set(this->Convert(value)); });
    }

private:
    Subscription languageChange;
};

} // namespace KV
