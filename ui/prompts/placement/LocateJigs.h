// Drags that move an entity to a point. The entity need not be in a drawing; it must live as long as the jig and be
// open for write. It follows the cursor; on the sheet of a layout, it stays at the current elevation.
//
// The constructor turns the entity into the UCS: an entity with the rotation 0 then lies along the UCS X axis.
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

    void setMessage(const wchar_t* text) { setDispPrompt(text); }  // shown unchanged
    void setKeywords(const wchar_t* keywords) { setKeywordList(keywords); }
    void setOrthoMode(bool on);  // off by default

private:
    ZelDbEntity* m_entity;
    XoGePoint3d m_point;
    XoGeVector3d m_normal;
};

// Offers the keywords "Xflip", "Yflip", "Rotate" and "Base_point". Each ends the drag with its number, and the caller
// can start another one:
//   flips        mirror the block about a line along the world's X or Y axis through its last position
//   Rotate       the next drags turn the block about that point
//   Base_point   the next drags end immediately with kOther: the caller has to ask for the point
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
    void setOrthoMode(bool on) { m_usesOrtho = on; }  // off by default
    void setFlipKeywordsOnly(bool on);                // if `on` is false, there are no keywords at all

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
