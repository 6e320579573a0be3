// Shows a product object, or other graphics, in a graphics-system view of a preview or viewer.
//
// A subclass draws in drawOwnGraphics(). If an object id is set, that object and its display representation are pushed
// on the stream during that call:
//
//   void drawOwnGraphics(ZelStreamVolo& stream) override {
//       stream.streamEntity(xoCast<XoDbEntity>(stream.currentObject()));
//   }
#pragma once

#include "graphics/views/StreamGS.h"
#include "host/ge/Extents.h"
#include "host/gi/Drawable.h"

class XoGsModel;

class ZelGsDrawable : public XoGiDrawable {
    XO_CLASS(ZelGsDrawable)

public:
    explicit ZelGsDrawable(XoDbDatabase* database = nullptr);  // Null means the working drawing.

    // The owner erases the drawable from its view before destroying it. Without a view adding and erasing do nothing.
    void setView(XoGsView* view, XoGsModel* model = nullptr);
    virtual XoGsView* view() const { return m_view; }
    virtual void addToView();
    virtual void eraseFromView();

    void setObjectId(XoDbObjectId id) { m_objectId = id; }
    void setDatabase(XoDbDatabase* database);                // Null is ignored.
    void setStreamOption(int mode) { m_streamMode = mode; }  // The stream mode during each draw.
    // Chooses the display representation for computeExtents. In a view, the view's own direction does that.
    const XoGeVector3d& viewDirection() const { return m_viewDirection; }
    void setViewDirection(const XoGeVector3d& direction) { m_viewDirection = direction; }

    virtual bool getExtents(XoDbExtents& extents) const;  // Returns false if they were not computed or added yet.
    // Measures what drawOwnGraphics draws. A given direction is pushed in place of the stored one.
    virtual bool computeExtents(const XoGeVector3d* direction = nullptr);
    virtual void resetExtents();
    virtual void addExtents(const XoDbExtents& box, bool resetFirst = false);

    virtual void drawOwnGraphics(ZelStreamVolo&) {}

    // Free for subclasses to use.
    uint32_t userNumber = 0;
    bool userFlag = false;

protected:
    uint32_t subSetAttributes(XoGiTraits* traits) override;
    void subViewportDraw(XoGiViewportDraw* context) override;

private:
    void drawInto(ZelStreamVolo& stream, const XoGeVector3d& choosingDirection, const XoGeVector3d& pushedDirection);

    ZelStreamGS m_stream;
    XoDbObjectId m_objectId;
    XoGeVector3d m_viewDirection = XoGeVector3d::kZAxis;
    XoDbExtents m_extents;
    bool m_areExtentsValid = false;
    int m_streamMode = 0;
    XoGsView* m_view = nullptr;
    XoGsModel* m_model = nullptr;
};
