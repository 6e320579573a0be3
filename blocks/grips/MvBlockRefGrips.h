// The grips that move a multi-view block reference, its place for one annotation scale, and its view blocks.
#pragma once

#include "base/grip/GripGraphics.h"
#include "grips/GripLocation.h"
#include "grips/GripLocationMarker.h"
#include "host/ed/selection/GripEdit.h"

class ZelDbMvBlockRef;

// Ties a grip to the annotation scale that was current for its reference when the grip was made.
class ZelGripScaleBinding {
public:
    ZelGripScaleBinding() = default;
    explicit ZelGripScaleBinding(const ZelDbMvBlockRef& reference);

    XoDbObjectId scaleId() const { return m_scale; }  // null unless the reference is annotative
    bool isCurrentFor(const ZelDbMvBlockRef& reference) const;
    // A grip that is neither hovered nor hot is only shown while its scale is the current one.
    void noteStatus(const XoDbEntity* object, ZelGripStatus status);
    bool isDrawnIn(const XoGiViewportDraw& context) const;

private:
    XoDbObjectId m_scale;
    bool m_isShown = true;
};

// The location of an annotative reference. It does nothing once another scale has become current.
class ZelGripMvBlockRefLocation : public ZelGripLocation {
    XO_CLASS(ZelGripMvBlockRefLocation)

public:
    ZelGripMvBlockRefLocation() = default;
    ZelGripMvBlockRefLocation(ZelGripFactory* factory, ZelDbMvBlockRef& reference);

    XoDbObjectId scaleId() const { return m_scale.scaleId(); }
    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override;
    bool valueMovesThroughGrip() const override { return true; }
    void viewportDraw(XoGiViewportDraw* context) override;
    void setGripStatus(XoDbEntity* object, ZelGripStatus status) override;
    const ZelGripData& appearance() override;

protected:
    virtual Volo::ErrorStatus move(ZelDbMvBlockRef& reference, const XoGeVector3d& offset) const;

private:
    ZelGripScaleBinding m_scale;
};

// Moves the reference for the current scale only.
class ZelGripMvBlockRefScaleRepLocation : public ZelGripMvBlockRefLocation {
    XO_CLASS(ZelGripMvBlockRefScaleRepLocation)

public:
    ZelGripMvBlockRefScaleRepLocation() = default;
    ZelGripMvBlockRefScaleRepLocation(ZelGripFactory* factory, ZelDbMvBlockRef& reference);

    const wchar_t* toolTip() override;
    const ZelGripData& appearance() override;

protected:
    Volo::ErrorStatus move(ZelDbMvBlockRef& reference, const XoGeVector3d& offset) const override;
};

// Moves one view block along the axes of the UCS: in its plane when that is seen from above, else in space.
class ZelGripMvBlockRefViewblockOffset : public ZelGrip {
    XO_CLASS(ZelGripMvBlockRefViewblockOffset)

public:
    ZelGripMvBlockRefViewblockOffset() = default;
    ZelGripMvBlockRefViewblockOffset(ZelGripFactory* factory, ZelDbMvBlockRef& reference, XoDbObjectId viewBlock,
                                     int32_t variant, const XoGeVector3d& viewDirection);

    // Returns InvalidInput without the reference or the view block.
    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override;
    const wchar_t* toolTip() override { return m_toolTip.c_str(); }
    const ZelGripData& ownAppearance() override { return m_appearance; }
    void draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) override;

private:
    void addSpaceModes(const XoGeVector3d& viewDirection);

    XoDbObjectId m_viewBlock;
    ZelRmCString m_toolTip;
    ZelGripData m_appearance;
};

// In a layout, offers the grips of an annotative reference only in the viewports that have the grip's scale.
class ZelDbMvBlockRefSelectGrip : public XoDbSelectGrip {
public:
    bool isOffered(XoDbEntity* entity, XoGiViewportDraw* context, XoRxObject* grip) override;
};

// The three axes of a reference, for the grips of other modules.
class ZelGripAdditionalGraphicsMvBlockRefLocation : public ZelGripAdditionalGraphics {
    XO_CLASS(ZelGripAdditionalGraphicsMvBlockRefLocation)

public:
    Volo::ErrorStatus update(XoDbEntity* object) override;  // NullObject for anything but a reference
    void draw(XoDbObjectId object, ZelStreamVolo* stream) override;

private:
    XoGePoint3d m_location;
    XoGeVector3d m_axes[3];
};
