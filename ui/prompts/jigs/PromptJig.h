// The host jig behind a dynamic prompt, and the temporary entity that shows the prompt's preview.
#pragma once

#include "base/entity/DbEntity.h"
#include "host/ed/input/Jig.h"

class ZelUiPrJigBase;

class ZelUiEntityForPromptDynamic : public ZelDbEntity {
public:
    explicit ZelUiEntityForPromptDynamic(ZelUiPrJigBase& owner) : m_owner(owner) {}
    void draw(ZelStreamVolo& stream) override;

protected:
    // Draws nothing when extents are computed or the entity is exploded.
    bool subWorldDraw(XoGiWorldDraw* context) override;

private:
    ZelUiPrJigBase& m_owner;
};

class ZelUiJigForPromptDynamic : public XoEdJig {
public:
    enum Kind : int32_t {
        Point = 0,
        PointFromBase = 1,
        Distance = 2,
        DistanceFromBase = 3,
        Angle = 4,
        AngleFromBase = 5
    };
    struct Sample {
        XoGePoint3d point;
        double distance, angle;
    };

    explicit ZelUiJigForPromptDynamic(ZelUiPrJigBase& owner);

    int32_t sampler() override;
    bool update() override;
    XoDbEntity* entity() const override { return m_preview.get(); }
    XoEdDimDataArray* dimData(double viewScale) override;
    Volo::ErrorStatus setDimValue(const XoEdDimData* data, double value) override;

    uint32_t inputControls = 0;
    int32_t kind = Point;
    int32_t cursorType = -1;  // the host's default cursor
    ZelRmCString keywords;
    XoGePoint3d basePoint;
    Sample current{{0, 0, 0}, 0, 0};

private:
    bool isUnchanged() const;

    // Differs from the current one, so that a first sample at the origin is noticed.
    Sample m_previous{{1, 0, 0}, -1, -1};
    ZelUiPrJigBase& m_owner;
    std::unique_ptr<ZelUiEntityForPromptDynamic> m_preview;
};

// If the entity's layer is off, moves it to the current layer or, if that is off too, to the first one that is on.
// Otherwise, the entity would not be visible. Does nothing if all layers are off.
void moveToShownLayer(XoDbEntity& entity);
