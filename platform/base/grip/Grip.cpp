/*
 * Supplies the defaults that subclasses of a grip override, such as starting a drag on a click and
 * accepting every view, and manages what a grip owns or shares. A change of status creates or
 * deletes the additional graphics. Edit states are not kept in the grip: they go to the registry
 * of the grip manager under the ID of the grip's object.
 */
#include "base/grip/Grip.h"

#include "base/app/Decorators.h"
#include "base/grip/EditMode.h"
#include "base/grip/GripGraphics.h"
#include "base/grip/GripManager.h"
#include "host/db/entities/Entity.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelGrip, XoRxObject, xorxMake<ZelGrip>)

ZelGrip::ZelGrip() = default;
ZelGrip::ZelGrip(ZelGripFactory* factory, XoDbEntity* object) : ZelGrip(factory, object, 0) {}
ZelGrip::ZelGrip(ZelGripFactory* factory, XoDbEntity* object, int32_t elementNumber)
    : m_factory(factory), m_objectId(object ? object->id() : XoDbObjectId()), m_elementNumber(elementNumber) {}

ZelGrip::~ZelGrip() {
    m_editModeSwitch.reset();  // its modes also hold dimensions
    // Gives back the one hold that addDimensions took for each set. A set that another grip or
    // mode still holds survives this.
    for (ZelGripDimensions* const set : m_dimensions)
        set->release();
}

ErrorStatus ZelGrip::moveObject(XoDbEntity*, const XoGeVector3d&) {
    return ErrorStatus::Ok;
}
int32_t ZelGrip::onClick() {
    return kDrag;
}
const wchar_t* ZelGrip::toolTip() {
    return L"";
}

const ZelGripData& ZelGrip::appearance() {
    return ownAppearance();
}
const ZelGripData& ZelGrip::ownAppearance() {
    static const ZelGripData plain;
    return plain;
}

void ZelGrip::setGripStatus(XoDbEntity* object, ZelGripStatus status) {
    m_status = status;
    if (status == ZelGripStatus::Shown) {
        m_additionalGraphics.reset();
        return;
    }
    // From Hovered to Hot the graphics are kept without another update. Only after a return to
    // Shown does the next hover create new ones.
    if (m_additionalGraphics)
        return;
    const XoRxClass* const record = additionalGraphicsClass();
    std::unique_ptr<XoRxObject> made(record ? record->create() : nullptr);
    if (xoCast<ZelGripAdditionalGraphics>(made.get())) {
        m_additionalGraphics.reset(static_cast<ZelGripAdditionalGraphics*>(made.release()));
        m_additionalGraphics->update(object);
    }
}

bool ZelGrip::accept(const XoGeVector3d&) {
    return true;
}
XoRxClass* ZelGrip::additionalGraphicsClass() {
    return nullptr;
}

void ZelGrip::setPoint(const XoGePoint3d& point) {
    m_point = point;
    // This overwrites an earlier base point, so a base point that differs from the point must be
    // set afterwards.
    setBasePoint(point);
}
void ZelGrip::setBasePoint(const XoGePoint3d& point) {
    m_basePoint = point;
    m_hasBasePoint = true;
}

void ZelGrip::setGlyphDirection(const XoGeVector3d& direction, int32_t) {
    m_glyphDirection = direction;
}

XoGePoint3d ZelGrip::glyphCentre(double gripSize) const {
    // The length of the direction has no effect: point (10, 0, 0), direction (0, 2, 0) and size 5
    // give (10, 5, 0).
    return m_standsOff ? m_point + m_glyphDirection.normal() * gripSize : m_point;
}

void ZelGrip::addDimensions(ZelGripDimensions* set) {
    if (!set || std::find(m_dimensions.begin(), m_dimensions.end(), set) != m_dimensions.end())
        return;
    set->hold();
    m_dimensions.push_back(set);
}

void ZelGrip::setEditModeSwitch(ZelGripEditModeSwitchBase* editModeSwitch) {
    m_editModeSwitch.reset(editModeSwitch);
}

int32_t ZelGrip::enterEditState(ZelEditState* state) {
    return toNumber(ZelGripManager::instance().editStates().set(m_objectId, state));
}
int32_t ZelGrip::leaveEditState() {
    return toNumber(ZelGripManager::instance().editStates().clear(m_objectId));
}
