/*
 * Turns window events into hits on the voxel objects and into changes of how these break. Take
 * receives each event, keeps the pointer up to date and hands fresh key presses to Press. One shot
 * is kept between events, so a radius or kind chosen once holds for the hits that follow. Hits and
 * recovery both aim with Direction, from the camera through the last known pointer.
 */
#include "tools/yard/MouseAndKeys.h"

#include "engine/host/Application.h"
#include "engine/render/camera/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

#include <algorithm>
#include <cstdio>

using namespace Cindrel;
using namespace Engine;

MouseAndKeys::MouseAndKeys(ShootingRange& range, Yard& yard)
    : range(range), yard(yard),
      events(Application::Current().OnWindowEvent(WindowLayer::Game, [this](const WindowEvent& event) {
          Take(event);
          return false;
      }))
{}

void MouseAndKeys::Take(const WindowEvent& event)
{
    if (const auto* touch = std::get_if<TouchEvent>(&event))
    {
        // Set before the shot, since Direction reads it, and on every touch event, so that keys
        // aim at the latest place.
        pointer = {touch->X, touch->Y};
        if (touch->What == TouchEvent::Kind::Down) range.Shoot(yard.Eye().Position(), Direction(), shot);
    }
    if (const auto* wheel = std::get_if<WheelEvent>(&event))
    {
        // From 9, a step up gives 10.8, which is cut to 10, and a step down from there gives about
        // 8.33.
        shot.Radius = std::clamp(shot.Radius * (wheel->DeltaY < 0 ? 1.2f : 1 / 1.2f), 0.1f, 10.f);
        std::printf("Radius %.2f\n", static_cast<double>(shot.Radius));
    }
    // Repeats are left out, or a held C or P would switch to and fro.
    if (const auto* key = std::get_if<KeyEvent>(&event); key && key->IsDown && !key->IsRepeat) Press(key->Key);
}

void MouseAndKeys::Press(const std::string& key)
{
    // Everything but the radius starts afresh, so 3 after 2 is shallow without the paint.
    if (key == "1" || key == "2" || key == "3") shot = {.Radius = shot.Radius};
    if (key == "2") shot.Paint = {{40, 32, 24}, 0.8f};
    if (key == "3") shot.Depth = 0.4f;
    if (key == "C") Switch(collapses, "Hanging parts fall");
    if (key == "P") Switch(protects, "Support is protected");
    if (key == "D") ChooseNextDebris();
    if (key == "S") range.SavePicture("yard-" + std::to_string(++pictures) + ".png");
    DestructibleVoxels* const object = ShootingRange::Find(yard.Eye().Position(), Direction());
    if (key == "R" && object) range.Recover(*object);
}

void MouseAndKeys::Switch(bool& value, const char* what)
{
    value = !value;
    std::printf("%s: %s\n", what, value ? "yes" : "no");
    for (const Ref<DestructibleVoxels>& object : range.Objects())
    {
        object->CollapseHangingParts = collapses;
        // The address tells which switch was pressed, so C leaves the protection as it is.
        if (&value == &protects) range.ProtectSupport(*object, protects);
    }
}

void MouseAndKeys::ChooseNextDebris()
{
    // What hits throw, and what becomes of what falls.
    static constexpr std::pair<const char*, const char*> choices[] = {
        {"Pieces", "Pieces"}, {"Lumps", "Ruin"}, {"Spray", "Piece"}, {"None", "None"}};
    // Starts at 0, so the first press chooses Lumps with Ruin, and the fourth is back at Pieces.
    debris = (debris + 1) % std::size(choices);
    const auto [hits, falls] = choices[debris];
    range.ChooseDebris(hits);
    range.ChooseFalls(falls);
    std::printf("Debris: %s, and what falls: %s\n", hits, falls);
}

Vec3 MouseAndKeys::Direction() const
{
    // The difference is not brought to length 1 here.
    return yard.Eye().Get<Camera>()->ScreenToWorld({pointer.x, pointer.y, 1}) - yard.Eye().Position();
}
