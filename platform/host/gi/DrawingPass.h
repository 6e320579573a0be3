// One drawing pass. It implements both drawing contexts and is the only code that calls the drawing functions of
// drawables. Recorders, streams and screens derive from it and receive the primitives.
#pragma once

#include "host/gi/DrawContext.h"

// The view for which a pass draws.
struct XoGiViewInfo {
    int number = 0;
    XoDbObjectId viewport;
    XoGeVector3d direction{0, 0, 1};
    double pixelSize = 1;
    XoGsView* view = nullptr;
};

// The properties of a layer that matter for drawing.
struct XoGiLayerLook {
    bool isZero = false;    // layer "0": its objects in a block are shown as if on the layer of the block reference
    bool isOff = false;     // its objects are hidden
    bool isFrozen = false;  // in general or in the viewport; also hides the contents of block references on the layer
};

// Provides information about drawings and views, on which this folder doesn't depend. The host installs an
// implementation. The defaults here are visible layers, a view from above and no drawing.
class XoGiSurroundings {
public:
    virtual ~XoGiSurroundings();
    virtual XoGiLayerLook layerLook(XoDbObjectId layer, XoDbObjectId viewport) const;
    virtual bool isByBlockLinetype(XoDbObjectId linetype) const;
    virtual XoGiViewInfo viewInfo(int viewportNumber) const;  // of the current drawing; 0 for its current viewport
    virtual XoDbDatabase* currentDatabase() const;

    static const XoGiSurroundings& get();
    // Installs an object, which must exist as long as anything is drawn, or none if null. Returns the previous one.
    static const XoGiSurroundings* install(const XoGiSurroundings* surroundings);
};

class XoGiDrawingPass : public XoGiWorldDraw, public XoGiViewportDraw, public XoGiGeometry {
public:
    explicit XoGiDrawingPass(XoDbDatabase* database = nullptr, int regenType = kXoGiStandardDisplay);
    ~XoGiDrawingPass() override;

    void setView(const XoGiViewInfo& view) { m_view = view; }
    const XoGiViewInfo& viewInfo() const { return m_view; }
    void setHonourLayers(bool honour) { m_honoursLayers = honour; }  // initially off, so that all layers are shown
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
    void popModelTransform() override;  // does nothing if this drawable pushed none
    void draw(XoGiDrawable* drawable) override;
    const XoGeMatrix3d& modelToWorld() const { return m_modelToWorld; }

    // Returns the traits with by-block values and layer "0" replaced by those of the enclosing block reference.
    XoGiTraits shownTraits() const;
    // Returns false if the current layer is hidden.
    bool isShown() const;

protected:
    // Called before and after each drawable, also nested ones. A drawable is skipped if `beginDrawable` returns false.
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
    std::vector<XoGiTraits> m_enclosing;  // shown traits of the enclosing references, outermost first
    std::vector<XoGiPathLink> m_path;
    XoGeMatrix3d m_modelToWorld;
    std::vector<XoGeMatrix3d> m_transforms;  // previous values for popModelTransform
    size_t m_ownTransforms = 0;              // where the transforms of the current drawable begin
    mutable XoDbObjectId m_lastLayer;        // cached, because most primitives are on the same layer as the one before
    mutable XoGiLayerLook m_lastLook;
};
