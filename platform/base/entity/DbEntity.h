// The base class of the product's entities.
//
// Each entity has its own coordinate system, called its frame: a location and three axes of unit length. Its shape is
// defined in these "own coordinates". Subclasses define what is drawn by overriding displayItems.
#pragma once

#include "base/data/DbObject.h"
#include "base/data/Override.h"
#include "base/display/DisplayItems.h"
#include "host/db/entities/Curve.h"
#include "system/com/Guid.h"

class ZelClassificationArray;
class ZelDbDispRep;
class ZelDbDispRepConfig;
class ZelGeProfile;
class ZelStreamVolo;
class ZelWarning;
struct ZelDisplayLevel;

class ZelDbEntity : public XoDbCurve {
    XO_CLASS(ZelDbEntity)

public:
    ZelDbEntity();
    ~ZelDbEntity() override;

    // --- Position ---
    XoGePoint3d location() const;
    virtual Volo::ErrorStatus setLocation(const XoGePoint3d& location);
    double rotation() const;  // about the normal, from normal().perpVector(); above -pi, up to pi
    Volo::ErrorStatus setRotation(double rotation);
    XoGeVector3d normal() const;
    XoGeMatrix3d getEcs() const override { return m_frame; }
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;  // of its curve, with the entity's normal
    // Normalises the axes of the frame. Returns InvalidInput if the X and Y axes don't span a plane.
    Volo::ErrorStatus setCoordinateSystem(const XoGeMatrix3d& frame);
    const XoGeMatrix3d& localToWorld() const { return m_frame; }
    XoGeMatrix3d worldToLocal() const { return m_frame.inverse(); }
    virtual XoGeMatrix3d placementTransform() const;  // scales the graphics; the identity by default

    // Also scales the sizes, which transformBy keeps.
    Volo::ErrorStatus transformWithSizes(const XoGeMatrix3d& matrix);
    // The same for a single entity: the definition that it may show is not scaled.
    Volo::ErrorStatus transformWithoutDefinition(const XoGeMatrix3d& matrix);
    // Scales the sizes of the copy as well, so that EXPLODE keeps what a scaled block shows. An unevenly scaled copy
    // needs another class.
    Volo::ErrorStatus transformedCopy(const XoGeMatrix3d& matrix, XoDbEntity*& copy) const override;

    // The grips come from the grip factories for the entity's class. Without a factory, the location is the only grip.
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;

    // --- Style and defaults ---
    // Returns the style "Standard" if none was set, or null if the drawing has no such style.
    virtual XoDbObjectId styleId() const;
    virtual Volo::ErrorStatus setStyleId(XoDbObjectId style);
    virtual const wchar_t* styleDictionaryKey() const;  // null if entities of the class have no styles
    virtual const wchar_t* layerKeyName() const;
    // Sets the standard style, the drawing's current colour, linetype and so on, and the layer for layerKeyName.
    virtual void initFromDatabase(XoDbDatabase* db);
    const ZelRmCString& description() const { return m_description; }
    Volo::ErrorStatus setDescription(const wchar_t* text);

    // --- Graphics ---
    // Appends the components that the representation shows. They draw in own coordinates, so the caller must push
    // localToWorld() * placementTransform() on the stream.
    virtual void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const;
    // Appends the levels that can have display properties, lowest first. See base/display/DisplayProps.h.
    virtual void displayLevels(const ZelDbDispRep& representation, XoArray<ZelDisplayLevel>& levels) const;
    const ZelAppearance& appearance() const { return m_appearance; }
    // Draws what the stream's display set shows. The caller must already have pushed the entity on the stream.
    virtual void draw(ZelStreamVolo& stream);
    // Returns a box around the entity in own coordinates, as a corner and three edges, or false if nothing is drawn.
    virtual bool localExtents(XoGePoint3d& corner, XoGeVector3d (&edges)[3]) const;
    // Converts the entity's graphics into host entities. The EXPLODE command then also erases the objects that only
    // this entity used as components.
    Volo::ErrorStatus explode(XoArray<XoDbEntity*>& parts) const override;
    // Whether ZelStreamExplode uses the entity's explode function instead of its graphics in the viewport.
    virtual bool wantsOwnExplode(XoDbObjectId viewport, const ZelDbDispRepConfig* configuration) const;
    // Appends the path of the edge with this marker that is nearest to the point, or of the nearer end of that edge.
    // Returns KeyNotFound if there is no such edge.
    Volo::ErrorStatus getSubentPathsAtGsMarker(int type, int64_t marker, const XoGePoint3d& pickPoint,
                                               const XoGeMatrix3d& view,
                                               XoArray<XoDbFullSubentPath>& paths) const override;
    // Highlights the parts with these markers or removes their highlight. As in the host, each highlight must be
    // removed as often as it was added.
    void highlightParts(const XoArray<int64_t>& markers, bool on) const;
    virtual bool wantsDisplayTab() const;

    // --- Shape, for entities that have one ---
    virtual std::unique_ptr<XoGeCurve3d> getCurve() const;  // the curve that others can be anchored to, or null
    std::unique_ptr<XoGeCurve3d> geCurve() const override { return getCurve(); }
    virtual bool isAnchorHostCurve() const;
    virtual bool offersFaces() const;
    virtual bool supportsLinework() const;
    // Returns the profile in the plane z = 0 of own coordinates, or null. The profile object never changes: an entity
    // whose shape changes gets a new one.
    virtual std::shared_ptr<const ZelGeProfile> profile() const;
    // The default returns NotApplicable.
    virtual Volo::ErrorStatus setProfile(const ZelGeProfile& profile, const XoGePlane& plane);

    // --- Materials and parts ---
    virtual int materialComponentCount() const { return 0; }  // components are numbered from 1
    // Returns the material of an override, or else of the entity, or else of its style, or null.
    XoDbObjectId componentMaterial(int component, int32_t subNumber = 0) const;
    virtual void materialIds(XoDbObjectIdArray& ids) const;  // appends those that are not listed yet
    virtual void subObjects(XoDbObjectIdArray& ids) const;
    virtual Volo::ErrorStatus assignComponentMaterials(const XoArray<int>& components,
                                                       const XoDbObjectIdArray& materials);

    // --- Overrides: the differences between this entity and its style ---
    int overrideCount() const { return static_cast<int>(m_overrides.size()); }
    const ZelOverride* overrideAt(int index) const;                                     // null if out of range
    Volo::ErrorStatus appendOverride(std::unique_ptr<ZelOverride> made);                // gives it a new number
    Volo::ErrorStatus replaceOverrideAt(int index, std::unique_ptr<ZelOverride> made);  // keeps the number
    Volo::ErrorStatus removeOverrideAt(int index);

    // --- Relations and updates ---
    virtual void relations(ZelRelations& out) const;  // appends the objects that the entity refers to
    // Appends the entities without which this one would not be drawn as it is. They are copied into another drawing
    // together with it.
    virtual void neededEntities(XoDbObjectIdArray&) const {}
    // Called when a related object has changed. The entity is open for write.
    virtual void follow(XoDbObjectId cause);
    // Both are called after a reference edit has copied the entity: recompute updates what it derives from other
    // objects and returns the number of passes, refresh redraws it.
    virtual void recompute(int32_t& passes, bool force);
    virtual void refresh(bool redraw);

    const ZelClassificationArray* classifications() const { return m_classifications.get(); }  // null if it has none
    Volo::ErrorStatus setClassifications(const XoDbObjectIdArray& classifications);
    // Appends the entity's warnings, which it owns. While it has any, the screen shows a symbol on the entity.
    virtual void warnings(XoArray<ZelWarning*>& out) const;
    virtual void warningsAtMarker(int64_t marker, XoArray<ZelWarning*>& out) const;  // for the symbol with that marker
    virtual bool iconData(int& iconId, ZelRmCString& resourceModule) const;
    virtual XoGuid automationClass() const;  // the class of its wrapper for automation clients, or null

    Volo::ErrorStatus copyFrom(const XoRxObject* other) override;  // also copies the display properties

protected:
    std::optional<XoGeMatrix3d> ownFrame() const override { return getEcs(); }
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    void subAppended() override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    virtual void scaleSizes(double factor);  // multiplies every length in own coordinates
    virtual void scaleWithoutDefinition(double factor) { scaleSizes(factor); }
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    Volo::ErrorStatus transformWithOverrides(const XoGeMatrix3d& matrix);

    XoGeMatrix3d m_frame;
    XoDbObjectId m_style;
    ZelRmCString m_description;
    std::shared_ptr<const ZelClassificationArray> m_classifications;
    std::vector<std::unique_ptr<ZelOverride>> m_overrides;
    int32_t m_lastOverrideNumber = 0;
    ZelAppearance m_appearance;
};

namespace Zel {
// Both return null unless the object is a product entity or a style; the second also if it is not open for write.
const ZelAppearance* appearanceOf(const XoDbObject& object);
ZelAppearance* writableAppearanceOf(XoDbObject& object);
}  // namespace Zel
