// Edits the surface hatch overrides of an entity in place. Each override is shown by a component at the origin of its
// pattern: moving the component moves the pattern, rotating it turns the pattern, and erasing it removes the override.
#pragma once

#include "base/entity/DbEntity.h"
#include "base/inplace/InplaceEditor.h"

class ZelDbSurfaceHatchOverride;

class ZelDbSurfaceHatchComponent : public ZelDbEntity {
    XO_CLASS(ZelDbSurfaceHatchComponent)

public:
    ZelDbSurfaceHatchComponent() = default;
    ZelDbSurfaceHatchComponent(const ZelDbEntity& parent, const ZelDbSurfaceHatchOverride& hatch);

    int32_t overrideNumber() const { return m_overrideNumber; }
    // Applies only what was done to the component, because the override may have been changed in a dialog meanwhile.
    // Returns false if the component is still where it was made.
    bool applyChanges(const ZelDbEntity& parent, ZelDbSurfaceHatchOverride& hatch) const;

    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;

protected:
    void scaleSizes(double factor) override { m_radius *= factor; }
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    int32_t m_overrideNumber = 0;
    double m_radius = 1;            // of the symbol
    XoGeMatrix3d m_startFrame;      // in the world
    XoGeVector3d m_startDirection;  // of the X axis, in the parent's coordinates
};

class ZelDbSurfaceHatchEditor : public ZelDbInplaceEditor {
    XO_CLASS(ZelDbSurfaceHatchEditor)

public:
    // With a number other than 0, only that override gets a component.
    explicit ZelDbSurfaceHatchEditor(int32_t overrideNumber = 0) : m_overrideNumber(overrideNumber) {}

    int32_t overrideNumber() const { return m_overrideNumber; }
    Volo::ErrorStatus setOverrideNumber(int32_t number) { return assign(m_overrideNumber, number); }

    Volo::ErrorStatus makeComponents(ZelDbEntity& parent) override;
    Volo::ErrorStatus commit(XoDbObject* data) override;
    XoRxClass* componentEditState() const override { return nullptr; }

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    int32_t m_overrideNumber;
};
