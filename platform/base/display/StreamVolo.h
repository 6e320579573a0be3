// The base class of display streams, into which every object of a drawing can draw itself. A stream overrides the
// primitives it needs. Those it doesn't override are reduced to simpler ones and finally to line segments:
//
//   text            -> polyline (strokes)         solid -> body -> bodyEdges -> polyline, each edge under its marker
//   circularArc     -> polyline (72 to a turn)    shell, mesh -> polygon
//   polyline        -> lineSegment                polygon -> lineSegment for each edge that shows
//
// Objects draw themselves by calling the entry functions, such as drawLineSegment. These apply the model transform,
// leave out graphics on hidden layers and call the primitives, which receive world coordinates. Each kind of push has
// its own stack and is undone by the pop of the same name.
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

// One value for each face of a mesh or shell. A face whose value is 0 isn't shown.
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

    // ---- entry functions ----
    // Null edge flags mean that all edges are visible.
    virtual void drawPolygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count);
    virtual void drawLineSegment(const XoGePoint3d& start, const XoGePoint3d& end);
    virtual void drawPolyline(const XoGePoint3d* vertices, int count, bool isClosed = false, int kind = kLines,
                              int64_t marker = 0);           // marker 0 means the current one
    virtual void drawCircularArc(const XoGeCircArc3d& arc);  // becomes chords if the model transform scales unevenly
    virtual void drawBody(const Ostrel::Body& body, int option = 0);

    // Draws an entity. Of a block reference, this streams the entities in its block and its attributes. Of a product
    // entity, it draws the representations that the display configuration shows. Null is ignored. The flag is only
    // passed on to the attributes of a block reference.
    virtual void streamEntity(XoDbEntity* entity, bool flag = false);
    virtual void streamBlockRecord(XoDbBlockTableRecord* block, bool flag = false);  // streams each entity
    virtual void drawItem(ZelDispItem* item);  // draws a component with its look and marker

    // ---- primitives ----
    // A negative `length` means the whole string. Strings have no control codes, so `isRaw` makes no difference.
    virtual void text(const XoGePoint3d& position, const XoGeVector3d& normal, const XoGeVector3d& direction,
                      const wchar_t* string, int length, bool isRaw, double height, double widthFactor, double oblique);
    // Takes height, width factor and obliquing angle from a text style. A null style means the drawing's current one.
    virtual void text(const XoGePoint3d& position, const XoGeVector3d& normal, const XoGeVector3d& direction,
                      const wchar_t* string, int length, bool isRaw, XoDbObjectId textStyle);
    virtual void solid(const ZelSolidBody& solid);
    virtual void body(const Ostrel::Body& body);
    virtual void circularArc(const XoGeCircArc3d& arc);
    virtual void polygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count);
    virtual void polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t marker);
    virtual int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end);  // returns 0
    virtual void bodyEdges(const Ostrel::Body& body);
    // `faces` holds for each face its number of vertices, followed by their indices. A negative number starts a hole in
    // the preceding face.
    virtual void shell(int vertexCount, const XoGePoint3d* vertices, int faceListSize, const int* faces,
                       const uint8_t* edgeFlags = nullptr, const ZelFaceData* faceData = nullptr);
    virtual void mesh(int rows, int columns, const XoGePoint3d* vertices, const ZelFaceData* faceData = nullptr);

    // ---- queries and settings ----
    virtual bool streamQuery1() const;  // true by default
    virtual bool streamQuery2() const;  // true by default
    virtual bool isPerspective() const;
    virtual bool streamQuery3() const;            // by default, whether switch 1 is on and switch 4 is off
    virtual bool streamQuery4() const;            // true by default
    virtual int regenType() const;                // an XoGiRegenType
    virtual void setBodyOption(uint16_t option);  // applies to the next body
    virtual bool streamFlag() const;
    virtual void setStreamFlag(bool flag);
    virtual bool streamQuery5() const;  // whether the stream wants graphics for the screen only, such as warnings
    virtual bool streamQuery6() const;  // whether the stream wants only areas and bodies
    virtual int visualStyleType() const;

    // ---- stacks ----
    // Makes the entity's traits the current ones. Inside another entity, its by-block values and layer "0" stand for
    // the traits of that entity.
    virtual void pushEntity(XoDbEntity* entity);
    virtual void pushEntity(XoDbEntity* entity, bool takeTraits);  // false changes only currentEntity, not the traits
    virtual void pushLayer(XoDbObjectId layer);
    virtual void pushColor(const XoCmColor& color);
    virtual void pushColor(int colorIndex);
    virtual void pushLinetype(XoDbObjectId linetype);
    virtual void pushStreamAttribute(int value);
    virtual void pushOption(bool option);
    virtual void pushStreamMode(int mode);
    virtual void pushMarker(int64_t marker);
    // The display configuration or display set to use in place of the drawing's current configuration. It must stay
    // open for read until it is popped.
    virtual void pushContext(XoRxObject* context);
    virtual void pushObject(XoRxObject* object);
    virtual void pushDisplayRep(ZelDbDispRep* representation);  // product entities draw only this representation
    virtual void pushViewDirection(const XoGeVector3d& direction);
    virtual void pushModelTransform(const XoGeMatrix3d& transform);
    virtual void pushLineweight(int lineweight);
    virtual void pushLinetypeScale(double scale);
    virtual void pushPlotStyle(int type, XoDbObjectId plotStyle);
    virtual bool pushMaterial(XoDbObjectId material);  // for a null id, pushes nothing and returns false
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

    // ---- other functions that streams override ----
    virtual void setDatabase(XoDbDatabase* database);
    virtual double thickness() const;
    virtual bool isStopped() const;  // whether the user or the host has cancelled the drawing
    virtual void flush();            // completes the output of everything drawn so far
    // A primitive for construction lines and rays. By default, draws the part that crosses the current view.
    virtual void endlessLine(const XoGePoint3d& point, const XoGeVector3d& direction, bool isRay);

    // ---- more entry functions ----
    // Draws lines if the points are collinear.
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
    void drawDrawable(XoGiDrawable* drawable);  // can be an entity or any other drawable
    // Draws the representations of a product entity that are in the current display set.
    void drawRepresentations(const ZelDbEntity& entity);
    // Draws the area of a highlighted face.
    void drawProfileArea(const XoGeMatrix3d& planeToWorld, const ZelFaceDisplay& display, const ZelGeProfile& profile);

    // ---- current state ----
    XoDbDatabase* database() const;
    XoDbEntity* currentEntity() const;  // the innermost entity that is being drawn, or null
    XoCmColor currentColor() const;
    int currentColorIndex() const;  // 1 to 255; "by layer" is resolved to the layer's colour
    XoDbObjectId currentLayer() const;
    XoDbObjectId currentLinetype() const;
    double currentLinetypeScale() const;
    int currentLineweight() const;
    int64_t currentMarker() const;
    XoDbObjectId currentMaterial() const;
    int currentPlotStyle(XoDbObjectId& plotStyle) const;  // returns the plot style type
    XoGiFillType fillType() const;
    void setFillType(XoGiFillType type);
    XoGiTraits currentTraits() const;  // all current traits in one record
    const XoGeMatrix3d& modelTransform() const;
    XoGeVector3d viewDirection() const;      // the pushed direction, or else that of the view; unit length
    ZelDbDispRep* displayRep() const;        // the representation that is being drawn, or null
    XoRxObject* currentContext() const;      // the pushed context, or null
    XoDbObjectId currentDisplaySet() const;  // the pushed display set, or null
    XoDbObjectId viewportId() const;         // null means the current viewport
    XoRxObject* currentObject() const;
    bool currentOption() const;
    int currentStreamMode() const;
    uint16_t bodyOption() const;
    int shadedDisplay() const;  // 1 if the visual style shades objects, or else 0

    // Switches 1 and 4 decide the result of streamQuery3. Switches 2 and 3 are for derived streams.
    void setStreamSwitch1(bool on);
    void setStreamSwitch2(bool on);
    void setStreamSwitch3(bool on);
    void setStreamSwitch4(bool on);
    bool streamSwitch(int number) const;

    // On by default. If off, graphics on hidden layers are drawn too.
    void setHonourLayers(bool honour);
    void setHonourMasks(bool honour);  // on by default; turn it off to measure an object with its masked parts
    void reset();                      // removes everything that was pushed
    // Draws objects as this viewport shows them. By default, that is the current viewport.
    void setView(XoDbObjectId viewport, const XoGeVector3d& direction);
    ZelBodyDrawer& bodyDrawer();

protected:
    // Returns false if the current entity or layer is hidden.
    bool isShown() const;
    // Sets the traits that are used while nothing is pushed.
    void setBaseTraits(const XoGiTraits& traits);

private:
    struct State;
    void beginEntity(XoDbEntity* entity, bool takeTraits);
    void streamReference(XoDbBlockReference* reference, bool flag);

    std::unique_ptr<State> m_state;
};

namespace Zel {
// Returns the display set that a stream draws with: the one that was pushed, or else the one that the pushed or current
// configuration has for the stream's view direction. Returns null if there is none.
XoDbObjectId displaySetId(const ZelStreamVolo& stream);
// Returns the product's number for a visual style: 1 is 2D wireframe, 2 is 3D wireframe, 3 is hidden, 4 to 7 are
// shaded.
int visualStyleKind(const XoGiVisualStyle& style);
}  // namespace Zel
