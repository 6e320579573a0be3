// The base of everything that is drawn. Drawing is the root of the rest: extents, exploding, picking, pictures of
// unknown objects and previews are different sinks for the same subWorldDraw. Extents and explode use regeneration
// type 5.
//
// Entities outside a drawing draw, transform, copy and die freely.
#pragma once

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

    // Null ids mean layer "0", linetype and material by layer. `doSubentities`: vertices and attributes follow.
    XoDbObjectId layerId() const { return m_layer; }
    std::wstring layer() const;
    XoCmColor color() const { return m_color; }
    int colorIndex() const { return m_color.colorIndex(); }
    XoDbObjectId linetypeId() const { return m_linetype; }
    std::wstring linetype() const;
    double linetypeScale() const { return m_linetypeScale; }
    int lineweight() const { return m_lineweight; }  // hundredths of a millimetre; -1 by layer, -2 by block, -3 default
    PlotStyleType plotStyleType() const { return m_plotStyleType; }
    XoDbObjectId plotStyleId() const { return m_plotStyle; }
    XoDbObjectId materialId() const { return m_material; }
    bool isVisible() const { return m_isVisible; }

    virtual Volo::ErrorStatus setLayerId(XoDbObjectId layer, bool doSubentities = true);  // WrongClass for no layer
    Volo::ErrorStatus setLayer(const wchar_t* layer, bool doSubentities = true);          // KeyNotFound
    virtual Volo::ErrorStatus setColor(const XoCmColor& color, bool doSubentities = true);
    Volo::ErrorStatus setColorIndex(int index, bool doSubentities = true);  // InvalidInput outside 0 to 256
    virtual Volo::ErrorStatus setLinetypeId(XoDbObjectId linetype, bool doSubentities = true);
    Volo::ErrorStatus setLinetype(const wchar_t* linetype, bool doSubentities = true);
    virtual Volo::ErrorStatus setLinetypeScale(double scale, bool doSubentities = true);  // InvalidInput unless above 0
    virtual Volo::ErrorStatus setLineweight(int lineweight, bool doSubentities = true);
    virtual Volo::ErrorStatus setPlotStyle(PlotStyleType type, XoDbObjectId id = {}, bool doSubentities = true);
    virtual Volo::ErrorStatus setMaterialId(XoDbObjectId material, bool doSubentities = true);
    virtual Volo::ErrorStatus setVisible(bool isVisible, bool doSubentities = true);

    // All of the above from another entity; symbols of another drawing are found by name here, else left as they are.
    Volo::ErrorStatus takeProperties(const XoDbEntity* source, bool doSubentities = true);
    // The current layer, colour and so on. Names the drawing from which a free entity takes layer and styles.
    virtual void setDatabaseDefaults(XoDbDatabase* database = nullptr);
    XoDbDatabase* database() const override;
    XoDbObjectId blockId() const { return ownerId(); }
    bool isOnLockedLayer() const;

    // Any invertible matrix, mirroring too. NeedsOtherClass, unchanged, when the result would be of another class:
    // transformedCopy then gives that one.
    virtual Volo::ErrorStatus transformBy(const XoGeMatrix3d& matrix);
    virtual Volo::ErrorStatus transformedCopy(const XoGeMatrix3d& matrix, XoDbEntity*& copy) const;
    virtual Volo::ErrorStatus getGeomExtents(XoDbExtents& extents) const;  // NoExtents when nothing is drawn
    // What it is made of, as free entities that the caller owns. Default: the lines, arcs, areas and texts it draws.
    // NotApplicable for what can't be taken apart.
    virtual Volo::ErrorStatus explode(XoArray<XoDbEntity*>& parts) const;
    virtual Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const;
    virtual XoGeMatrix3d getEcs() const;  // flat entities: the arbitrary-axis frame of their normal, no origin

    // Points by which it can be dragged. All of them moved: the entity moves.
    virtual Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const;
    virtual Volo::ErrorStatus moveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset);
    virtual Volo::ErrorStatus getSubentPathsAtGsMarker(int type, int64_t marker, const XoGePoint3d& pickPoint,
                                                       const XoGeMatrix3d& view,
                                                       XoArray<XoDbFullSubentPath>& paths) const;
    // Adds the common points, each once. What is no curve counts as the linework it draws.
    virtual Volo::ErrorStatus intersectWith(const XoDbEntity* other, int extendMode,
                                            XoArray<XoGePoint3d>& points) const;

    // Recorded and counted: highlight twice, unhighlight twice.
    virtual Volo::ErrorStatus highlight(const XoDbFullSubentPath& path = {}) const;
    virtual Volo::ErrorStatus unhighlight(const XoDbFullSubentPath& path = {}) const;
    int highlightCount() const;
    bool isHighlighted(const XoDbSubentId& part) const;

    // The block that a reference shows, null for all others: who asks for references of a block relies on it.
    virtual XoDbObjectId shownBlockId() const { return {}; }
    // Vertices, attributes and the sequence end, in order; none for most.
    virtual XoDbObjectIdArray subentityIds() const { return {}; }
    // What it keeps for each annotation scale; null for classes that can't be annotative.
    virtual PerScaleData* perScaleData() { return nullptr; }
    const PerScaleData* perScaleData() const { return const_cast<XoDbEntity*>(this)->perScaleData(); }

    XoRxObject* subQueryX(const XoRxClass* protocol) const override;  // those classes offer their extensions

    bool bounds(XoDbExtents& box) const override;

protected:
    uint32_t subSetAttributes(XoGiTraits* traits) override;
    // The one place where geometry is told.
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

    // Calls with each vertex or attribute, open for write; those that can't be opened are left out.
    virtual void forEachSubentity(const std::function<void(XoDbEntity&)>& call);

private:
    template <class T, class Setter>
    Volo::ErrorStatus assignAll(T& member, const T& value, bool doSubentities, Setter setter);

    XoDbObjectId m_layer, m_linetype, m_plotStyle, m_material;
    XoCmColor m_color = XoCmColor::byLayer();
    double m_linetypeScale = 1;
    int16_t m_lineweight = -1;
    PlotStyleType m_plotStyleType = PlotStyleType::ByLayer;
    bool m_isVisible = true;
};

// The entity that shows what the record shows, outside a drawing and with its traits. Null for what has no size.
struct XoGiRecord;
XoDbEntity* xodbEntityFromRecord(const XoGiRecord& record);
