/*
 * Lets the user pick one entity, repeating the question until an entity is accepted or the prompt
 * ends otherwise. `go` supplies two steps to the question: `ask` runs the host's pick, and
 * `accept` tests its result. The same class and layer rules also decide what is highlighted while
 * the cursor moves, through `rolloverFilter`.
 */
#include "ui/prompts/PrEntity.h"

#include "base/data/Access.h"
#include "host/db/Opened.h"
#include "host/db/SubentityPath.h"
#include "host/db/entities/Entity.h"
#include "host/ed/input/GetInput.h"
#include "ui/prompts/EntityPick.h"
#include "ui/prompts/RolloverReactor.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {
constexpr int32_t kWrongClassShort = 12035;
}

ErrorStatus ZelUiPrEntity::addAllowedClass(XoRxClass* objectClass, bool exactly) {
    return m_allowedClasses.add(objectClass, exactly);
}

ErrorStatus ZelUiPrEntity::setRejectLocked(bool on) {
    m_rejectsLocked = on;
    return ErrorStatus::Ok;
}

ZelUiQuestion ZelUiPrEntity::entityQuestion() {
    ZelUiQuestion entityQuestion = question();
    // Enter without a pick counts as cancelling unless null is allowed. Reads the option when
    // Enter is pressed.
    entityQuestion.onEmpty = [this] { return m_isNullAllowed ? PromptResult::Empty : PromptResult::Cancelled; };
    return entityQuestion;
}

int ZelUiPrEntity::go() {
    // Must live until the question has finished, since the highlighting during the pick depends on
    // it.
    const ZelEdRolloverReactor rollover(this, m_rejectsLocked);
    XoDbEntityName name{};
    XoGePoint3d point;
    ZelUiQuestion question = entityQuestion();
    // `name` and `point` carry the pick from here to `accept`. Both lambdas refer to locals of
    // `go`, which is fine only because the question runs before `go` returns.
    question.ask = [&](const wchar_t* prompt) {
        return zelPickAnswer(xoedEntSel(prompt, name, point, selectionPreview));
    };
    question.accept = [&]() -> std::optional<int> {
        XoDbObjectId id;
        xodbGetObjectId(id, name);
        const XoDbOpened<XoDbEntity> entity(id);
        if (!entity) {
            zelBaseReportStatus(entity.status());
            return PromptResult::Cancelled;
        }
        // Stops at the first failed test, so a locked entity of a wrong class gives only the class
        // message.
        if (!checkClass(id) || !checkLocked(id))
            return std::nullopt;
        // Stored only on acceptance. After a cancelled `go`, `objectId` and `pickPoint` still hold
        // the values from before it.
        m_objectId = id;
        m_pickPoint = point;
        return PromptResult::Value;
    };
    return question.run();
}

bool ZelUiPrEntity::checkClass(XoDbObjectId id) const {
    if (m_allowedClasses.takes(id))
        return true;
    if (m_hasShortClassMessage)
        zelPrint(kWrongClassShort);
    else
        zelPrint(ZelPickText::kWrongClass, m_allowedClasses.text());
    return false;
}

bool ZelUiPrEntity::checkLocked(XoDbObjectId id) const {
    return !m_rejectsLocked || !Zel::isLocked(id, true);
}

void ZelUiPrEntity::rolloverFilter(const XoDbFullSubentPath&, XoDbFullSubentPath& highlight) {
    leaveOutOthers(highlight);
}

// Applies the rules of `checkClass` and `checkLocked` without their messages, because it runs for
// entities that are merely under the cursor.
void ZelUiPrEntity::leaveOutOthers(XoDbFullSubentPath& highlight) const {
    const XoDbObjectId id = highlight.entityId();
    const bool isTaken = m_allowedClasses.takes(id) && !(m_rejectsLocked && Zel::isLocked(id, false));
    if (!id.isNull() && !isTaken)
        highlight = {};
}
