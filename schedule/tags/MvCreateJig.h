// Creates a multi-view block reference and lets the user drag it into place.
#pragma once

#include "host/ed/input/Jig.h"
#include "schedule/tags/NewTag.h"

class ZelUiPromptMvCreate : public XoEdJig {
public:
    // Only the point mode moves the reference. The other two acquire a value for the caller.
    enum class DragMode { Point, Distance, Angle };

    ZelUiPromptMvCreate();
    ~ZelUiPromptMvCreate() override;

    // Returns a PromptResult: Value when the reference was added at `placedAt`, Keyword when the user asked for the
    // centre of the object and nothing was added, else Cancelled.
    virtual int createAndDrag(const ZelNewTag& tag, XoGePoint3d& placedAt);
    XoDbObjectId createdId() const { return m_createdId; }

    int32_t sampler() override;
    bool update() override;
    XoDbEntity* entity() const override;

    DragMode dragMode = DragMode::Point;
    XoGePoint3d location;
    double rotation = 0, defaultRotation = 0;
    double distance = 1, defaultDistance = 1;

private:
    void updateKeywords();
    int32_t samplePoint();
    int32_t sampleDistance();
    int32_t sampleAngle();

    std::unique_ptr<ZelDbMvBlockRef> m_entity;
    XoDbObjectId m_createdId;
};
