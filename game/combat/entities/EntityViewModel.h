#pragma once

#include "engine/ui/binding/ViewModel.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// What hovers over an entity.
class EntityViewModel : public ViewModel
{
public:
    Observable<std::shared_ptr<ViewModel>> TargetIndicator{nullptr};

private:
    BOOST_DESCRIBE_CLASS(EntityViewModel, (ViewModel), (TargetIndicator), (), ())
};

} // namespace KV
