/*
 * Sets a tank, a tower and the ground in daylight, for pictures before and after the tank moves.
 * Ground and tower are marked as static shadow casters; the tank isn't, because it changes its
 * place.
 */
#pragma once

#include "tools/gallery/Stage.h"

namespace Gallery
{

/// A tank that drives past a tower, in the sun.
class TankPage
{
public:
    TankPage()
    {
        stage.AddDaylight();
        ground = &stage.AddMesh("Ground", MakeBoxes("Ground", {{{-20, -1, -20}, {40, 1, 40}, Plain({120, 160, 90})}}));
        ground->Get<MeshRenderer>()->StaticShadowCaster = true;
        tower = &stage.AddMesh("Tower", MakeBoxes("Tower", {{{-1.5f, 0, -1.5f}, {3, 9, 3}, Plain({180, 120, 90})},
                                                            {{-2, 9, -2}, {4, 1, 4}, Plain({150, 90, 70})}}));
        tower->Get<MeshRenderer>()->StaticShadowCaster = true;
        tank = &stage.AddMesh("Tank", MakeBoxes("Tank", {{{-1.5f, 0.3f, -2}, {3, 1, 4}, Plain({90, 110, 140})},
                                                         {{-1, 1.3f, -1}, {2, 0.8f, 2}, Plain({110, 130, 160})},
                                                         {{-0.2f, 1.6f, 1}, {0.4f, 0.4f, 2.5f}, Plain({70, 80, 90})}}));
        Drive(-8);
        stage.LookAt({-12, 16, -26}, {0, 2, 0});
    }

    // Puts the tank there at once and draws nothing; the next Draw shows it. At -6 its barrel ends
    // at -2.5, short of the tower's widest part at -2.
    void Drive(float x) { tank->GetTransform().SetPosition({x, 0, -6}); }

    Stage stage;
    SceneObject* ground;
    SceneObject* tower;
    SceneObject* tank;
};

} // namespace Gallery
