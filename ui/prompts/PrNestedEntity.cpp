#include "ui/prompts/PrNestedEntity.h"

#include "base/app/Decorators.h"
#include "base/data/ObjectContainer.h"
#include "base/entity/DbEntity.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Viewport.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/input/GetInput.h"
#include "ui/prompts/EntityPick.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/RolloverReactor.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {
constexpr int32_t kContainerLine = 11754, kObjectLine = 11755, kNoSuchLevel = 11772, kWhichLevel = 11826,
                  kUnknownBlock = 11872;
}

XoDbObjectId zelWholeEntity(XoDbObjectId id) {
    const XoDbOpened<XoDbEntity> entity(id);
    const XoRxClass* const owner = entity ? entity->ownerId().runtimeClass() : nullptr;
    return owner && owner->isDerivedFrom(XoDbEntity::desc()) ? entity->ownerId() : id;
}

ErrorStatus ZelUiPrNestedEntity::setWorkSetOnly(bool on) {
    m_isWorkSetOnly = on;
    return ErrorStatus::Ok;
}

bool ZelUiPrNestedEntity::allowsBlockReferences() const {
    return allowedClasses().names(XoDbBlockReference::desc());
}

int32_t ZelUiPrNestedEntity::nestingKind() const {
    if (m_containers.isEmpty())
        return kNotNested;
    return m_objectId.database() == xodbWorkingDatabase() ? kNested : kInOtherDrawing;
}

void ZelUiPrNestedEntity::setContainersFromList(const resbuf* names, XoDbObjectIdArray& containers) {
    containers.clear();
    for (; names; names = names->next) {
        XoDbObjectId id;
        if (names->type == XoRb::EntityName && xodbGetObjectId(id, names->name) == ErrorStatus::Ok)
            containers.append(id);
    }
    std::reverse(containers.begin(), containers.end());
    const XoRxClass* const outermost = containers.isEmpty() ? nullptr : containers.front().runtimeClass();
    if (m_seesThroughViewports && outermost && outermost->isDerivedFrom(XoDbViewport::desc())) {
        m_viewport = containers.front();
        containers.removeAt(0);
    }
}

int ZelUiPrNestedEntity::go() {
    const ZelEdRolloverReactor rollover(this, rejectLocked());
    XoDbEntityName name{};
    XoGePoint3d point;
    XoGeMatrix3d blockToWorld;
    Pick pick;
    ZelUiQuestion question = entityQuestion();
    question.ask = [&](const wchar_t* prompt) {
        m_containers.clear();
        m_viewport = {};
        resbuf* list = nullptr;
        const int answer = xoedNEntSelPEx(prompt, name, point, 0, blockToWorld, list, m_seesThroughViewports, m_marker);
        const XoResbufPtr containers(list);
        setContainersFromList(list, pick.containers);
        return zelPickAnswer(answer);
    };
    question.accept = [&]() -> std::optional<int> {
        xodbGetObjectId(pick.id, name);
        const size_t depth = pick.containers.size();
        const ErrorStatus status = resolve(pick);
        if (status == ErrorStatus::WrongClass)
            return std::nullopt;
        if (status != ErrorStatus::Ok)
            return PromptResult::Cancelled;
        if (!checkLocked(pick.id))
            return std::nullopt;
        m_pickPoint = point;
        m_objectId = pick.id;
        m_containers = pick.containers;
        m_blockToWorld = pick.containers.size() == depth ? blockToWorld : Zel::pathTransform(pick.containers);
        m_worldToBlock = m_blockToWorld.inverse();
        return PromptResult::Value;
    };
    return question.run();
}

ErrorStatus ZelUiPrNestedEntity::resolve(Pick& pick) const {
    if (pick.id.isNull())
        return ErrorStatus::InvalidInput;
    pick.id = zelWholeEntity(pick.id);
    if (!pick.containers.isEmpty() && pick.containers.back() == pick.id)
        pick.containers.pop_back();  // the container of an attribute is the reference that it belongs to
    if (!pick.containers.isEmpty() && m_choosesLevel) {
        if (!chooseLevel(pick))
            return ErrorStatus::NoLevelChosen;
    } else if (!pick.containers.isEmpty() && allowsBlockReferences()) {
        pick = {pick.containers.front(), {}};
        return ErrorStatus::Ok;
    }
    if (const XoDbOpened<XoDbEntity> entity(pick.id); !entity)
        return entity.status();
    if (!checkClass(pick.id))
        return ErrorStatus::WrongClass;
    const XoDbObjectId outermost = pick.containers.isEmpty() ? pick.id : pick.containers.front();
    return !m_isWorkSetOnly || zelIsInWorkSet(outermost) ? ErrorStatus::Ok : ErrorStatus::NotApplicable;
}

bool ZelUiPrNestedEntity::chooseLevel(Pick& pick) {
    const int32_t objectLevel = pick.containers.length() + 1;
    for (int32_t level = 1; level < objectLevel; ++level) {
        const XoDbOpened<XoDbBlockReference> reference(pick.containers[static_cast<size_t>(level - 1)]);
        if (!reference)
            continue;
        const XoDbOpened<XoDbBlockTableRecord> block(reference->blockTableRecord());
        zelPrint(kContainerLine, level, Zel::displayName(XoDbBlockReference::desc()),
                 block ? ZelRmCString(block->name()) : zelText(kUnknownBlock));
    }
    const XoRxClass* const objectClass = pick.id.runtimeClass();
    zelPrint(kObjectLine, objectLevel, Zel::displayName(objectClass));

    const bool isProduct = objectClass && objectClass->isDerivedFrom(ZelDbEntity::desc());
    ZelUiPrIntDef question(zelText(kWhichLevel), {}, PromptMode::Positive, isProduct ? objectLevel : objectLevel - 1);
    if (question.go() != PromptResult::Value)
        return false;
    if (question.value() > objectLevel) {
        zelPrint(kNoSuchLevel);
        return false;
    }
    if (question.value() < objectLevel) {
        pick.id = pick.containers[static_cast<size_t>(question.value() - 1)];
        pick.containers.resize(static_cast<size_t>(question.value() - 1));
    }
    return true;
}

void ZelUiPrNestedEntity::rolloverFilter(const XoDbFullSubentPath& underCursor, XoDbFullSubentPath& highlight) {
    highlight = underCursor;
    XoDbObjectIdArray& path = highlight.objectIds;
    if (!path.isEmpty() && zelWholeEntity(path.back()) != path.back()) {
        const XoDbObjectId whole = zelWholeEntity(path.back());
        path.pop_back();
        if (path.isEmpty() || path.back() != whole)
            path.append(whole);
    }
    leaveOutOthers(highlight);
}
