// The base class of all objects that are drawn. Extents, exploding, picking, previews and the pictures of proxies all
// use what subWorldDraw draws, so a class that draws itself correctly gets them without further code. Extents and
// exploding draw with the regeneration type kXoGiExtentsOrExplode.
//
// Entities outside a drawing can also be drawn, transformed and copied.
#pragma once

#include <optional>

#include "host/db/Object.h"
#include "host/db/OpenObject.h"
#include "host/db/SubentityPath.h"
#include "host/ge/Extents.h"
#include "host/ge/Plane.h"
#include "system/text/Text.h"

class PerScaleData;

class XoDbEntity : public XoDbObject {
    XO_CLASS(XoDbEntity)

public:
    enum class PlotStyleType : int8_t { ByLayer = 0, ByBlock = 1, Default = 2, ById = 3 };
    enum Planarity : int { kNonPlanar = 0, kPlanar = 1, kStraight = 2 };
    enum ExtendMode : int { kExtendNone = 0, kExtendThis = 1, kExtendOther = 2, kExtendBoth = 3 };

    // A null id means layer "0", or a linetype or material by layer. With `doSubentities` the setters also change the
    // entity's vertices and attributes.
    XoDbObjectId layerId() const { return m_layer; }
    std::wstring layer() const;
    XoCmColor color() const { return m_color; }
    int colorIndex() const { return m_color.colorIndex(); }
    XoDbObjectId linetypeId() const { return m_linetype; }
    std::wstring linetype() const;
    double linetypeScale() const { return m_linetypeScale; }
    int lineweight() const { return m_lineweight; }  // hundredths of a millimetre; -1 by layer, -2 by block, -3 default
    PlotStyleType plotStyleType() const { return m_plotStyleType; }
    bool isVisible() const { return m_isVisible; }

    virtual Volo::ErrorStatus setLayerId(XoDbObjectId layer, bool doSubentities = true);  // WrongClass if not a layer
    Volo::ErrorStatus setLayer(const wchar_t* layer, bool doSubentities = true);  // KeyNotFound for an unknown name
    virtual Volo::ErrorStatus setColor(const XoCmColor& color, bool doSubentities = true);
    Volo::ErrorStatus setColorIndex(int index, bool doSubentities = true);  // returns InvalidInput outside 0 to 256
    virtual Volo::ErrorStatus setLinetypeId(XoDbObjectId linetype, bool doSubentities = true);
    Volo::ErrorStatus setLinetype(const wchar_t* linetype, bool doSubentities = true);
    virtual Volo::ErrorStatus setLinetypeScale(double scale, bool doSubentities = true);  // must be above 0
    virtual Volo::ErrorStatus setLineweight(int lineweight, bool doSubentities = true);
    virtual Volo::ErrorStatus setPlotStyle(PlotStyleType type, XoDbObjectId id = {}, bool doSubentities = true);
    virtual Volo::ErrorStatus setMaterialId(XoDbObjectId material, bool doSubentities = true);
    virtual Volo::ErrorStatus setVisible(bool isVisible, bool doSubentities = true);

    // Copies all of the above from another entity. If that is in another drawing, the layer and linetype of the same
    // name are used, and these properties don't change if there is none.
    Volo::ErrorStatus takeProperties(const XoDbEntity* source, bool doSubentities = true);
    // Sets the drawing's current layer, colour and so on. Afterwards database() returns this drawing, even if the
    // entity is not in it yet.
    virtual void setDatabaseDefaults(XoDbDatabase* database = nullptr);
    XoDbDatabase* database() const override;
    XoDbObjectId blockId() const { return ownerId(); }
    bool isOnLockedLayer() const;

    // Transforms the entity with any invertible matrix, including mirroring. Returns NeedsOtherClass and changes
    // nothing if the result would need another class, as an unevenly scaled circle does. transformedCopy returns such a
    // result.
    Volo::ErrorStatus transformBy(const XoGeMatrix3d& matrix);
    virtual Volo::ErrorStatus transformedCopy(const XoGeMatrix3d& matrix, XoDbEntity*& copy) const;
    virtual Volo::ErrorStatus getGeomExtents(XoDbExtents& extents) const;  // returns NoExtents if nothing is drawn
    // Appends the parts of the entity as new entities outside the drawing, which the caller owns. By default these are
    // the lines, arcs, areas and texts that it draws. Returns NotApplicable if the entity can't be exploded.
    virtual Volo::ErrorStatus explode(XoArray<XoDbEntity*>& parts) const;
    virtual Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const;
    virtual XoGeMatrix3d getEcs() const;  // for flat entities: the coordinate system of their normal, without an origin

    // A coordinate system that moves, turns and scales with the entity, and with which everything moves that follows
    // it. It begins at the first grip point. Code that reshapes the entity, or replaces it by one of another class,
    // passes the former frame to setFrame, so that what follows the entity stays where it is.
    XoGeMatrix3d frame() const;
    Volo::ErrorStatus setFrame(const XoGeMatrix3d& frame);

    // The points by which the entity can be dragged. Moving all of them moves the entity.
    virtual Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const;
    Volo::ErrorStatus moveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset);
    virtual Volo::ErrorStatus getSubentPathsAtGsMarker(int type, int64_t marker, const XoGePoint3d& pickPoint,
                                                       const XoGeMatrix3d& view,
                                                       XoArray<XoDbFullSubentPath>& paths) const;
    // Appends the common points, each once. Entities that are not curves are represented by the lines that they draw.
    virtual Volo::ErrorStatus intersectWith(const XoDbEntity* other, int extendMode,
                                            XoArray<XoGePoint3d>& points) const;

    // Calls are counted: an entity that was highlighted twice must be unhighlighted twice.
    virtual Volo::ErrorStatus highlight(const XoDbFullSubentPath& path = {}) const;
    virtual Volo::ErrorStatus unhighlight(const XoDbFullSubentPath& path = {}) const;
    int highlightCount() const;
    bool isHighlighted(const XoDbSubentId& part) const;

    // The block that this entity shows; null if it is not a block reference. The index of block references uses it.
    virtual XoDbObjectId shownBlockId() const { return {}; }
    // The vertices or attributes and the sequence end, in order; empty for most classes.
    virtual XoDbObjectIdArray subentityIds() const { return {}; }
    // The entity's data for each annotation scale; null if the class can't be annotative.
    virtual PerScaleData* perScaleData() { return nullptr; }
    const PerScaleData* perScaleData() const { return const_cast<XoDbEntity*>(this)->perScaleData(); }

    XoRxObject* subQueryX(const XoRxClass* protocol) const override;  // finds the extensions of annotative classes

    bool bounds(XoDbExtents& box) const override;

protected:
    virtual Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix);
    virtual Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset);
    // The frame of a class whose objects keep their directions in a coordinate system of their own.
    virtual std::optional<XoGeMatrix3d> ownFrame() const { return std::nullopt; }
    uint32_t subSetAttributes(XoGiTraits* traits) override;
    // Draws the geometry of the entity. See the top of this file.
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

    // Calls with each vertex or attribute, open for write. Skips those that can't be opened.
    virtual void forEachSubentity(const std::function<void(XoDbEntity&)>& call);

private:
    XoGeMatrix3d frameOfShape() const;
    template <class T, class Setter>
    Volo::ErrorStatus assignAll(T& member, const T& value, bool doSubentities, Setter setter);

    XoDbObjectId m_layer, m_linetype, m_plotStyle, m_material;
    XoCmColor m_color = XoCmColor::byLayer();
    double m_linetypeScale = 1;
    int16_t m_lineweight = -1;
    PlotStyleType m_plotStyleType = PlotStyleType::ByLayer;
    bool m_isVisible = true;
};

// Creates an entity outside the drawing that looks like the recorded primitive. Returns null if that has no size.
struct XoGiRecord;
XoDbEntity* xodbEntityFromRecord(const XoGiRecord& record);
