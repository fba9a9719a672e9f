#pragma once

#include "engine/ui/binding/ViewModel.h"
#include "game/rehearsal/Rehearsal.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace KV
{

/// Watches the HUD for what must hold in every battle: what is shown can be used, and what can't be used goes; panels
/// say what the entities say; the numbers that fly up are the damage that was asked for; no toast praises an opponent,
/// or the same deed twice; and nothing remains of the HUD of a battle that has gone.
class HudReferee
{
public:
    using Require = std::function<void(bool holds, const std::string& what)>;

    HudReferee(Rehearsal& rehearsal, Require require);

    /// After each frame.
    void LookAround();

    /// After the end.
    void Conclude() const;

private:
    /// Something to touch, and since when the player may use it, or may not.
    struct Control
    {
        bool IsFree = false;
        double Since = 0;
        int Frames = 0;
    };

    void FollowBattle();
    void CheckControls();
    void CheckControl(const std::string& path, bool isFree);
    void CheckPanels() const;
    void CheckText(const std::string& path, const std::string& expected) const;
    void CheckArrows() const;
    void CheckNumbers() const;
    void CheckToast(const std::string& title);
    Transform* Find(const std::string& path) const;

    Rehearsal& rehearsal;
    Require require;
    Subscription made, disposed;
    std::vector<Subscription> inBattle;
    std::map<std::string, Control> controls;
    std::vector<std::weak_ptr<ViewModel>> present, gone;
    int damageAsked = 0, damageShown = 0;
    double lastBlow = 0;
    int ownActions = 0; // that have settled
    double lastOwnAction = 0;
    std::map<std::string, int> toasts; // how often each was shown
};

} // namespace KV
