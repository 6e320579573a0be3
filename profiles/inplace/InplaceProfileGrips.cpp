/*
 * Supplies the grips of a profile component during an in-place edit through a factory that
 * addInPlaceProfileGrips registers with the grip manager. The factory lets its base make the
 * profile's usual grips, with the vertex and edge classes chosen here, and then adds one for the
 * insertion point if the component's options ask for it. Changes go back into the component
 * through its setProfile, or setInvalidProfile for a shape that is not valid. The factory
 * remembers between calls whether the grips belong to an editor that keeps styles, and createGrips
 * has to set this before the glyph variant is asked for.
 */
#include "profiles/inplace/InplaceProfileGrips.h"

#include "app/subsystems/Profiles.h"
#include "base/grip/GripManager.h"
#include "base/inplace/InplaceEdits.h"
#include "grips/WorkingPlaneUCS.h"
#include "profiles/inplace/InplaceTexts.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;
using InsertionGrip = ZelDbEditInPlaceProfile::InsertionGrip;

ZEL_CORE_CLASS_BODY(ZelEditStateInPlaceEdit, ZelEditStateGrip, xorxMake<ZelEditStateInPlaceEdit>)
ZEL_CORE_CLASS_BODY(ZelEditStateInPlaceEditProfile, ZelEditStateInPlaceEdit, xorxMake<ZelEditStateInPlaceEditProfile>)
ZEL_CORE_CLASS_BODY(ZelGripInPlaceEditProfileVertex, ZelGripProfileVertex, xorxMake<ZelGripInPlaceEditProfileVertex>,
                    ZelClassIcon::ProfileVertex)
ZEL_CORE_CLASS_BODY(ZelGripInPlaceEditProfileEdge, ZelGripProfileEdge, xorxMake<ZelGripInPlaceEditProfileEdge>,
                    ZelClassIcon::ProfileEdge)
ZEL_CORE_CLASS_BODY(ZelGripInPlaceEditProfileInsertionPoint, ZelGrip, xorxMake<ZelGripInPlaceEditProfileInsertionPoint>,
                    ZelClassIcon::ProfileInsertionPoint)

namespace {

// Decides between the two forms of the insertion grip, which differ in their tooltip and in the
// flags given to the grip's base and to its display.
bool isBasePoint(const ZelDbEditInPlaceProfile& component) {
    return component.options().insertionGrip == InsertionGrip::BasePoint;
}

}  // namespace

void addInPlaceProfileGrips() {
    ZelGripManager::instance().addFactory(new ZelGripFactoryInPlaceEditProfile);
}

// --- The insertion point ---

ZelGripInPlaceEditProfileInsertionPoint::ZelGripInPlaceEditProfileInsertionPoint(ZelGripFactory* factory,
                                                                                 ZelDbEditInPlaceProfile& component)
    : ZelGrip(factory, &component, isBasePoint(component)),
      m_toolTip(zelText(isBasePoint(component) ? ZelInplace::BasePointTip : ZelInplace::InsertionPointTip)) {
    // The frame places the profile's 2D coordinates in the world. With a frame that only moves by
    // (100, 50, 0), an insertion point of (2, 3) puts the grip at (102, 53, 0), while the axes
    // stay (1, 0, 0) and (0, 1, 0), because a translation does not change vectors.
    const XoGeMatrix3d& frame = component.localToWorld();
    // The component must have a profile here; createGrips returns earlier for one without.
    const XoGePoint2d& at = component.profile()->insertionPoint();
    setDisplay(ZelRefPtr<ZelGripDisplay>(new ZelGripDisplay(this, ZelGripGlyph::Move, !isBasePoint(component))));
    setPoint(frame * XoGePoint3d(at.x, at.y, 0));
    setXDirection(frame * XoGeVector3d::kXAxis);
    setYDirection(frame * XoGeVector3d::kYAxis);
    // Reads back the point and both directions, so it has to follow the three calls that set them.
    setWorkingPlane(ZelRefPtr<ZelWorkingPlane>(new ZelWorkingPlaneUCS(XoGePlane(point(), xDirection(), yDirection()))));
}

ErrorStatus ZelGripInPlaceEditProfileInsertionPoint::moveObject(XoDbEntity* object, const XoGeVector3d& offset) {
    auto* const component = xoCast<ZelDbEditInPlaceProfile>(object);
    // No movement counts as success before the object is even looked at, so a null object with a
    // zero offset also gives Ok.
    if (offset.isZeroLength())
        return ErrorStatus::Ok;
    // An object of another class gives NullObject, a component without a profile InvalidInput.
    if (!component || !component->profile())
        return component ? ErrorStatus::InvalidInput : ErrorStatus::NullObject;
    // The change is made on a copy, and the component takes it over only through setProfile, whose
    // status is passed on.
    ZelGeProfile moved = *component->profile();
    // The offset is a world vector and has to be turned into the component's axes. If the
    // component is rotated by 90 degrees about Z, a world offset of (0, 5, 0) becomes (5, 0) in
    // the profile. Any part along the component's own Z axis is dropped.
    moved.moveInsertionPoint((component->worldToLocal() * offset).convert2d());
    return component->setProfile(moved);
}

// The pointer leads into the grip's own string, so it must not be used after the grip is gone.
const wchar_t* ZelGripInPlaceEditProfileInsertionPoint::toolTip() {
    return m_toolTip.c_str();
}

const ZelGripData& ZelGripInPlaceEditProfileInsertionPoint::appearance() {
    constexpr int32_t kShape = 0, kStyle = 2, kVariant = 1;
    constexpr uint16_t kFlags = 67;
    // One static object serves all grips of this class, so a change to it through any of them
    // would show in the others.
    static ZelGripData data(kShape, kStyle, kVariant, kFlags);
    data.classes = {ZelDbDispRepEditInPlaceProfile::desc()};
    return data;
}

// --- The factory ---

ZelGripFactoryInPlaceEditProfile::ZelGripFactoryInPlaceEditProfile()
    : ZelGripFactoryProfile(kZelCoreName, ZelDbEditInPlaceProfile::desc(), 0, false) {
    setEditState(new ZelEditStateInPlaceEditProfile);
}

ErrorStatus ZelGripFactoryInPlaceEditProfile::createGrips(XoDbEntity* object, double gripSize,
                                                          const XoGeVector3d& viewDirection,
                                                          ZelGripPointArray2& grips) {
    auto* const component = xoCast<ZelDbEditInPlaceProfile>(object);
    if (!component)
        return ErrorStatus::NullObject;
    // Tested before the profile, so that a component that wants no grips gives Ok even if it has
    // no profile.
    if (!component->options().wantsGrips)
        return ErrorStatus::Ok;
    if (!component->profile())
        return ErrorStatus::InvalidInput;
    // Has to be known before the base makes its grips, because glyphVariant answers from it. A
    // component without an editor class counts as not editing styles.
    const XoRxClass* const editorClass = ZelInplaceEdits::editorOf(component->id()).runtimeClass();
    m_editsStyles = editorClass && editorClass->isDerivedFrom(ZelDbKeptListsEditor::desc());
    ZelGripFactoryProfile::createGrips(object, gripSize, viewDirection,
                                       grips);  // the insertion point shows in any case
    addInsertionPointGrip(*component, viewDirection, grips);
    return ErrorStatus::Ok;
}

void ZelGripFactoryInPlaceEditProfile::addInsertionPointGrip(ZelDbEditInPlaceProfile& component,
                                                             const XoGeVector3d& viewDirection,
                                                             ZelGripPointArray2& grips) {
    if (component.options().insertionGrip == InsertionGrip::None ||
        !isGripClassEnabled(ZelGripInPlaceEditProfileInsertionPoint::desc()))
        return;
    const ZelRefPtr<ZelGrip> grip(new ZelGripInPlaceEditProfileInsertionPoint(this, component));
    // The grip has to exist before it can be asked about the view direction; a refused one is
    // released with the last reference to it.
    if (grip->accept(viewDirection))
        grips.push_back(grip);
}

ErrorStatus ZelGripFactoryInPlaceEditProfile::createGrips2(XoDbEntity* object, double gripSize,
                                                           const XoGeVector3d& viewDirection,
                                                           ZelGripPointArray2& grips) {
    // An edges-only component gets no grips from this second call. An object of another class is
    // not stopped here but goes on to the base.
    const auto* const component = xoCast<ZelDbEditInPlaceProfile>(object);
    if (component && component->options().editKind == ZelDbEditInPlaceProfile::EditKind::EdgesOnly)
        return ErrorStatus::Ok;
    return ZelGripFactoryProfile::createGrips2(object, gripSize, viewDirection, grips);
}

void ZelGripFactoryInPlaceEditProfile::gripClasses(XoArray<XoRxClass*>& classes) {
    classes.append(ZelGripInPlaceEditProfileEdge::desc());
    classes.append(ZelGripInPlaceEditProfileInsertionPoint::desc());
    classes.append(ZelGripInPlaceEditProfileVertex::desc());
}

// Returns null both for an object of another class and for a component that has no profile.
std::shared_ptr<const ZelGeProfile> ZelGripFactoryInPlaceEditProfile::profile(XoDbEntity* object) {
    const auto* const component = xoCast<ZelDbEditInPlaceProfile>(object);
    return component ? component->profile() : nullptr;
}

ErrorStatus ZelGripFactoryInPlaceEditProfile::setProfile(XoDbEntity* object, const ZelGeProfile& profile) {
    auto* const component = xoCast<ZelDbEditInPlaceProfile>(object);
    if (!component)
        return ErrorStatus::NullObject;
    // The status comes from whichever of the two calls was made, so Ok does not prove that the
    // component's own profile has changed.
    return profile.isValid() ? component->setProfile(profile) : component->setInvalidProfile(profile);
}

// The profile index is ignored: all grips of one component show the same variant.
int32_t ZelGripFactoryInPlaceEditProfile::glyphVariant(int32_t) const {
    return m_editsStyles ? 1 : 0;
}

// Overrides the base's choice of class, so that the vertices of a component get the grip tied to
// its own display representation.
ZelGripProfileVertex* ZelGripFactoryInPlaceEditProfile::makeVertexGrip(XoDbEntity* object, int32_t pointIndex) {
    return new ZelGripInPlaceEditProfileVertex(this, object, pointIndex);
}

ZelGripProfileEdge* ZelGripFactoryInPlaceEditProfile::makeEdgeGrip(XoDbEntity* object, int32_t pointIndex) {
    return new ZelGripInPlaceEditProfileEdge(this, object, pointIndex);
}
