/*
 * Restricts the part prompt to the allowed classes, with an optional filter for each class. The
 * loop of the base class calls acceptPick for a pick, and onRejectedPick if that returns false.
 * rolloverFilter applies the same classes and filters to the path to highlight; the object and
 * markers that it hands to a filter are those that endRollover unhighlights later.
 */
#include "ui/prompts/subentities/PrSubentityNameHighlight.h"

#include "base/app/Decorators.h"
#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"
#include "ui/prompts/EntityPick.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

int ZelUiPrSubentityNameHighlight::go() {
    const int result = ZelUiPrSubentity::go();
    if (result == PromptResult::Cancelled)
        endRollover();
    return result;
}

XoResbufPtr ZelUiPrSubentityNameHighlight::buildFilter() const {
    return m_isUnfiltered ? nullptr : ZelUiPrSubentity::buildFilter();
}

ZelRmCString ZelUiPrSubentityNameHighlight::className(const XoRxClass* objectClass) const {
    const auto named = m_classNames.find(objectClass);
    return named == m_classNames.end() ? Zel::displayName(objectClass) : named->second;
}

ErrorStatus ZelUiPrSubentityNameHighlight::addSubentityFilter(ZelUiSubentitySSGetFilter* filter) {
    if (!filter)
        return ErrorStatus::NullHandle;
    const XoRxClass* const objectClass = filter->filteredClass();
    if (!objectClass)
        return ErrorStatus::Ok;
    if (m_filters.contains(objectClass))
        return ErrorStatus::DuplicateKey;
    // From here on, the map owns the filter. After DuplicateKey, it still belongs to the caller.
    m_filters[objectClass].reset(filter);
    return ErrorStatus::Ok;
}

ZelUiSubentitySSGetFilter* ZelUiPrSubentityNameHighlight::filterOf(const XoRxClass* objectClass) const {
    // Matches the exact class: a filter for a base class isn't found for a derived one.
    const auto found = m_filters.find(objectClass);
    return found == m_filters.end() ? nullptr : found->second.get();
}

bool ZelUiPrSubentityNameHighlight::hasAllowedClass(XoDbObjectId id) const {
    const XoDbOpened<XoDbEntity> entity(id);
    return entity && !allowedClasses().isEmpty() && allowedClasses().takes(entity->isA());
}

bool ZelUiPrSubentityNameHighlight::acceptPick(int index) {
    XoDbEntityName name;
    XoDbObjectId id;
    if (xoedSSName(m_selection.name(), index, name) != XoResult::Normal ||
        xodbGetObjectId(id, name) != ErrorStatus::Ok || !hasAllowedClass(id))
        return false;
    const ZelUiSubentitySSGetFilter* const filter = filterOf(id.runtimeClass());
    Pick pick;
    // A pick that can't be read passes here and is turned down by processPick, which parses it
    // again. Returning false would make onRejectedPick print the message about classes.
    return !filter || !parsePick(index, id, pick) || filter->checker().isValid(id, pick.point, pick.marker);
}

void ZelUiPrSubentityNameHighlight::onRejectedPick() {
    // Built while it is empty and then reused. For two allowed classes named A and B, names
    // becomes "A, B".
    if (m_classMessage.isEmpty()) {
        std::wstring names;
        for (const XoRxClass* const objectClass : allowedClasses().classes())
            names += (names.empty() ? L"" : L", ") + className(objectClass);
        m_classMessage = xoFormat(zelText(ZelPickText::kWrongClass), names);
    }
    xoutPrint(m_classMessage);
}

void ZelUiPrSubentityNameHighlight::endRollover() {
    if (const XoDbOpened<ZelDbEntity> entity(m_rolloverObject); entity)
        entity->highlightParts(m_rolloverMarkers, false);
    m_rolloverObject = {};
    m_rolloverMarkers.clear();
}

void ZelUiPrSubentityNameHighlight::rolloverFilter(const XoDbFullSubentPath& underCursor,
                                                   XoDbFullSubentPath& highlight) {
    // Has to come first: the filter below is handed both members, and once they are overwritten,
    // the earlier highlight could no longer be removed.
    endRollover();
    const XoDbObjectId id = highlight.entityId();
    if (id.isNull())
        return;
    if (allowedClasses().isEmpty() || !allowedClasses().takes(id))
        highlight = {};
    else if (ZelUiSubentitySSGetFilter* const filter = filterOf(id.runtimeClass()))
        filter->rolloverFilter(underCursor, highlight, m_rolloverObject, m_rolloverMarkers);
}
