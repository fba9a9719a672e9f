#pragma once

#include "engine/render/RenderTexture.h"
#include "engine/ui/binding/Binder.h"
#include "game/common/UsingEngine.h"

namespace KV
{

struct VehicleRenderRequest
{
    float Yaw = 0; // degrees
    int Size = 0;  // pixels on a side

    friend bool operator==(const VehicleRenderRequest& a, const VehicleRenderRequest& b)
    {
        return IsSameValue(a.Yaw, b.Yaw) && a.Size == b.Size;
    }
};
BOOST_DESCRIBE_STRUCT(VehicleRenderRequest, (), (Yaw, Size))

/// Shows a vehicle's picture on the RawImage beside it, and asks the view model for one while there is none.
class VehicleRenderBinder : public Binder
{
public:
    VariableSlot<std::shared_ptr<RenderTexture>> Render;
    CommandSlot<VehicleRenderRequest> RequestRender;
    float Yaw = 0;
    int Resolution = 0; // 0: as large as it shows

    static void Mark(Marks<VehicleRenderBinder>& marks);

protected:
    void DeclareBindings() override;

private:
    void Show(const std::shared_ptr<RenderTexture>& picture);
    int Size() const;

    BOOST_DESCRIBE_CLASS(VehicleRenderBinder, (Binder), (Render, RequestRender, Yaw, Resolution), (), ())
};

} // namespace KV
