// The sink into which everything in a drawing can draw itself. A stream overrides the primitives it wants; what it
// doesn't override reaches it as something simpler, in the end as line segments.
//
//   text            -> polyline (strokes)         solid -> body -> bodyEdges -> polyline, each edge under its marker
//   circularArc     -> polyline (72 to a turn)    shell, mesh -> polygon
//   polyline        -> lineSegment                polygon -> lineSegment for each edge that shows
//
// Who draws calls the entries (drawLineSegment and the like): they apply the model transform and leave out what lies on
// hidden layers. Primitives get world coordinates. Every push is undone by its pop, each kind for itself.
#pragma once

#include <memory>
#include <vector>

#include "host/gi/DrawContext.h"
#include "host/gi/VisualStyle.h"
#include "host/rx/Class.h"

class XoDbBlockReference;
class XoDbBlockTableRecord;
class XoDbEntity;
class XoGeBoundBlock3d;
class XoGeCurve3d;
class ZelBodyDrawer;
class ZelDbEntity;
class ZelDbDispRep;
class ZelDispItem;
class ZelFaceDisplay;
class ZelGeProfile;
class ZelSolidBody;
namespace Ostrel {
class Body;
}

// Values that come with the faces of a mesh or shell, one each. A face whose value is 0 isn't shown.
struct ZelFaceData {
    std::vector<uint32_t> values;
};

class ZelStreamVolo : public XoRxObject {
    XO_CLASS(ZelStreamVolo)

public:
    enum PolylineKind : int { kLines = 0, kFilledArea = 4 };

    ZelStreamVolo();  // without a drawing
    explicit ZelStreamVolo(XoDbDatabase* database);
    ~ZelStreamVolo() override;
    ZelStreamVolo(const ZelStreamVolo&) = delete;
    ZelStreamVolo& operator=(const ZelStreamVolo&) = delete;

    // ---- entries ----
    virtual void drawPolygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count);  // null: all edges show
    virtual void drawLineSegment(const XoGePoint3d& start, const XoGePoint3d& end);
    virtual void drawPolyline(const XoGePoint3d* vertices, int count, bool isClosed = false, int kind = kLines,
                              int64_t marker = 0);           // marker 0: the current one
    virtual void drawCircularArc(const XoGeCircArc3d& arc);  // chords under an uneven scale
    virtual void drawBody(const Ostrel::Body& body, int option = 0);

    // A block reference streams what its block holds, and its attributes; a product entity draws what the display
    // configuration shows of it; all others draw themselves. Null does nothing; the flag is handed on and has no
    // effect.
    virtual void streamEntity(XoDbEntity* entity, bool flag = false);
    virtual void streamBlockRecord(XoDbBlockTableRecord* block, bool flag = false);  // each entity to streamEntity
    virtual void drawItem(ZelDispItem* item);  // under the traits and the marker of that component

    // ---- primitives ----
    // `length` -1: the whole string. `isRaw` has no effect: strings have no control codes.
    virtual void text(const XoGePoint3d& position, const XoGeVector3d& normal, const XoGeVector3d& direction,
                      const wchar_t* string, int length, bool isRaw, double height, double widthFactor, double oblique);
    // Height, width factor and slant as a text style gives them; null: the drawing's current style.
    virtual void text(const XoGePoint3d& position, const XoGeVector3d& normal, const XoGeVector3d& direction,
                      const wchar_t* string, int length, bool isRaw, XoDbObjectId textStyle);
    virtual void solid(const ZelSolidBody& solid);
    virtual void body(const Ostrel::Body& body);
    virtual void circularArc(const XoGeCircArc3d& arc);
    virtual void polygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count);
    virtual void polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t marker);
    virtual int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end);  // 0; a screen's answer elsewhere
    virtual void bodyEdges(const Ostrel::Body& body);
    // `faces`: count, that many indices, and so on; a negative count is a hole in the face before it.
    virtual void shell(int vertexCount, const XoGePoint3d* vertices, int faceListSize, const int* faces,
                       const uint8_t* edgeFlags = nullptr, const ZelFaceData* faceData = nullptr);
    virtual void mesh(int rows, int columns, const XoGePoint3d* vertices, const ZelFaceData* faceData = nullptr);

    // ---- queries and settings ----
    virtual bool streamQuery1() const;  // yes
    virtual bool streamQuery2() const;  // yes
    virtual bool isPerspective() const;
    virtual bool streamQuery3() const;            // switch 1 is on and switch 4 off
    virtual bool streamQuery4() const;            // yes
    virtual int regenType() const;                // an XoGiRegenType
    virtual void setBodyOption(uint16_t option);  // for the next body
    virtual bool streamFlag() const;
    virtual void setStreamFlag(bool flag);
    virtual bool streamQuery5() const;  // wants graphics made for the screen only: warnings, defining lines
    virtual bool streamQuery6() const;  // wants areas and bodies only
    virtual int visualStyleType() const;

    // ---- stacks ----
    // The entity's traits become the current ones. Inside another entity by-block values and layer "0" are those
    // around.
    virtual void pushEntity(XoDbEntity* entity);
    virtual void pushEntity(XoDbEntity* entity, bool takeTraits);  // false: only names what is being drawn
    virtual void pushLayer(XoDbObjectId layer);
    virtual void pushColor(const XoCmColor& color);
    virtual void pushColor(int colorIndex);
    virtual void pushLinetype(XoDbObjectId linetype);
    virtual void pushStreamAttribute(int value);
    virtual void pushOption(bool option);
    virtual void pushStreamMode(int mode);
    virtual void pushMarker(int64_t marker);
    // A display configuration or a display set, open for read until it is popped. Without one the drawing's current
    // configuration holds.
    virtual void pushContext(XoRxObject* context);
    virtual void pushObject(XoRxObject* object);
    virtual void pushDisplayRep(ZelDbDispRep* representation);  // only this one is drawn
    virtual void pushViewDirection(const XoGeVector3d& direction);
    virtual void pushModelTransform(const XoGeMatrix3d& transform);
    virtual void pushLineweight(int lineweight);
    virtual void pushLinetypeScale(double scale);
    virtual void pushPlotStyle(int type, XoDbObjectId plotStyle);
    virtual bool pushMaterial(XoDbObjectId material);  // false, nothing pushed, for the null id
    virtual void pushDisplaySet(XoDbObjectId displaySet);

    virtual void popEntity();
    virtual void popLayer();
    virtual void popColor();
    virtual void popLinetype();
    virtual void popStreamAttribute();
    virtual void popOption();
    virtual void popStreamMode();
    virtual void popMarker();
    virtual void popContext();
    virtual void popObject();
    virtual void popDisplayRep();
    virtual void popViewDirection();
    virtual void popModelTransform();
    virtual void popLineweight();
    virtual void popLinetypeScale();
    virtual void popPlotStyle();
    virtual void popMaterial();
    virtual void popDisplaySet();

    // ---- the rest that streams override ----
    virtual void setDatabase(XoDbDatabase* database);
    virtual double thickness() const;
    virtual bool isStopped() const;  // the user or the host wants no more
    virtual void flush();            // what was drawn is out
    // World coordinates. By default a piece that crosses the current view.
    virtual void endlessLine(const XoGePoint3d& point, const XoGeVector3d& direction, bool isRay);

    // ---- more entries ----
    // Lines for collinear points.
    void drawCircularArc(const XoGePoint3d& start, const XoGePoint3d& middle, const XoGePoint3d& end);
    void drawCircle(const XoGePoint3d& centre, double radius, const XoGeVector3d& normal);
    void drawXline(const XoGePoint3d& point, const XoGePoint3d& otherPoint);
    void drawRay(const XoGePoint3d& start, const XoGePoint3d& through);
    void drawCurve(const XoGeCurve3d& curve);
    void drawBoundBlock(const XoGeBoundBlock3d& block);  // its twelve edges
    void drawText(const XoGiText& text);
    void drawShell(int vertexCount, const XoGePoint3d* vertices, int faceListSize, const int* faces,
                   const uint8_t* edgeFlags = nullptr, const ZelFaceData* faceData = nullptr);
    void drawMesh(int rows, int columns, const XoGePoint3d* vertices, const ZelFaceData* faceData = nullptr);
    void drawSolid(const ZelSolidBody& solid);
    void drawDrawable(XoGiDrawable* drawable);  // entities, profiles, anything else
    // A product entity as its representations show it under the display set that holds now.
    void drawRepresentations(const ZelDbEntity& entity);
    // The area of a profile, as a highlighted face shows it.
    void drawProfileArea(const XoGeMatrix3d& planeToWorld, const ZelFaceDisplay& display, const ZelGeProfile& profile);

    // ---- what holds now ----
    XoDbDatabase* database() const;
    XoDbEntity* currentEntity() const;  // innermost; null without one
    XoCmColor currentColor() const;
    int currentColorIndex() const;  // by layer resolved to the layer's colour: 1 to 255
    XoDbObjectId currentLayer() const;
    XoDbObjectId currentLinetype() const;
    double currentLinetypeScale() const;
    int currentLineweight() const;
    int64_t currentMarker() const;
    XoDbObjectId currentMaterial() const;
    int currentPlotStyle(XoDbObjectId& plotStyle) const;  // answers the type
    XoGiFillType fillType() const;
    void setFillType(XoGiFillType type);
    XoGiTraits currentTraits() const;  // all of them at once
    const XoGeMatrix3d& modelTransform() const;
    XoGeVector3d viewDirection() const;      // pushed, else that of the current view; unit length, world
    ZelDbDispRep* displayRep() const;        // being drawn; null outside product entities
    XoRxObject* currentContext() const;      // pushed; null without one
    XoDbObjectId currentDisplaySet() const;  // pushed; null without one
    XoDbObjectId viewportId() const;         // null: the current one
    XoRxObject* currentObject() const;
    bool currentOption() const;
    int currentStreamMode() const;
    uint16_t bodyOption() const;
    // 1 while the view shades its objects, else 0.
    int shadedDisplay() const;

    // 1 and 4 decide streamQuery3; 2 and 3 are kept for streams that read them.
    void setStreamSwitch1(bool on);
    void setStreamSwitch2(bool on);
    void setStreamSwitch3(bool on);
    void setStreamSwitch4(bool on);
    bool streamSwitch(int number) const;

    // Off for streams that must also see what hidden layers hold. Entities are streamed either way.
    void setHonourLayers(bool honour);
    void setHonourMasks(bool honour);  // on by default; turn it off to measure an object rather than its picture
    void reset();                      // forgets everything pushed
    // Objects are drawn as this viewport shows them. Without it: as the current one does.
    void setView(XoDbObjectId viewport, const XoGeVector3d& direction);
    ZelBodyDrawer& bodyDrawer();

protected:
    // False while the current entity or layer is hidden.
    bool isShown() const;
    // What holds while nothing is pushed.
    void setBaseTraits(const XoGiTraits& traits);

private:
    struct State;
    void beginEntity(XoDbEntity* entity, bool takeTraits);
    void streamReference(XoDbBlockReference* reference, bool flag);

    std::unique_ptr<State> m_state;
};

namespace Zel {
// The display set under which a stream draws now: pushed by itself, or that of the pushed or the current configuration
// for the stream's view direction. Null without one.
XoDbObjectId displaySetId(const ZelStreamVolo& stream);
// How the product calls a visual style: 1 2D wireframe, 2 3D wireframe, 3 hidden, 4 to 7 shaded.
int visualStyleKind(const XoGiVisualStyle& style);
}  // namespace Zel
