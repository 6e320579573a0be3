/*
 * Turns an entity about a fixed point during a drag. The constructor turns it into the UCS and
 * starts m_angle from the result; then sampler hands m_angle the host's status and angle, and
 * update writes the rotation that m_angle has settled on.
 */
#include "ui/prompts/placement/RotateJigs.h"

#include "base/entity/DbEntity.h"
#include "host/db/entities/BlockReference.h"
#include "host/ed/input/UnitText.h"
#include "util/text/CoreTexts.h"

namespace {

constexpr int32_t kRotation = 11703;

}  // namespace

template <class Entity>
ZelEdRotateJig<Entity>::ZelEdRotateJig(Entity* entity, const XoGePoint3d& basePoint)
    : m_entity(entity), m_basePoint(basePoint), m_angle(zelTurnIntoUcs(*entity)) {
    // Has to come after m_angle is set, since the prompt includes its angle.
    setMessage(zelText(kRotation).c_str());
    setUserInputControls(ZelEdFollowedAngle::kControls);
    setSpecialCursorType(0);
}

template <class Entity>
void ZelEdRotateJig<Entity>::setMessage(const wchar_t* text) {
    const bool isEmpty = !text || !*text;
    setDispPrompt(isEmpty ? L"" : xoFormat(L"\n%s <%s>: ", text, xodbAngToS(m_angle.shownAngle())).c_str());
}

template <class Entity>
int32_t ZelEdRotateJig<Entity>::sampler() {
    double angle = 0;
    const int32_t status = acquireAngle(angle, m_basePoint);
    return m_angle.take(status, angle);
}

template <class Entity>
bool ZelEdRotateJig<Entity>::update() {
    return m_angle.settle() && m_entity->setRotation(m_angle.rotation()) == Volo::ErrorStatus::Ok;
}

template <class Entity>
XoDbEntity* ZelEdRotateJig<Entity>::entity() const {
    return m_entity;
}

// The template bodies are in this .cpp, so another entity type needs its own line here.
template class ZelEdRotateJig<ZelDbEntity>;
template class ZelEdRotateJig<XoDbBlockReference>;
