// Drags that turn an entity about a point, by the angle from there to the cursor. Enter gives back the rotation that
// the entity had when the drag began. For the entity and its first rotation see LocateJigs.h.
#pragma once

#include "ui/prompts/placement/FollowedAngle.h"

class XoDbBlockReference;
class ZelDbEntity;

template <class Entity>  // one of the two above
class ZelEdRotateJig : public XoEdJig {
public:
    ZelEdRotateJig(Entity* entity, const XoGePoint3d& basePoint);

    int32_t sampler() override;
    bool update() override;
    XoDbEntity* entity() const override;

    void setMessage(const wchar_t* text);  // the present angle stands behind it; null: nothing is shown
    void setKeywords(const wchar_t* keywords) { setKeywordList(keywords); }

private:
    Entity* m_entity;
    XoGePoint3d m_basePoint;
    ZelEdFollowedAngle m_angle;
};

class ZelEdGeoRotateJig : public ZelEdRotateJig<ZelDbEntity> {
public:
    using ZelEdRotateJig::ZelEdRotateJig;
};

class ZelEdBlockRefRotateJig : public ZelEdRotateJig<XoDbBlockReference> {
public:
    using ZelEdRotateJig::ZelEdRotateJig;
};
