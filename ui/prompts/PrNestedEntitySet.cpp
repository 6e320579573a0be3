#include "ui/prompts/PrNestedEntitySet.h"

#include "base/data/Access.h"
#include "base/units/Ucs.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Dimension.h"
#include "host/db/entities/OtherClasses.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/input/InputPoint.h"
#include "host/gs/ViewState.h"
#include "ui/prompts/PrNestedEntity.h"

using Volo::ErrorStatus;

namespace {

bool isPlainReference(XoDbObjectId id) {
    const XoDbOpened<XoDbBlockReference> reference(id);
    const XoDbOpened<XoDbBlockTableRecord> block(reference ? reference->blockTableRecord() : XoDbObjectId());
    return block && !block->isFromExternalReference();
}

// Shortens the entry, so that this container becomes the picked object.
void cutAt(ZelObjectEntry& entry, XoDbObjectIdArray::iterator container) {
    entry.id = *container;
    entry.path.erase(container, entry.path.end());
}

}  // namespace

// --- The filter ---

void ZelUiNestedSSFilter::addFilter(int, XoEdSelectionService& service, const XoDbObjectIdArray&,
                                    const XoDbObjectIdArray& added) {
    for (int i = 0; i < added.length(); ++i) {
        const ZelObjectEntry entry = m_prompt.resolve(service.nestedNames(i));
        if (!m_prompt.take(entry, xoedGetSelectionServiceVportId(service, i))) {
            service.remove(i);
        } else if (highlightsPicks) {
            XoDbFullSubentPath path;
            path.objectIds = entry.path;
            path.objectIds.append(entry.id);
            service.setHighlightPath(i, path);
        }
    }
}

void ZelUiNestedSSFilter::removeFilter(int, XoEdSelectionService& service, const XoDbObjectIdArray&,
                                       const XoDbObjectIdArray& removed) {
    for (int i = 0; i < removed.length(); ++i)
        m_prompt.drop(m_prompt.resolve(service.nestedNames(i)));
}

// --- The prompt ---

ZelUiPrNestedEntitySet::ZelUiPrNestedEntitySet(const ZelRmCString& message, const ZelRmCString& keywords)
    : ZelUiPrBase(message, keywords), m_filter(*this) {}

ErrorStatus ZelUiPrNestedEntitySet::set(bool& option, bool on) {
    option = on;
    return ErrorStatus::Ok;
}

ErrorStatus ZelUiPrNestedEntitySet::addAllowedClass(XoRxClass* objectClass, bool exactly) {
    return m_allowedClasses.add(objectClass, exactly);
}
bool ZelUiPrNestedEntitySet::allowsBlockReferences() const {
    return m_allowedClasses.names(XoDbBlockReference::desc());
}
void ZelUiPrNestedEntitySet::addValidator(ZelUiPickValidator* validator) {
    if (std::find(m_validators.begin(), m_validators.end(), validator) == m_validators.end())
        m_validators.push_back(validator);
}

ZelObjectEntry ZelUiPrNestedEntitySet::resolve(const XoArray<XoDbEntityName>& names) const {
    ZelObjectEntry entry;
    XoDbObjectIdArray& path = entry.path;
    for (const XoDbEntityName& name : names) {
        XoDbObjectId id;
        if (xodbGetObjectId(id, name) == ErrorStatus::Ok)
            path.append(id);
    }
    if (path.isEmpty())
        return entry;
    entry.id = path.front();  // innermost first
    path.removeAt(0);
    std::reverse(path.begin(), path.end());

    const auto noReference = std::find_if(path.begin(), path.end(), [](XoDbObjectId id) {
        return !id.isKindOf(XoDbBlockReference::desc()) && !id.isKindOf(XoDbUnderlayReference::desc());
    });
    if (noReference != path.end())
        cutAt(entry, noReference);
    if (!m_takesReferences || !allowsBlockReferences())
        return entry;

    const XoDbObjectId whole = entry.id.isKindOf(XoDbAttribute::desc()) ? zelWholeEntity(entry.id) : entry.id;
    if (whole != entry.id && (path.isEmpty() || path.back() != whole))
        path.append(whole);
    const auto reference = std::find_if(path.begin(), path.end(), [](XoDbObjectId id) {
        return id.isKindOf(XoDbDimension::desc()) || isPlainReference(id);
    });
    if (reference != path.end())
        cutAt(entry, reference);
    return entry;
}

bool ZelUiPrNestedEntitySet::take(const ZelObjectEntry& entry, XoDbObjectId viewport) {
    const XoDbObjectId outermost = entry.path.isEmpty() ? entry.id : entry.path.front();
    if (m_present.contains(entry) || !isClassAllowed(entry.id.runtimeClass()) ||
        (m_rejectsLocked && Zel::isLocked(entry.id, false)) || (m_isWorkSetOnly && !zelIsInWorkSet(outermost)))
        return false;
    PickInfo info{viewport, {}};
    if (const XoDbOpened<XoDbEntity> entity(entry.id); entity)
        for (ZelUiPickValidator* validator : m_validators) {
            std::unique_ptr<ZelUiPickData> data;
            if (!validator->accepts(*entity, data))
                return false;
            if (data)
                info.data.push_back(std::move(data));
        }
    m_picks.entries.push_back(entry);
    m_infos.push_back(std::move(info));
    m_present.insert(entry);
    return true;
}

void ZelUiPrNestedEntitySet::drop(const ZelObjectEntry& entry) {
    if (m_present.erase(entry) == 0)
        return;
    const auto found = std::find(m_picks.entries.begin(), m_picks.entries.end(), entry);
    m_infos.erase(m_infos.begin() + (found - m_picks.entries.begin()));
    m_picks.entries.erase(found);
}

bool ZelUiPrNestedEntitySet::takePickfirst() {
    XoDbObjectIdArray taken;
    const ZelPickfirstRules rules{
        .isIgnored = m_ignoresPickfirst,
        .isKept = m_keepsPickfirst,
        .rejectsLocked = m_rejectsLocked,
        .isWorkSetOnly = m_isWorkSetOnly,
        .takesClass = [this](const XoRxClass* objectClass) { return isClassAllowed(objectClass); }};
    if (!zelTakePickfirst(rules, taken))
        return false;
    for (XoDbObjectId id : taken) {
        m_picks.entries.push_back({id, {}});
        m_infos.emplace_back();
    }
    return true;
}

void ZelUiPrNestedEntitySet::clearPickfirst() const {
    if (!m_keepsPickfirst)
        xoedSSSetFirst(nullptr, nullptr);
}

void ZelUiPrNestedEntitySet::beginNestedSelection() {
    m_document = xoapDocManager()->curDocument();
    if (!m_document)
        return;
    addSSgetFilterInputContextReactor(m_document, &m_filter);
    m_document->inputPointManager()->setSubentityWindowSelection(true);
    setAllowDuplicateSelection(m_document, true);
}

void ZelUiPrNestedEntitySet::endNestedSelection() {
    XoApDocument* const document = std::exchange(m_document, nullptr);
    if (!document || !xoapDocManager()->isOpen(document))
        return;
    setAllowDuplicateSelection(document, false);
    document->inputPointManager()->setSubentityWindowSelection(false);
    removeSSgetFilterInputContextReactor(document, &m_filter);
}

resbuf* ZelUiPrNestedEntitySet::onKeyword(const wchar_t* keyword) {
    inputText = keyword;
    return endOfSelection();
}

int ZelUiPrNestedEntitySet::go() {
    inputText.clear();
    clearPickData();
    if (takePickfirst())
        return PromptResult::Value;

    m_selection.setKeywordCallback(keywords().c_str(), &callback);
    m_selection.setOptionN(true);
    m_selection.setOptionC(m_optionC);
    m_selection.setOptionP(m_optionP);
    m_selection.refuseMethod(ZelVoloSelSet::All);
    m_selection.refuseMethod(ZelVoloSelSet::Previous);
    m_selection.setEmptyIsNone(false);  // so that a selection ended by a keyword returns Error
    {
        const Scope listening(this);
        beginNestedSelection();
        const ZelRmCString text = message();
        if (m_hasCrossingWindow) {
            m_selection.selectCrossing(m_firstCorner, m_secondCorner);
        } else {
            m_filter.highlightsPicks = true;
            text.isEmpty() ? m_selection.select()
                           : m_selection.selectWithPrompts((L"\n" + text + L": ").c_str(), nullptr);
        }
        endNestedSelection();
    }
    const int answer = zelSelectionAnswer(m_selection.status(), inputText);
    return answer == PromptResult::Value && m_picks.count() == 0 ? int{PromptResult::Empty} : answer;
}

const ZelUiPrNestedEntitySet::PickData* ZelUiPrNestedEntitySet::pickData(int index) const {
    return has(index) ? &m_infos[static_cast<size_t>(index)].data : nullptr;
}
int32_t ZelUiPrNestedEntitySet::kindAt(int index) const {
    if (!has(index))
        return ZelUiPrNestedEntity::kNotNested;
    const ZelObjectEntry& entry = m_picks.entries[static_cast<size_t>(index)];
    if (entry.id.database() != xodbWorkingDatabase())
        return ZelUiPrNestedEntity::kInOtherDrawing;
    return entry.path.isEmpty() ? ZelUiPrNestedEntity::kNotNested : ZelUiPrNestedEntity::kNested;
}
XoDbObjectId ZelUiPrNestedEntitySet::viewportAt(int index) const {
    return has(index) ? m_infos[static_cast<size_t>(index)].viewport : XoDbObjectId();
}
XoGeMatrix3d ZelUiPrNestedEntitySet::transformAt(int index) const {
    return has(index) ? m_picks.entries[static_cast<size_t>(index)].toWorld() : XoGeMatrix3d();
}
void ZelUiPrNestedEntitySet::clearPickData() {
    m_picks.entries.clear();
    m_infos.clear();
    m_present.clear();
}

ErrorStatus ZelUiPrNestedEntitySet::setCrossingWindow(bool on, const XoGePoint3d& first, const XoGePoint3d& second) {
    m_hasCrossingWindow = on && !first.isEqualTo(second);
    if (on && !m_hasCrossingWindow)
        return ErrorStatus::InvalidInput;
    m_firstCorner = first;
    m_secondCorner = second;
    return ErrorStatus::Ok;
}

ErrorStatus ZelUiPrNestedEntitySet::setCrossingWindowFromView(bool on) {
    const XoGsViewState view = XoGsViewState::current();
    const XoGeVector3d half = (view.rightVector() * view.width + view.upVector() * view.height) / 2;
    return setCrossingWindow(on, Zel::wcsToUcs(view.centrePoint() - half), Zel::wcsToUcs(view.centrePoint() + half));
}

void ZelUiPrNestedEntitySet::splitNestedList(const resbuf* names, XoDbObjectId& id, XoDbObjectIdArray& containers) {
    containers.clear();
    for (; names; names = names->next) {
        XoDbObjectId named;
        if (names->type == XoRb::EntityName && xodbGetObjectId(named, names->name) == ErrorStatus::Ok)
            containers.append(named);
    }
    if (containers.isEmpty())
        return;
    id = containers.front();
    containers.removeAt(0);
    std::reverse(containers.begin(), containers.end());
}
