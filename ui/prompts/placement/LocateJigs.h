// Drags that move an entity to a point. The entity need not be in a drawing; it must live as long as the jig and be
// open for write. It moves in the plane of the user's system, and on the sheet of a layout at the sheet's elevation.
//
// Building a jig turns its entity into the user's system: what was made with the rotation 0 lies along his X axis.
#pragma once

#include "host/ed/input/Jig.h"
#include "ui/prompts/placement/FollowedAngle.h"

class XoDbBlockReference;
class ZelDbEntity;

class ZelEdGeoLocateJig : public XoEdJig {
public:
    explicit ZelEdGeoLocateJig(ZelDbEntity* entity);

    int32_t sampler() override;
    bool update() override;
    XoDbEntity* entity() const override;

    void setMessage(const wchar_t* text) { setDispPrompt(text); }  // shown as it stands
    void setKeywords(const wchar_t* keywords) { setKeywordList(keywords); }
    void setOrthoMode(bool on);  // off at first

private:
    ZelDbEntity* m_entity;
    XoGePoint3d m_point;
    XoGeVector3d m_normal;
};

// Offers "Xflip", "Yflip", "Rotate" and "Base_point". Each ends the drag with its number; a further drag goes on from
// there:
//   flips        mirror the block about a line along the world's X or Y axis, through where the jig put it last
//   Rotate       the next drags turn it about that point
//   Base_point   the next drags end at once with kOther: the caller asks for the point himself
class ZelEdBlocRefLocateJig : public XoEdJig {
public:
    explicit ZelEdBlocRefLocateJig(XoDbBlockReference* reference);

    int32_t sampler() override;
    bool update() override;
    XoDbEntity* entity() const override;
    virtual Volo::ErrorStatus flipAboutX();
    virtual Volo::ErrorStatus flipAboutY();
    virtual void startRotating() { m_mode = Mode::Rotate; }

    void setMessage(const wchar_t* text) { setDispPrompt(text); }
    void setOrthoMode(bool on) { m_usesOrtho = on; }  // off at first
    void setFlipKeywordsOnly(bool on);                // without `on` there are no keywords at all

private:
    enum class Mode { Locate, Rotate, BasePoint };
    int32_t samplePoint();
    int32_t sampleAngle();
    Volo::ErrorStatus flipAbout(const XoGeVector3d& axis);

    XoDbBlockReference* m_reference;
    XoGePoint3d m_point, m_lastPoint;
    XoGeVector3d m_normal;
    ZelEdFollowedAngle m_angle;
    bool m_usesOrtho = false;
    Mode m_mode = Mode::Locate;
};
