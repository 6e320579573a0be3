/*
 * Runs the prompt loop that collects parts of a single object. go calls ask until an answer ends
 * the run: ask lets the host select and turns its status and any keyword into an Answer,
 * acceptPick may refuse a pick, and processPick has parsePick read it and then adds or removes its
 * marker in m_picks. The first pick fixes m_object unless setObjectId already has, and picks on
 * other objects are refused from then on, in later runs too. m_picks holds the host's markers;
 * markerAt translates them on request.
 */
#include "ui/prompts/subentities/PrSubentity.h"

#include "base/app/VariableNames.h"
#include "base/display/DisplayItems.h"
#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"
#include "ui/prompts/EntityPick.h"
#include "util/documents/SysVarStack.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

constexpr int32_t kNotReadable = 11839, kOtherObject = 11861;

void highlightParts(XoDbObjectId id, const XoArray<int64_t>& markers, bool on) {
    if (const XoDbOpened<ZelDbEntity> entity(markers.isEmpty() ? XoDbObjectId() : id); entity)
        entity->highlightParts(markers, on);
}

// Returns the next item of the list if it has that type, otherwise null.
const resbuf* take(const resbuf*& at, int type) {
    // A mismatch also sets the position to null, which makes each later call return null.
    // parsePick can therefore take a whole chain of items and check only its end.
    const resbuf* const item = at && at->type == type ? at : nullptr;
    at = item ? item->next : nullptr;
    return item;
}

}  // namespace

ZelUiPrSubentity::ZelUiPrSubentity(const ZelRmCString& message, const ZelRmCString& keywords)
    : ZelUiPrEntitySet(message, keywords) {
    m_selection.setEverythingOption(true);
    m_selection.setSingle(true, false);
    m_selection.setEmptyIsNone(false);
}

ErrorStatus ZelUiPrSubentity::setNullAllowed(bool on) {
    m_isNullAllowed = on;
    return ErrorStatus::Ok;
}
ErrorStatus ZelUiPrSubentity::setMultiplePicks(bool on) {
    m_picksMany = on;
    return ErrorStatus::Ok;
}
ErrorStatus ZelUiPrSubentity::setSubentityType(int32_t type) {
    m_subentityType = type;
    return ErrorStatus::Ok;
}
ErrorStatus ZelUiPrSubentity::setObjectId(XoDbObjectId id) {
    if (!m_object.isNull())
        return ErrorStatus::InvalidInput;
    m_object = id;
    return ErrorStatus::Ok;
}

// --- Running ---

ZelUiPrSubentity::Answer ZelUiPrSubentity::ask() {
    m_selection.free();
    Zelu::setSysVar(Zel::Variable::kErrorNumber, 0);
    const XoResbufPtr filter = buildFilter();
    const Scope listening(this);
    m_selection.setKeywordCallback(keywords().c_str(), &callback);
    const ZelRmCString text = message();
    const auto status = text.isEmpty()
                            ? m_selection.select(filter.get())
                            : m_selection.selectWithPrompts((L"\n" + text + L": ").c_str(), nullptr, filter.get());
    switch (status) {
        case ZelVoloSelSet::Normal:
            // A keyword can come with this status too, and then wins over the selection.
            return inputText.isEmpty() ? Answer::Picked : Answer::Keyword;
        case ZelVoloSelSet::Modeless:
            return Answer::Interrupted;
        case ZelVoloSelSet::Error:
        case ZelVoloSelSet::None:
            return !inputText.isEmpty() ? Answer::Keyword : zelWasPickEmpty() ? Answer::Empty : Answer::Missed;
        default:
            return Answer::Cancelled;
    }
}

int ZelUiPrSubentity::go() {
    begin();
    m_hasPicked = false;
    setIgnorePickfirst(true);
    clearPickfirst();
    const auto end = [this](int result) {
        // Reads m_object only when the run ends, since the first pick may set it during the loop.
        unhighlight(m_object);
        return result;
    };
    while (true)
        switch (ask()) {
            case Answer::Picked:
                if (!acceptPick(0))
                    onRejectedPick();
                else if (processPick(0) && !m_picksMany)
                    return end(PromptResult::Value);
                break;
            case Answer::Missed:
                zelPrint(ZelPickText::kNothingThere);
                break;
            case Answer::Empty:
                // Once the object is known, an empty answer gives Value even if m_picks is empty,
                // as after picking the only part a second time. Callers have to go by markerCount.
                if (!m_object.isNull())
                    return end(PromptResult::Value);
                if (m_isNullAllowed)
                    return end(PromptResult::Empty);
                break;
            case Answer::Keyword:
                return PromptResult::Keyword;
            case Answer::Interrupted:
                if (returnOnModeless)
                    return PromptResult::Modeless;
                break;
            case Answer::Cancelled:
                return end(PromptResult::Cancelled);
        }
}

bool ZelUiPrSubentity::parsePick(int index, XoDbObjectId& id, Pick& pick) const {
    constexpr int kWithView = 2, kByPick = 1;
    resbuf* list = nullptr;
    if (xoedSSNameXEx(list, m_selection.name(), index, kWithView) != XoResult::Normal)
        return false;
    // Owns the list until the return, so values have to be copied out of the items before that.
    const XoResbufPtr owner(list);
    const resbuf* at = list;
    take(at, XoRb::ListBegin);
    const resbuf *const how = take(at, XoRb::Short), *const name = take(at, XoRb::EntityName),
                        *const marker = take(at, XoRb::Long);
    take(at, XoRb::ListBegin);
    take(at, XoRb::Short);
    const resbuf* const point = take(at, XoRb::Point3d);
    // If point was found, so were the items before it, which is why how, name and marker can be
    // used without a check. There must also be an item after the point.
    if (!point || !at || how->int16 != kByPick || xodbGetObjectId(id, name->name) != ErrorStatus::Ok) {
        zelPrint(kNotReadable);
        return false;
    }
    pick.marker = marker->int64;
    pick.point = {point->point[0], point->point[1], point->point[2]};
    // An item of another type leaves the view at its default, (0, 0, 1).
    if (at->type == XoRb::Point3d)
        pick.view = {at->point[0], at->point[1], at->point[2]};
    return true;
}

bool ZelUiPrSubentity::processPick(int index) {
    XoDbObjectId id;
    Pick pick;
    if (!parsePick(index, id, pick))
        return false;
    if (m_object.isNull()) {
        m_object = id;
        m_selectedIds = {id};
    } else if (m_object != id) {
        zelPrint(kOtherObject);
        return false;
    }
    // Has to run before m_picks changes: it goes by that list, so a part already removed from it
    // would stay highlighted.
    unhighlight(m_object);
    // With the markers 5 and 8 picked, picking 5 again erases it and leaves 8. Only an added part
    // sets m_hasPicked; a run that just removes parts leaves it false.
    if (std::erase_if(m_picks, [&pick](const Pick& earlier) { return earlier.marker == pick.marker; }) == 0) {
        m_picks.push_back(pick);
        m_hasPicked = true;
    }
    highlight(m_object);
    return true;
}

bool ZelUiPrSubentity::highlight(XoDbObjectId id) {
    highlightParts(id, pickedMarkers(), true);
    return true;
}
bool ZelUiPrSubentity::unhighlight(XoDbObjectId id) {
    highlightParts(id, pickedMarkers(), false);
    return true;
}

// --- The answer ---

XoArray<int64_t> ZelUiPrSubentity::pickedMarkers() const {
    XoArray<int64_t> markers;
    for (const Pick& pick : m_picks)
        markers.append(pick.marker);
    return markers;
}

int64_t ZelUiPrSubentity::markerAt(int index) const {
    int64_t marker = pickAt(index).marker;
    if (!m_rawMarkers)
        Zel::translateMarker(firstSelectedId(), marker, marker);
    return marker;
}

// Refills the same member on each call, so a reference kept from an earlier call sees the new
// contents.
const XoArray<int64_t>& ZelUiPrSubentity::translatedMarkers() {
    m_translated.clear();
    for (int i = 0; i < markerCount(); ++i)
        m_translated.append(markerAt(i));
    return m_translated;
}

// Asks the entity for edges, using the stored pick point and the marker as markerAt returns it. An
// entity that can't be opened, a failed query, no path and several paths all give a null id.
XoDbSubentId ZelUiPrSubentity::subentIdAt(int index) const {
    XoArray<XoDbFullSubentPath> paths;
    const XoDbOpened<XoDbEntity> entity(firstSelectedId());
    const bool isOne = entity &&
                       entity->getSubentPathsAtGsMarker(XoDbSubentId::kEdge, markerAt(index), pickPointAt(index), {},
                                                        paths) == ErrorStatus::Ok &&
                       paths.length() == 1;
    return isOne ? paths.front().subentId : XoDbSubentId();
}

bool ZelUiPrSubentity::hasAllowedClass(XoDbObjectId id) const {
    return !allowedClasses().isEmpty() && allowedClasses().takes(id);
}
