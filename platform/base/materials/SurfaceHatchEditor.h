// Edits the surface hatch overrides of an entity in place. Each override is shown by a component at the origin of its
// pattern: moving the component moves the pattern, rotating it turns the pattern, and erasing it removes the override.
#pragma once

#include "base/inplace/InplaceComponent.h"
#include "base/inplace/InplaceEditor.h"

class ZelDbSurfaceHatchOverride;

class ZelDbSurfaceHatchComponent : public ZelDbInplaceComponent {
    XO_CLASS(ZelDbSurfaceHatchComponent)

public:
    ZelDbSurfaceHatchComponent() = default;
    ZelDbSurfaceHatchComponent(const ZelDbEntity& parent, const ZelDbSurfaceHatchOverride& hatch);

    int32_t overrideNumber() const { return m_overrideNumber; }
    // Applies the component's movement and rotation since it was created. The rest of the override is kept, because it
    // can have been changed in a dialog in the meantime. Returns false if the component has not moved.
    bool applyChanges(const ZelDbEntity& parent, ZelDbSurfaceHatchOverride& hatch) const;

    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;

protected:
    void scaleSizes(double factor) override { m_radius *= factor; }
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    int32_t m_overrideNumber = 0;
    double m_radius = 1;            // radius of the symbol
    XoGeMatrix3d m_startFrame;      // the component's frame when it was created
    XoGeVector3d m_startDirection;  // its X axis at that time, in the parent's coordinates
};

class ZelDbSurfaceHatchEditor : public ZelDbInplaceEditor {
    XO_CLASS(ZelDbSurfaceHatchEditor)

public:
    // If the number isn't 0, only the override with that number gets a component.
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
