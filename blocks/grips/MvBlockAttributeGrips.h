// The grips that edit the attributes of a multi-view block reference, and the buttons that switch between its edit
// states. A grip looks its attribute up for each change, and does nothing if the attribute is no longer there.
#pragma once

#include <functional>

#include "blocks/grips/MvAttributeRecord.h"
#include "blocks/grips/MvBlockRefGrips.h"

class ZelGripDimensionsAngle;
class ZelGripDimensionsLength;

// The data that a factory passes to the grips it makes.
struct ZelMvGripRequest {
    ZelGripFactory* factory;
    ZelDbMvBlockRef& reference;
    XoGeVector3d viewDirection;
    double gripSize;
};

class ZelGripMvBlockRefBase : public ZelGrip {
    XO_CLASS(ZelGripMvBlockRefBase)

public:
    ZelGripMvBlockRefBase() = default;
    explicit ZelGripMvBlockRefBase(const ZelMvGripRequest& request);

    XoDbObjectId scaleId() const { return m_scale.scaleId(); }
    virtual bool matchesObject(const ZelDbMvBlockRef& reference) const;
    void viewportDraw(XoGiViewportDraw* context) override;
    void setGripStatus(XoDbEntity* object, ZelGripStatus status) override;
    const wchar_t* toolTip() override { return m_toolTip.c_str(); }
    const ZelGripData& ownAppearance() override { return m_appearance; }

protected:
    ZelRmCString m_toolTip;
    ZelGripData m_appearance;

private:
    ZelGripScaleBinding m_scale;
    bool m_isAnnotative = false;
};

enum class ZelGripButton { Enter, Exit };

// Enters or leaves the editing of attributes.
class ZelGripMvBlockRefEditAttributes : public ZelGripMvBlockRefBase {
    XO_CLASS(ZelGripMvBlockRefEditAttributes)

public:
    ZelGripMvBlockRefEditAttributes() = default;
    ZelGripMvBlockRefEditAttributes(const ZelMvGripRequest& request, ZelGripButton form);
    int32_t onClick() override;

private:
    ZelGripButton m_form = ZelGripButton::Enter;
};

class ZelGripMvBlockRefAttributeBase : public ZelGripMvBlockRefBase {
    XO_CLASS(ZelGripMvBlockRefAttributeBase)

public:
    ZelGripMvBlockRefAttributeBase() = default;
    ZelGripMvBlockRefAttributeBase(const ZelMvGripRequest& request, const ZelMvAttributeRecord& record,
                                   int32_t variant);

    const ZelMvAttributeRecord& record() const { return m_record; }
    // Calls `change` with the attribute, in the coordinates of its block. Returns NullObject without a reference.
    Volo::ErrorStatus changeText(XoDbEntity* object,
                                 const std::function<Volo::ErrorStatus(XoDbAttribute&)>& change) const;

protected:
    // Returns a copy of the attribute as it is stored in the drawing, or null.
    std::unique_ptr<XoDbAttribute> copyOfText() const;

private:
    ZelMvAttributeRecord m_record;
};

class ZelGripMvBlockRefAttributeLocation : public ZelGripMvBlockRefAttributeBase {
    XO_CLASS(ZelGripMvBlockRefAttributeLocation)

public:
    ZelGripMvBlockRefAttributeLocation() = default;
    ZelGripMvBlockRefAttributeLocation(const ZelMvGripRequest& request, const ZelMvAttributeRecord& record,
                                       int32_t variant);

    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override;
    void draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) override;
};

// Turns the text about its anchor so that it points at the grip. A typed angle counts from the X axis of the text's
// plane.
class ZelGripMvBlockRefAttributeRotation : public ZelGripMvBlockRefAttributeBase {
    XO_CLASS(ZelGripMvBlockRefAttributeRotation)

public:
    ZelGripMvBlockRefAttributeRotation() = default;
    ZelGripMvBlockRefAttributeRotation(const ZelMvGripRequest& request, const ZelMvAttributeRecord& record,
                                       int32_t variant);

    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override;
    void setGripStatus(XoDbEntity* object, ZelGripStatus status) override;
    void draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) override;

private:
    XoGePoint3d onCircle(double angle) const;

    ZelGripDimensionsAngle* m_angle = nullptr;  // held by the base class
};

// Changes the width of multi-line text from one of its edges. Centred text grows on both sides.
class ZelGripMvBlockRefAttributeWidth : public ZelGripMvBlockRefAttributeBase {
    XO_CLASS(ZelGripMvBlockRefAttributeWidth)

public:
    enum class Side { Left, Right };
    ZelGripMvBlockRefAttributeWidth() = default;
    ZelGripMvBlockRefAttributeWidth(const ZelMvGripRequest& request, const ZelMvAttributeRecord& record,
                                    int32_t variant, Side side);

    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override;
    void draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) override;

private:
    bool isCentred() const;
    void drawBox(ZelStreamVolo* stream, double width, int color);

    XoGePoint3d m_origin;                         // the point of the text's top edge that stays where it is
    ZelGripDimensionsLength* m_length = nullptr;  // held by the base class
    double m_draggedWidth = 0;                    // in the coordinates of the block
    bool m_showsBox = false;
};

// A click justifies the text to this point of its box. With Ctrl the text stays where it is and its anchor moves.
class ZelGripMvBlockRefAttributeJustification : public ZelGripMvBlockRefAttributeBase {
    XO_CLASS(ZelGripMvBlockRefAttributeJustification)

public:
    ZelGripMvBlockRefAttributeJustification() = default;
    ZelGripMvBlockRefAttributeJustification(const ZelMvGripRequest& request, const ZelMvAttributeRecord& record,
                                            int32_t variant, int justification, const XoGePoint3d& point);

    int32_t onClick() override;
    void draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) override;  // with a preview when hovered

private:
    int m_justification = 0;
};

// Enters the editing of one attribute's justification, or returns from it to the editing of all attributes.
class ZelGripMvBlockRefEditAttributeJustification : public ZelGripMvBlockRefAttributeBase {
    XO_CLASS(ZelGripMvBlockRefEditAttributeJustification)

public:
    ZelGripMvBlockRefEditAttributeJustification() = default;
    ZelGripMvBlockRefEditAttributeJustification(const ZelMvGripRequest& request, const ZelMvAttributeRecord& record,
                                                int32_t variant, ZelGripButton form);
    int32_t onClick() override;

private:
    ZelGripButton m_form = ZelGripButton::Enter;
};
