#pragma once

#include "engine/core/Subscription.h"
#include "engine/host/WindowEvent.h"
#include "tools/yard/ShootingRange.h"

/// What a person does in the yard's window:
///
///     click    hit what is under the pointer        C    let hanging parts fall, or not
///     wheel    the radius                           P    protect what holds the objects, or not
///     1 2 3    a crater, scorched, shallow          R    recover the object under the pointer
///     D        other debris                         S    save a picture
class MouseAndKeys
{
public:
    MouseAndKeys(ShootingRange& range, Yard& yard);

private:
    void Take(const Engine::WindowEvent& event);
    void Press(const std::string& key);
    void Switch(bool& value, const char* what);
    void ChooseNextDebris();
    Engine::Vec3 Direction() const; // from the camera to what is under the pointer

    ShootingRange& range;
    Yard& yard;
    Shot shot;
    Engine::Vec2 pointer;
    bool collapses = false, protects = false;
    std::size_t debris = 0;
    int pictures = 0;
    Engine::Subscription events;
};
