/*
 * Asks for one entity or a set of them and keeps those whose class the filter takes. The single
 * prompt plugs its pick and its check into the base class's question, which runs the exchange; the
 * set prompt loops around a selection set itself. Both store object ids, not open objects.
 */
#include "ui/prompts/PromptEntity.h"

#include "host/db/entities/Entity.h"
#include "host/ed/input/GetInput.h"
#include "ui/prompts/EntityPick.h"
#include "util/selection/SelectionSet.h"
#include "util/text/CoreTexts.h"

ZelUiPromptEntity::ZelUiPromptEntity(const ZelRmCString& message, const ZelRmCString& keywords, XoRxClass* wantedClass)
    : ZelUiPrompt(message, keywords) {
    addClass(wantedClass);
}

int ZelUiPromptEntity::go() {
    XoDbEntityName name{};
    XoGePoint3d point;
    ZelUiQuestion entityQuestion = question();
    entityQuestion.ask = [&](const wchar_t* prompt) { return zelPickAnswer(xoedEntSel(prompt, name, point)); };
    // Returning `nullopt` makes the question ask again, so `entityId` and `pickPoint` change only
    // once an entity of a wanted class is picked.
    entityQuestion.accept = [&]() -> std::optional<int> {
        XoDbObjectId id;
        xodbGetObjectId(id, name);
        if (!checkClass(id))
            return std::nullopt;
        entityId = id;
        pickPoint = point;
        return PromptResult::Value;
    };
    // Without `nullAllowed`, Enter ends the prompt as Cancelled.
    entityQuestion.onEmpty = [this] { return nullAllowed ? PromptResult::Empty : PromptResult::Cancelled; };
    return entityQuestion.run();
}

bool ZelUiPromptEntity::checkClass(XoDbObjectId id) const {
    const bool isWanted = wantedClasses.takes(id);
    if (!isWanted)
        zelPrint(ZelPickText::kWrongClass, wantedClasses.text());
    return isWanted;
}

XoDbEntity* ZelUiPromptEntity::openEntity(XoDb::OpenMode mode) const {
    XoDbEntity* entity = nullptr;
    xodbOpenObject(entity, entityId, mode);  // stays null on failure
    return entity;
}

int32_t ZelUiPromptSubentity::markerAt(int index) const {
    return index >= 0 && index < m_markers.length() ? m_markers[static_cast<size_t>(index)] : -1;
}

ZelUiPromptSelectEnt::ZelUiPromptSelectEnt(const ZelRmCString& message, const ZelRmCString& keywords,
                                           XoRxClass* wantedClass)
    : ZelUiPrompt(message, keywords) {
    addClass(wantedClass);
}

void ZelUiPromptSelectEnt::setClass(XoRxClass* objectClass) {
    m_wantedClasses.clear();
    addClass(objectClass);
}

int ZelUiPromptSelectEnt::go() {
    const std::wstring text = L"\n" + message() + L": ";
    ZelVoloSelSet selection;
    for (;;) {
        // Cleared in each round, so that a cancelled run doesn't leave the ids of an earlier one.
        m_objectIds.clear();
        xoutPrint(text);
        const ZelVoloSelSet::Status status = selection.select();
        if (status != ZelVoloSelSet::Normal)
            return status == ZelVoloSelSet::Cancelled ? PromptResult::Cancelled : PromptResult::Empty;
        XoDbObjectIdArray selected;
        selection.objectIds(selected);  // reports failures itself
        std::unordered_set<XoDbObjectId> taken;
        // The class is checked first, then `insert` reports whether the id is new. Selecting A, B,
        // A thus gives A, B in that order.
        for (XoDbObjectId id : selected)
            if (checkClass(id) && taken.insert(id).second)
                m_objectIds.append(id);
        if (!m_objectIds.isEmpty())
            return PromptResult::Value;
    }
}
