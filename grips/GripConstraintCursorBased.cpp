/*
 * Holds what the cursor-following constraints share: the limit badge, a test for a cursor still at
 * the base point, and the lookup of typed values. Whether m_badge exists is the badge's whole
 * state, so showing or hiding it twice in a row changes nothing.
 */
#include "grips/GripConstraintCursorBased.h"

#include "base/grip/Grip.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelGripConstraintCursorBased, ZelGripConstraint, nullptr)

namespace {
constexpr int32_t kLimitBadge = 22721;
}

ZelGripConstraintCursorBased::ZelGripConstraintCursorBased(ZelGrip* grip) : ZelGripConstraint(grip) {}
ZelGripConstraintCursorBased::~ZelGripConstraintCursorBased() = default;

void ZelGripConstraintCursorBased::enableCursor() {
    if (!m_badge && ZelSupplementCursorBitmap::areWanted())
        m_badge = std::make_unique<ZelSupplementCursorBitmap>(kLimitBadge, ZelRm::GetResourceHandle(L"ZelResUI"));
}
void ZelGripConstraintCursorBased::disableCursor() {
    m_badge.reset();
}

bool ZelGripConstraintCursorBased::isCursorAtBase() const {
    return rawPoint.isEqualTo(grip->basePoint());
}

int32_t ZelGripConstraintCursorBased::indexOfValue(const ZelGripDimSetValue* handler) const {
    // The tests run from left to right, so each pointer is checked before it is followed. A
    // handler of another constraint's set ends as -1 too.
    const bool isOurs = handler && handler->dimension && handler->setters && handler->setters->constraint() == this;
    return isOurs ? handler->setters->indexOf(handler) : -1;
}

void ZelGripConstraintCursorBased::beginLimitFeedback(ZelStreamVolo* stream, bool isAtLimit) {
    beginFeedback(stream, isAtLimit);
    if (isAtLimit)
        enableCursor();
    else
        disableCursor();
}
