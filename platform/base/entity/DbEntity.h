// The base of all entities that the product draws.
//
// An entity has a frame of its own: its place, its axes (of unit length, no scale) and its shape in these coordinates.
// Subclasses tell the shape through displayItems; everything that the user or a stream sees comes from there.
#pragma once

#include "base/data/DbObject.h"
#include "base/display/DisplayItems.h"
#include "base/entity/Override.h"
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

    // --- Place ---
    XoGePoint3d location() const;
    virtual Volo::ErrorStatus setLocation(const XoGePoint3d& location);
    double rotation() const;  // about the normal, from its reference direction: above -180 to 180 degrees
    Volo::ErrorStatus setRotation(double rotation);
    XoGeVector3d normal() const;
    XoGeMatrix3d getEcs() const override { return m_frame; }
    Volo::ErrorStatus setCoordinateSystem(const XoGeMatrix3d& frame);  // its axes are made unit; InvalidInput for none
    const XoGeMatrix3d& localToWorld() const { return m_frame; }
    XoGeMatrix3d worldToLocal() const { return m_frame.inverse(); }
    virtual XoGeMatrix3d placementTransform() const;  // scales what it draws; mostly the identity

    // Moves places and directions. Sizes stay: transformWithSizes changes them too.
    Volo::ErrorStatus transformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus transformWithSizes(const XoGeMatrix3d& matrix);

    // Through the grip factories that serve the object; without one its location alone.
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;
    Volo::ErrorStatus moveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;

    // --- Style and defaults ---
    // Without one of its own that of "Standard"; null only when the drawing has none.
    virtual XoDbObjectId styleId() const;
    virtual Volo::ErrorStatus setStyleId(XoDbObjectId style);
    virtual const wchar_t* styleDictionaryKey() const;  // null for kinds without styles
    virtual const wchar_t* layerKeyName() const;
    // Standard style, the drawing's current traits, and the layer of its own key.
    virtual void initFromDatabase(XoDbDatabase* db);
    const ZelRmCString& description() const { return m_description; }
    Volo::ErrorStatus setDescription(const wchar_t* text);

    // --- What it looks like ---
    // The components that a representation shows, appended. They draw in own coordinates: whoever draws them pushes
    // localToWorld() * placementTransform().
    virtual void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const;
    // The levels that can have display properties for it, lowest first; appended. See base/display/DisplayProps.h.
    virtual void displayLevels(const ZelDbDispRep& representation, XoArray<ZelDisplayLevel>& levels) const;
    const ZelAppearance& appearance() const { return m_appearance; }
    // Into any stream, traits set: what the display set that holds there shows.
    virtual void draw(ZelStreamVolo& stream);
    // A box around it in own coordinates: a corner and its three edges. False when nothing is drawn.
    virtual bool localExtents(XoGePoint3d& corner, XoGeVector3d (&edges)[3]) const;
    // What is drawn of it. In an EXPLODE what only served the entity goes with it.
    Volo::ErrorStatus explode(XoArray<XoDbEntity*>& parts) const override;
    virtual bool wantsOwnExplode(XoDbObjectId viewport, const ZelDbDispRepConfig* configuration) const;
    // The edge under the marker that is nearest to the point, or its nearer end. KeyNotFound without one.
    Volo::ErrorStatus getSubentPathsAtGsMarker(int type, int64_t marker, const XoGePoint3d& pickPoint,
                                               const XoGeMatrix3d& view,
                                               XoArray<XoDbFullSubentPath>& paths) const override;
    virtual void highlightMarkers(XoArray<int64_t>& markers) const;  // of the parts that a highlight shows; none: all
    // Highlights what it draws under these markers, or ends that. Counted like the host's highlights.
    void highlightParts(const XoArray<int64_t>& markers, bool on) const;
    virtual bool wantsDisplayTab() const;

    // --- Shape, for those that have it ---
    virtual std::unique_ptr<XoGeCurve3d> getCurve() const;  // along which others can be anchored; null without one
    std::unique_ptr<XoGeCurve3d> geCurve() const override { return getCurve(); }
    virtual bool isAnchorHostCurve() const;
    virtual bool offersFaces() const;
    virtual bool supportsLinework() const;
    // In the plane z = 0 of own coordinates; null without one. What it points to never changes: an entity that gets
    // another shape takes another profile.
    virtual std::shared_ptr<const ZelGeProfile> profile() const;
    virtual Volo::ErrorStatus setProfile(const ZelGeProfile& profile, const XoGePlane& plane);  // NotApplicable

    // --- Materials and parts ---
    virtual int materialComponentCount() const { return 0; }  // components are numbered from 1
    // Returns the material of an override, else the entity's own, else its style's; null if there is none.
    XoDbObjectId componentMaterial(int component, int32_t subNumber = 0) const;
    virtual void materialIds(XoDbObjectIdArray& ids) const;  // appends those that are not listed yet
    virtual void subObjects(XoDbObjectIdArray& ids) const;
    virtual Volo::ErrorStatus assignComponentMaterials(const XoArray<int>& components,
                                                       const XoDbObjectIdArray& materials);

    // --- Overrides: what this one object has otherwise than its style ---
    int overrideCount() const { return static_cast<int>(m_overrides.size()); }
    const ZelOverride* overrideAt(int index) const;                                     // null for an index outside
    Volo::ErrorStatus appendOverride(std::unique_ptr<ZelOverride> made);                // numbers it
    Volo::ErrorStatus replaceOverrideAt(int index, std::unique_ptr<ZelOverride> made);  // keeps the number
    Volo::ErrorStatus removeOverrideAt(int index);                                      // OutOfRange

    // --- Relations and updates ---
    virtual void relations(ZelRelations& out) const;  // appended
    // An object that it is related to has changed; called while open for write.
    virtual void follow(XoDbObjectId cause);
    // After it was edited elsewhere: what it derives from others is worked out again, then it is drawn again.
    virtual void recompute(int32_t& passes, bool force);
    virtual void refresh(bool redraw);

    const ZelClassificationArray* classifications() const { return m_classifications.get(); }  // null without any
    Volo::ErrorStatus setClassifications(const XoDbObjectIdArray& classifications);
    // Owned by the entity, and appended. While there are any, a symbol on the entity shows it on the screen.
    virtual void warnings(XoArray<ZelWarning*>& out) const;
    virtual void warningsAtMarker(int64_t marker, XoArray<ZelWarning*>& out) const;  // of the symbol drawn under it
    virtual bool iconData(int& iconId, ZelRmCString& resourceModule) const;
    virtual XoGuid automationClass() const;  // of the wrapper that shows it to automation clients; null without one

    Volo::ErrorStatus copyFrom(const XoRxObject* other) override;  // the copy gets display properties of its own

protected:
    void subAppended() override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    virtual void scaleSizes(double factor);  // every length in own coordinates
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoGeMatrix3d m_frame;
    XoDbObjectId m_style;
    ZelRmCString m_description;
    std::shared_ptr<const ZelClassificationArray> m_classifications;
    std::vector<std::unique_ptr<ZelOverride>> m_overrides;
    int32_t m_lastOverrideNumber = 0;
    ZelAppearance m_appearance;
};
