// One pass of drawing: both contexts in one object, and the one place where drawables are asked to draw. Recorders,
// streams and screens derive from it and take the primitives.
#pragma once

#include "host/gi/DrawContext.h"

// Where a pass draws.
struct XoGiViewInfo {
    int number = 0;
    XoDbObjectId viewport;
    XoGeVector3d direction{0, 0, 1};
    double pixelSize = 1;
    XoGsView* view = nullptr;
};

// What drawing must know about a layer.
struct XoGiLayerLook {
    bool isZero = false;    // what lies on it inside a block lies on the layer of the reference
    bool isOff = false;     // hides what lies on it
    bool isFrozen = false;  // hides also what references on it contain; `viewport`'s own freezing counted
};

// What the parts of the host that know drawings and views tell this one. Without them: plain layers, a view from
// above, no drawing.
class XoGiSurroundings {
public:
    virtual ~XoGiSurroundings();
    virtual XoGiLayerLook layerLook(XoDbObjectId layer, XoDbObjectId viewport) const;
    virtual bool isByBlockLinetype(XoDbObjectId linetype) const;
    virtual XoGiViewInfo viewInfo(int viewportNumber) const;  // of the current drawing; 0: its current viewport
    virtual XoDbDatabase* currentDatabase() const;

    static const XoGiSurroundings& get();
    // They must outlive all drawing; null takes them away. Answers what was installed before.
    static const XoGiSurroundings* install(const XoGiSurroundings* surroundings);
};

class XoGiDrawingPass : public XoGiWorldDraw, public XoGiViewportDraw, public XoGiGeometry {
public:
    explicit XoGiDrawingPass(XoDbDatabase* database = nullptr, int regenType = kXoGiStandardDisplay);
    ~XoGiDrawingPass() override;

    void setView(const XoGiViewInfo& view) { m_view = view; }
    const XoGiViewInfo& viewInfo() const { return m_view; }
    void setHonourLayers(bool honour) { m_honoursLayers = honour; }  // off at first: everything shows
    void abort() { m_isAborted = true; }

    int regenType() const override { return m_regenType; }
    bool regenAbort() const override { return m_isAborted; }
    XoGiTraits& traits() override { return m_traits; }
    XoGiGeometry& geometry() override { return *this; }
    XoDbDatabase* database() const override { return m_database; }
    const std::vector<XoGiPathLink>& path() const override { return m_path; }
    XoGsView* view() const override { return m_view.view; }
    int viewportNumber() const override { return m_view.number; }
    XoDbObjectId viewportId() const override { return m_view.viewport; }
    XoGeVector3d viewDirection() const override { return m_view.direction; }
    double pixelSize() const override { return m_view.pixelSize; }

    void pushModelTransform(const XoGeMatrix3d& transform) override;
    void popModelTransform() override;  // one pop too many does nothing
    void draw(XoGiDrawable* drawable) override;
    const XoGeMatrix3d& modelToWorld() const { return m_modelToWorld; }

    // The traits as they show: inside a block, by-block values and layer "0" become those of the reference.
    XoGiTraits shownTraits() const;
    // False while a hidden layer holds what is being drawn.
    bool isShown() const;

protected:
    // Around each drawable, nested ones included. False from `beginDrawable` passes over it.
    virtual bool beginDrawable(XoGiDrawable& drawable, uint32_t attributeFlags);
    virtual void endDrawable(XoGiDrawable& drawable);

private:
    const XoGiLayerLook& layerLook(XoDbObjectId layer) const;

    XoDbDatabase* m_database;
    int m_regenType;
    bool m_isAborted = false;
    bool m_honoursLayers = false;
    XoGiViewInfo m_view;
    XoGiTraits m_traits;
    std::vector<XoGiTraits> m_enclosing;  // shown traits of the references around, outermost first
    std::vector<XoGiPathLink> m_path;
    XoGeMatrix3d m_modelToWorld;
    std::vector<XoGeMatrix3d> m_transforms;  // what popModelTransform goes back to
    size_t m_ownTransforms = 0;              // those below it belong to the drawables around
    mutable XoDbObjectId m_lastLayer;        // with its look: most primitives lie on the layer of the one before
    mutable XoGiLayerLook m_lastLook;
};
