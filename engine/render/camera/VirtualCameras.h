#pragma once

#include <vector>

namespace Engine
{

class VirtualCamera;

/// The enabled virtual cameras of the application.
class VirtualCameras
{
public:
    static VirtualCameras& Current();

    void Add(VirtualCamera& camera) { cameras.push_back(&camera); }

    void Remove(VirtualCamera& camera) { std::erase(cameras, &camera); }

    /// That of highest priority, the newest among equals; null when there is none.
    VirtualCamera* First() const;

private:
    std::vector<VirtualCamera*> cameras; // the newest comes last
};

} // namespace Engine
