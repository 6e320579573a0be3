// Drags that turn an entity about a point, by the angle from there to the cursor. Enter restores the rotation that the
// entity had when the drag began. LocateJigs.h explains what is expected of the entity and how it is turned at first.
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

    void setMessage(const wchar_t* text);  // followed by the current angle; null shows nothing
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
