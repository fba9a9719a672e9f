#pragma once

#include "engine/ui/Transition.h"

namespace Engine
{

/// Lets a view appear and disappear by its opacity, and a popup also by its size.
class FadeTransition : public Transition
{
public:
    float Seconds = 0.12f;
    float Scale = 1; // of the view while it can't be seen

    void Prepare() override;
    Task<> Animate() override;
    void CleanUp() override;

private:
    void Show(float share);

    bool isComing = false;

    BOOST_DESCRIBE_CLASS(FadeTransition, (Transition), (Seconds, Scale), (), ())
};

} // namespace Engine
