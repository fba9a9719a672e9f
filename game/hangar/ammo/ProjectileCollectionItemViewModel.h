#pragma once

#include "engine/ui/binding/ViewModel.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// A place in a grid of projectiles.
class ProjectileCollectionItemViewModel : public ViewModel
{
public:
    BOOST_DESCRIBE_CLASS(ProjectileCollectionItemViewModel, (ViewModel), (), (), ())
};

/// An empty one.
class ProjectilePlaceholderViewModel : public ProjectileCollectionItemViewModel
{
public:
    BOOST_DESCRIBE_CLASS(ProjectilePlaceholderViewModel, (ProjectileCollectionItemViewModel), (), (), ())
};

} // namespace KV
