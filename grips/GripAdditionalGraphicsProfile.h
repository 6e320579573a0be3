#pragma once

#include <memory>
#include <vector>

#include "base/grip/GripGraphics.h"

class XoGiDrawable;

// Shapes in the coordinates of the grip's object that are drawn during a drag, for example a profile that the object
// can't accept.
class ZelGripAdditionalGraphicsProfile : public ZelGripAdditionalGraphics {
    XO_CLASS(ZelGripAdditionalGraphicsProfile)

public:
    ZelGripAdditionalGraphicsProfile();
    ~ZelGripAdditionalGraphicsProfile() override;

    void addGraphics(std::unique_ptr<XoGiDrawable> drawable);  // null is ignored
    void clearGraphics();

    bool drawsFor(int32_t kind) override;
    void draw(XoDbObjectId object, ZelStreamVolo* stream) override;

private:
    std::vector<std::unique_ptr<XoGiDrawable>> m_drawables;
};
