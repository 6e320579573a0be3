/*
 * Two jigs drag an entity that the caller supplies: sampler acquires a point or an angle, and
 * update writes it directly to the entity. Points are first brought to the UCS plane plus an
 * elevation. The block jig also has a mode, which decides what is sampled and which property
 * update changes, and it handles its keywords within sampler.
 */
#include "ui/prompts/placement/LocateJigs.h"

#include "base/entity/DbEntity.h"
#include "host/db/entities/BlockReference.h"
#include "ui/prompts/KeywordChoice.h"
#include "util/text/CoreTexts.h"
#include "util/view/Coordinates.h"

using Volo::ErrorStatus;

namespace {

constexpr int32_t kPlaceEntity = 11702, kPlaceBlock = 11911;

enum KeywordText : int32_t {
    // Each group counts up from its first number, so kYflipItem is 11788 and kYflipName 11793.
    // Another order would mix up the texts.
    kBasePointItem = 11785,  // in the context menu
    kRotateItem,
    kXflipItem,
    kYflipItem,
    kBasePointName = 11790,  // as the user types it
    kRotateName,
    kXflipName,
    kYflipName
};
// The order of the rows must match the statuses below: Xflip is the first row and has the status
// 1, Base_point is the fourth and has 4.
constexpr Zelu::KeywordRow kKeywords[] = {{L"Xflip", {kXflipName, kXflipItem}},
                                          {L"Yflip", {kYflipName, kYflipItem}},
                                          {L"Rotate", {kRotateName, kRotateItem}},
                                          {L"Base_point", {kBasePointName, kBasePointItem}}};
constexpr int kXflip = 1, kYflip = 2, kRotate = 3, kBasePoint = 4;  // the statuses that a drag returns for them

ZelRmCString firstKeywords(size_t count) {
    return Zelu::keywordsOf(std::span(kKeywords).first(count)).initGetString();
}

XoGePoint3d onWorkingPlane(const XoGePoint3d& point, const XoGeVector3d& normal) {
    // With a unit normal and an elevation of 3, a point 7 above the plane ends up 3 above it.
    return point.project(Zel::ucsPlane(), normal) + normal * Zelu::pointElevation(point);
}

}  // namespace

// ---- product entities ----

ZelEdGeoLocateJig::ZelEdGeoLocateJig(ZelDbEntity* entity)
    : m_entity(entity), m_point(entity->location()), m_normal(Zel::ucsNormal()) {
    // This changes the entity at once, before any drag, so cancelling the drag doesn't by itself
    // turn it back.
    zelTurnIntoUcs(*entity);
    setMessage(zelText(kPlaceEntity).c_str());
    setUserInputControls(k3d);
    setSpecialCursorType(0);
}

void ZelEdGeoLocateJig::setOrthoMode(bool on) {
    setUserInputControls(on ? userInputControls() | kOrtho : userInputControls() & ~uint32_t{kOrtho});
}

int32_t ZelEdGeoLocateJig::sampler() {
    const int32_t status = acquirePoint(m_point);
    if (status != kNormal)
        return status;
    m_point = onWorkingPlane(m_point, m_normal);
    return m_point.isEqualTo(m_entity->location()) ? kNoChange : kNormal;
}

bool ZelEdGeoLocateJig::update() {
    return !m_point.isEqualTo(m_entity->location()) && m_entity->setLocation(m_point) == ErrorStatus::Ok;
}

XoDbEntity* ZelEdGeoLocateJig::entity() const {
    return m_entity;
}

// ---- block references ----

ZelEdBlocRefLocateJig::ZelEdBlocRefLocateJig(XoDbBlockReference* reference)
    : m_reference(reference),
      m_point(reference->position()),
      m_normal(Zel::ucsNormal()),
      m_angle(zelTurnIntoUcs(*reference)) {
    setMessage(zelText(kPlaceBlock).c_str());
    setKeywordList(firstKeywords(std::size(kKeywords)).c_str());
    setSpecialCursorType(0);
}

void ZelEdBlocRefLocateJig::setFlipKeywordsOnly(bool on) {
    // kYflip is 2, which is also the number of rows up to Yflip, so the list holds just the two
    // flips.
    setKeywordList(on ? firstKeywords(kYflip).c_str() : L"");
}

int32_t ZelEdBlocRefLocateJig::samplePoint() {
    // Set on each call, because sampleAngle sets other controls while rotating.
    setUserInputControls(m_usesOrtho ? k3d | kOrtho : k3d);
    const int32_t status = acquirePoint(m_point);
    if (status != kNormal)
        return status;
    // m_lastPoint is the base point for sampleAngle and for the flips. A keyword or a cancel
    // returns above and leaves it as it was.
    m_lastPoint = m_point = onWorkingPlane(m_point, m_normal);
    return m_point.isEqualTo(m_reference->position()) ? kNoChange : kNormal;
}

int32_t ZelEdBlocRefLocateJig::sampleAngle() {
    setUserInputControls(ZelEdFollowedAngle::kControls);
    double angle = 0;
    const int32_t status = acquireAngle(angle, m_lastPoint);
    return m_angle.take(status, angle);
}

int32_t ZelEdBlocRefLocateJig::sampler() {
    // Once the base point was asked for, nothing more is acquired, and update leaves the reference
    // alone too.
    if (m_mode == Mode::BasePoint)
        return kOther;
    const int32_t status = m_mode == Mode::Locate ? samplePoint() : sampleAngle();
    switch (status) {
        case kXflip:
            flipAboutX();
            break;
        case kYflip:
            flipAboutY();
            break;
        case kRotate:
            startRotating();
            break;
        case kBasePoint:
            m_mode = Mode::BasePoint;
            break;
        default:
            break;
    }
    return status;
}

bool ZelEdBlocRefLocateJig::update() {
    // settle comes first, because it accepts the new rotation and skips setRotation if nothing has
    // changed.
    if (m_mode == Mode::Rotate)
        return m_angle.settle() && m_reference->setRotation(m_angle.rotation()) == ErrorStatus::Ok;
    if (m_mode != Mode::Locate || m_point.isEqualTo(m_reference->position()))
        return false;
    return m_reference->setPosition(m_point) == ErrorStatus::Ok;
}

XoDbEntity* ZelEdBlocRefLocateJig::entity() const {
    return m_reference;
}

ErrorStatus ZelEdBlocRefLocateJig::flipAbout(const XoGeVector3d& axis) {
    // Points on the mirror line don't move, so a reference that lies at m_lastPoint keeps its
    // position.
    return m_reference->transformBy(XoGeMatrix3d::mirroring(XoGeLine3d(m_lastPoint, axis)));
}
ErrorStatus ZelEdBlocRefLocateJig::flipAboutX() {
    return flipAbout(XoGeVector3d::kXAxis);
}
ErrorStatus ZelEdBlocRefLocateJig::flipAboutY() {
    return flipAbout(XoGeVector3d::kYAxis);
}
