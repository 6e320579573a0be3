// A movable view that shows a list of drawables. Previews and viewers create such views. Each viewport whose visual
// style is not 2D wireframe also has one.
#pragma once

#include <memory>

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"
#include "host/gi/DrawRecorder.h"
#include "host/gi/VisualStyle.h"

class XoGiDrawable;
class XoRxLibraryRange;

// A group of drawables. Views here don't distinguish between groups.
class XoGsModel {};

class XoGsView {
public:
    enum Projection : int { kPerspective = 0, kParallel = 1 };

    XoGsView();
    ~XoGsView();
    XoGsView(const XoGsView&) = delete;
    XoGsView& operator=(const XoGsView&) = delete;

    // Returns false, without a change, if eye and target are the same, the field has no size or a number is not finite.
    bool setView(const XoGePoint3d& position, const XoGePoint3d& target, const XoGeVector3d& upVector,
                 double fieldWidth, double fieldHeight, Projection projection = kParallel);
    const XoGePoint3d& position() const { return m_position; }  // of the eye
    const XoGePoint3d& target() const { return m_target; }
    const XoGeVector3d& upVector() const { return m_up; }  // perpendicular to the line of sight, unit length
    double fieldWidth() const { return m_fieldWidth; }
    double fieldHeight() const { return m_fieldHeight; }
    bool isPerspective() const { return m_isPerspective; }
    void setViewport(int widthInPixels, int heightInPixels);

    void dolly(const XoGeVector3d& inViewCoordinates);  // eye and target move together
    void zoom(double factor);                           // factors above 1 enlarge the picture
    // Rotates the eye about the target: by the angle x to the right, then by y upwards.
    void orbit(double x, double y);
    void roll(double angle);  // rotates the up vector about the line from eye to target

    XoGeMatrix3d viewingMatrix() const;     // world to view: origin at the target, X right, Y up, Z towards the eye
    XoGeMatrix3d projectionMatrix() const;  // view to a square from -1 to 1
    XoGeMatrix3d screenMatrix() const;      // from that square to pixels, with y from the bottom
    XoGeMatrix3d worldToDeviceMatrix() const;

    // Adds a drawable, which must exist until it is erased. Returns false if it is null or was added before.
    bool add(XoGiDrawable* drawable, XoGsModel* model = nullptr);
    bool erase(XoGiDrawable* drawable);
    void eraseAll();
    static size_t removeThoseOf(const XoRxLibraryRange& library);  // from all views; returns how many those were
    void update();                                                 // draws all drawables
    void invalidate();                                             // marks the picture as out of date
    bool isValid() const { return m_isValid; }
    bool isBusy() const { return m_isUpdating; }
    int updateCount() const { return m_updateCount; }
    int invalidateCount() const { return m_invalidateCount; }
    const XoGiRecorder& lastPicture() const { return *m_picture; }

    // Returns false, without changing `style`, if the view has no visual style.
    bool visualStyle(XoGiVisualStyle& style) const;
    XoDbObjectId visualStyleId() const { return m_visualStyleId; }
    void setVisualStyle(XoDbObjectId id);
    int viewportNumber() const { return m_viewportNumber; }
    XoDbObjectId viewportId() const { return m_viewportId; }  // viewport entity or record; null if independent
    void setViewportIdentity(int number, XoDbObjectId id);

private:
    XoGeVector3d rightVector() const;

    XoGePoint3d m_position{0, 0, 1}, m_target;
    XoGeVector3d m_up{0, 1, 0};
    double m_fieldWidth = 1, m_fieldHeight = 1;
    bool m_isPerspective = false;
    int m_pixelWidth = 1, m_pixelHeight = 1;

    std::vector<XoGiDrawable*> m_drawables;
    std::unique_ptr<XoGiRecorder> m_picture;
    bool m_isValid = false, m_isUpdating = false;
    int m_updateCount = 0, m_invalidateCount = 0;

    XoDbObjectId m_visualStyleId, m_viewportId;
    int m_viewportNumber = 0;
};
