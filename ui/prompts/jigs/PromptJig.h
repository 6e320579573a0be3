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
    bool subWorldDraw(XoGiWorldDraw* context) override;  // nothing for extents or exploding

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
    int32_t cursorType = -1;  // the host's own
    ZelRmCString keywords;
    XoGePoint3d basePoint;
    Sample current{{0, 0, 0}, 0, 0};

private:
    bool isUnchanged() const;

    Sample m_previous{{1, 0, 0}, -1, -1};  // unlike the current one, so that a first sample at the origin counts
    ZelUiPrJigBase& m_owner;
    std::unique_ptr<ZelUiEntityForPromptDynamic> m_preview;
};

// An entity on a layer that is off would not be seen: it goes to the current layer or, when that is off too, to the
// first that is on. Nothing changes while there is none.
void moveToShownLayer(XoDbEntity& entity);
