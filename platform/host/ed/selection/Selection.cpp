// How a selection works in every mode: the objects that were hit become members. They are checked against the filter
// list, locked layers, the work set and the registered filters, and the remaining ones are added to the set.
#include "host/ed/selection/Selection.h"

#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/CommandVariable.h"
#include "host/ed/Ucs.h"
#include "host/ed/Variables.h"
#include "host/ed/input/Guidance.h"
#include "host/ed/input/InputContext.h"
#include "host/ed/input/InputText.h"
#include "host/ed/input/InputWait.h"
#include "host/ed/selection/Rollover.h"
#include "host/gs/ViewState.h"
#include "host/rx/LibraryRange.h"
#include "system/process/Output.h"
#include "system/text/NameList.h"

namespace {

XoEdCommandVariable<XoEdSelectionCallback> keywordCallback, otherCallback;
// A callback is code of the library that set it, so it must not be called once that library is
// gone.
const XoRxLeftoverCheck kForgetsCallbacks(L"a selection callback", [](const XoRxLibraryRange& library) {
    return library.clear(*keywordCallback) + library.clear(*otherCallback);
});

struct Options {
    std::set<std::wstring> refused, allowed;  // The letters of methods, and "." for single picks.
    bool endsAtOnce = false, hasPrompts = false, keepsDuplicates = false, leavesLocked = false, onlyWorkSet = false,
         isNested = false, hasKeywords = false, takesOther = false;

    // Parses options such as "-A-P+.:S:L", without the underscore.
    explicit Options(std::wstring_view text) {
        // "-A-P+.:S:L" refuses A and P, allows only single picks, and sets endsAtOnce and
        // leavesLocked. A sign holds for all letters up to the next sign or colon, so "-WA"
        // refuses both W and A. Letters before the first sign, or after an option, have no set to
        // go to and are skipped.
        std::set<std::wstring>* methods = nullptr;
        for (size_t i = 0; i < text.size(); ++i) {
            if (text[i] == L'-' || text[i] == L'+') {
                methods = text[i] == L'-' ? &refused : &allowed;
            } else if (text[i] == L':') {
                // The check covers a colon at the very end of the text.
                if (++i < text.size())
                    set(text[i]);
                methods = nullptr;
            } else if (methods) {
                // "WP" and "CP" are methods of their own: "-WP" refuses the window polygon but
                // neither W nor P.
                const bool isPolygon = text.substr(i, 2) == L"WP" || text.substr(i, 2) == L"CP";
                methods->insert(std::wstring(text.substr(i, isPolygon ? 2 : 1)));
                i += isPolygon;
            }
        }
    }
    bool takes(const wchar_t* method) const {
        // A refusal wins over a permission. With nothing allowed explicitly, everything that isn't
        // refused is taken, but "+W" alone turns off all other methods, single picks included.
        return !refused.contains(method) && (allowed.empty() || allowed.contains(method));
    }

private:
    void set(wchar_t option) {
        // Case matters here, since the option text is passed on as the caller wrote it.
        switch (option) {
            case L'S':
                endsAtOnce = true;
                break;
            case L'$':
                hasPrompts = true;
                break;
            case L'D':
                keepsDuplicates = true;
                break;
            case L'L':
                leavesLocked = true;
                break;
            case L'r':
                onlyWorkSet = true;
                break;
            case L'N':
                isNested = true;
                break;
            case L'K':
                hasKeywords = true;
                break;
            case L'?':
                takesOther = true;
                break;
            default:
                break;  // Unknown options are ignored.
        }
    }
};

// Checks entities against a filter list. All conditions must hold, but between "<or" and "or>" one is enough.
class EntityFilter {
public:
    // Builds a list of groups, all of which must be met, each by any one of its types or layers.
    // "<or", LINE, CIRCLE, "or>" and then layer WALLS give the groups {LINE, CIRCLE} and {WALLS},
    // so a circle on WALLS passes and one on another layer does not. A null list makes no groups,
    // and then every entity passes.
    explicit EntityFilter(const resbuf* list) {
        constexpr int kOperator = -4, kType = 0, kLayer = 8;
        bool isInside = false;
        for (; list; list = list->next) {
            if (list->type == kOperator) {
                isInside = xoEqualNoCase(list->text, L"<or");
                if (isInside)
                    m_groups.emplace_back();
                continue;
            }
            if (list->type != kType && list->type != kLayer)
                continue;
            // Outside "<or" each condition gets a group of its own, which makes it mandatory.
            // Inside, conditions share the group that the operator opened.
            if (!isInside)
                m_groups.emplace_back();
            // Types are stored in upper case and passes() converts the entity's type in the same
            // way, so case doesn't matter.
            if (list->type == kType)
                m_groups.back().types.insert(xoUpper(list->text));
            else
                m_groups.back().layers.emplace_back(list->text, [](const std::wstring& name) {
                    return !xodbLayerId(*xodbWorkingDatabase(), name.c_str()).isNull();
                });
        }
    }

    bool passes(XoDbObjectId entity) const {
        const XoRxClass* const record = entity.runtimeClass();
        const std::wstring type = record ? xoUpper(record->dxfName()) : L"";
        // The layer is read only when the type hasn't settled a group that names layers, and then
        // kept for the later groups, so an entity is opened once at most unless opening fails to
        // matter.
        std::optional<std::wstring> layer;
        return std::all_of(m_groups.begin(), m_groups.end(), [&](const Group& group) {
            if (!type.empty() && group.types.contains(type))
                return true;
            if (!layer && !group.layers.empty()) {
                const XoDbOpened<XoDbEntity> opened(entity);
                layer = opened ? opened->layer() : L"";
            }
            // With no layers in the group this is false without touching `layer`, which may still
            // be unset.
            return std::any_of(group.layers.begin(), group.layers.end(),
                               [&](const XoNameList& names) { return names.matches(*layer); });
        });
    }

private:
    struct Group {
        std::unordered_set<std::wstring> types;
        std::vector<XoNameList> layers;
    };
    std::vector<Group> m_groups;
};

// The objects that are about to be added to a selection or removed from it, as the filters see them.
class Batch : public XoEdSelectionService {
public:
    // The other two vectors take their size from the member, not from the emptied argument. This
    // relies on m_members being declared first.
    explicit Batch(std::vector<XoEdSelected> members)
        : m_members(std::move(members)), m_isRemoved(m_members.size()), m_paths(m_members.size()) {}

    Volo::ErrorStatus remove(int index) override {
        if (!has(index))
            return Volo::ErrorStatus::OutOfRange;
        // The object is only marked, not erased, so the indices that this filter and the following
        // ones use keep their meaning.
        m_isRemoved[static_cast<size_t>(index)] = true;
        return Volo::ErrorStatus::Ok;
    }
    XoArray<XoDbEntityName> nestedNames(int index) const override {
        XoArray<XoDbEntityName> names;
        if (!has(index))
            return names;
        const XoEdSelected& member = m_members[static_cast<size_t>(index)];
        XoDbObjectIdArray path = member.containers;
        path.append(member.entity);
        // The names go from the inside out: entity E in containers B1 and B2, with B1 outermost,
        // gives E, B2, B1.
        for (auto id = path.rbegin(); id != path.rend(); ++id) {
            XoDbEntityName name;
            xodbGetEntityName(name, *id);
            names.append(name);
        }
        return names;
    }
    Volo::ErrorStatus setHighlightPath(int index, const XoDbFullSubentPath& path) override {
        if (!has(index))
            return Volo::ErrorStatus::OutOfRange;
        m_paths[static_cast<size_t>(index)] = path;
        return Volo::ErrorStatus::Ok;
    }
    XoDbObjectId viewport(int index) const override {
        return has(index) ? m_members[static_cast<size_t>(index)].viewport : XoDbObjectId();
    }

    // Includes the removed objects, because a filter uses positions in this array as indices for
    // the other methods.
    XoDbObjectIdArray ids() const {
        XoDbObjectIdArray ids;
        for (const XoEdSelected& member : m_members)
            ids.append(member.entity);
        return ids;
    }
    size_t size() const { return m_members.size(); }
    // Null if a filter has removed the object. The pointer stays valid as long as the batch, whose
    // members don't change after construction.
    const XoEdSelected* left(size_t index) const { return m_isRemoved[index] ? nullptr : &m_members[index]; }
    // A path set by a filter takes precedence. Otherwise the path leads through the containers to
    // the entity, so the result is never empty.
    XoDbFullSubentPath highlightPath(size_t index) const {
        if (!m_paths[index].objectIds.empty())
            return m_paths[index];
        XoDbFullSubentPath path;
        path.objectIds = m_members[index].containers;
        path.objectIds.append(m_members[index].entity);
        return path;
    }

private:
    bool has(int index) const { return index >= 0 && static_cast<size_t>(index) < m_members.size(); }

    std::vector<XoEdSelected> m_members;
    std::vector<bool> m_isRemoved;
    std::vector<XoDbFullSubentPath> m_paths;
};

// Holds the state of one selection from the first object to the result. Every way of selecting
// ends in take() or drop(), where objects are checked and the registered filters are asked. The
// request and the options are kept by reference and must outlive it.
class Selecting {
public:
    Selecting(XoApDocument* document, const XoEdSelectionRequest& request, const Options& options)
        : m_document(document),
          m_request(request),
          m_options(options),
          m_filter(request.filter),
          m_keepsDuplicates(options.keepsDuplicates || XoEdSelectionSets::instance().allowsDuplicates(document)),
          m_space(currentSpaceId(document->database())),
          m_engine(m_space) {
        // The references through which objects are being edited in place are collected once, for
        // isWanted().
        for (const XoDbObjectId id : xodbLongTransactions(*document->database()))
            if (const XoDbOpened<XoDbLongTransaction> edit(id); edit)
                m_editedReferences.append(edit->throughReference());
        // Stays null without the option, which turns off the check against the work set.
        if (options.onlyWorkSet)
            m_longTransaction = xodbCurrentLongTransaction(*document->database());
    }
    // Turns off the highlights on every way out of the selection, be it finished, cancelled or
    // failed.
    ~Selecting() {
        for (const XoDbFullSubentPath& path : m_highlighted)
            highlight(path, false);
    }
    Selecting(const Selecting&) = delete;
    Selecting& operator=(const Selecting&) = delete;

    const std::vector<XoEdSelected>& members() const { return m_members; }

    bool addFixed(const std::wstring& method);  // Returns false for an unknown method.
    void addPickfirst() { take(XoEdSelectionSets::instance().pickfirst(m_document), XoEdSSGetFilter::kPickfirst); }
    void addAtPoint();  // Adds the object at the point of the request.
    int ask();          // Returns XoResult::Normal if the user has finished the selection, even if it is empty.
    bool hasMissed() const { return m_hasMissed; }

private:
    // What a typed text led to: nothing that counts as a selection, a batch of objects, an end
    // demanded by a callback, or a cancellation by the user.
    enum class Typed { Nothing, Batch, Ends, Cancelled };

    std::vector<XoEdSelected> fromHits(const std::vector<XoGsHit>& hits, XoEdSelected::How how, bool isNested) const;
    bool isWanted(const XoEdSelected& member) const;
    void take(std::vector<XoEdSelected> members, int flags);
    void drop(const std::vector<XoEdSelected>& members, int flags);
    void highlight(const XoDbFullSubentPath& path, bool on) const;
    std::vector<XoGePoint3d> worldPoints() const;

    std::wstring prompt() const;
    // For interactive selection. Returns false if `members` is empty.
    bool batch(std::vector<XoEdSelected> members, int flags);
    bool pick(const XoEdInputWait& wait);
    bool window(const XoGePoint3d& from, const XoGePoint3d& to, std::optional<bool> crossing);
    Typed askWindow(XoEdInputWait& wait, bool crossing);
    Typed takeText(XoEdInputWait& wait);
    static bool endsSelection(resbuf* answer);

    XoApDocument* m_document;
    const XoEdSelectionRequest& m_request;
    const Options& m_options;
    EntityFilter m_filter;
    bool m_keepsDuplicates;
    // The space must be declared before the engine, whose construction uses it.
    XoDbObjectId m_space, m_longTransaction;
    XoDbObjectIdArray m_editedReferences;
    XoGsPickEngine m_engine;
    // The members in the order of selection. The set of ids below serves quick lookup and must be
    // changed together with them; with duplicates allowed, one id can stand for several members.
    std::vector<XoEdSelected> m_members;
    std::unordered_set<XoDbObjectId> m_ids;
    std::vector<XoDbFullSubentPath> m_highlighted;
    bool m_isRemoving = false, m_isInteractive = false, m_hasMissed = false;
};

std::vector<XoEdSelected> Selecting::fromHits(const std::vector<XoGsHit>& hits, XoEdSelected::How how,
                                              bool isNested) const {
    std::vector<XoEdSelected> members;
    const XoGeVector3d viewDirection = XoGsViewState::current(m_document->database()).viewDirection();
    for (const XoGsHit& hit : hits) {
        XoEdSelected member;
        // A nested selection takes the entity that was hit, along with the containers that lead to
        // it. Otherwise the outermost object stands for everything inside it.
        member.entity = isNested ? hit.entity : hit.topEntity();
        if (isNested)
            member.containers = hit.containers;
        member.viewport = hit.viewport;
        member.marker = hit.marker;
        member.how = how;
        member.point = hit.point;
        member.viewDirection = viewDirection;
        members.push_back(std::move(member));
    }
    return members;
}

bool Selecting::isWanted(const XoEdSelected& member) const {
    if (!m_keepsDuplicates && m_ids.contains(member.entity))
        return false;
    // The end of an edit needs the reference, which the user can't see meanwhile.
    if (m_editedReferences.contains(member.entity))
        return false;
    if (!m_filter.passes(member.entity))
        return false;
    // Locked layers and the work set are checked for the outermost object, even if the selected
    // entity lies deep inside it.
    const XoDbObjectId outermost = member.containers.empty() ? member.entity : member.containers.front();
    if (m_options.leavesLocked) {
        if (const XoDbOpened<XoDbEntity> entity(outermost); entity && entity->isOnLockedLayer())
            return false;
    }
    if (!m_longTransaction.isNull()) {
        const XoDbOpened<XoDbLongTransaction> transaction(m_longTransaction);
        if (transaction && !transaction->workSetHas(outermost))
            return false;
    }
    return true;
}

void Selecting::take(std::vector<XoEdSelected> members, int flags) {
    // Catches repetitions within the batch, since m_ids knows only what was selected earlier. Hits
    // A, B, A become A, B unless duplicates are kept.
    std::unordered_set<XoDbObjectId> met;
    std::erase_if(members, [&](const XoEdSelected& member) {
        return member.entity.isErased() || !isWanted(member) ||
               (!met.insert(member.entity).second && !m_keepsDuplicates);
    });
    if (members.empty())
        return;
    // From here on the registered filters decide. They see the objects that passed the checks
    // above, and the set as it was before this batch.
    Batch batch(std::move(members));
    XoDbObjectIdArray current;
    for (const XoEdSelected& member : m_members)
        current.append(member.entity);
    m_document->inputPointManager()->askFilters(
        [&](XoEdSSGetFilter& filter) { filter.addFilter(flags, batch, current, batch.ids()); });
    for (size_t i = 0; i < batch.size(); ++i) {
        const XoEdSelected* const member = batch.left(i);
        if (!member)
            continue;
        m_members.push_back(*member);
        m_ids.insert(member->entity);
        // Only an interactive selection shows its members. The path is stored because the same one
        // is needed to turn the highlight off again.
        if (m_isInteractive) {
            m_highlighted.push_back(batch.highlightPath(i));
            highlight(m_highlighted.back(), true);
        }
    }
}

void Selecting::drop(const std::vector<XoEdSelected>& members, int flags) {
    std::vector<XoEdSelected> present;
    std::copy_if(members.begin(), members.end(), std::back_inserter(present),
                 [&](const XoEdSelected& member) { return m_ids.contains(member.entity); });
    if (present.empty())
        return;
    Batch batch(std::move(present));
    XoDbObjectIdArray current;
    for (const XoEdSelected& member : m_members)
        current.append(member.entity);
    // A filter that removes an object from this batch prevents its removal from the selection.
    m_document->inputPointManager()->askFilters(
        [&](XoEdSSGetFilter& filter) { filter.removeFilter(flags, batch, current, batch.ids()); });
    std::unordered_set<XoDbObjectId> dropped;
    for (size_t i = 0; i < batch.size(); ++i) {
        if (const XoEdSelected* const member = batch.left(i))
            dropped.insert(member->entity);
    }
    // Removal goes by id, so all duplicates of an object go at once. Members, ids and highlights
    // must be cleaned together, or a dropped object could not be selected again or would stay
    // highlighted.
    std::erase_if(m_members, [&](const XoEdSelected& member) { return dropped.contains(member.entity); });
    std::erase_if(m_ids, [&](XoDbObjectId id) { return dropped.contains(id); });
    std::erase_if(m_highlighted, [&](const XoDbFullSubentPath& path) {
        if (!dropped.contains(path.entityId()))
            return false;
        highlight(path, false);
        return true;
    });
}

void Selecting::highlight(const XoDbFullSubentPath& path, bool on) const {
    // The outermost object is opened and finds the highlighted part by the path, which therefore
    // must not be empty.
    if (const XoDbOpened<XoDbEntity> entity(path.objectIds.front()); entity)
        on ? entity->highlight(path) : entity->unhighlight(path);
}

std::vector<XoGePoint3d> Selecting::worldPoints() const {
    std::vector<XoGePoint3d> points;
    // The points of a request are in the UCS, while the pick engine gets world coordinates.
    for (const XoGePoint3d& point : m_request.points)
        points.push_back(xoedUcsToWorld(point));
    return points;
}

bool Selecting::addFixed(const std::wstring& method) {
    using How = XoEdSelected::How;
    // The method must be in upper case. Results go straight to take() without any messages,
    // because nobody is being prompted.
    const std::vector<XoGePoint3d> points = worldPoints();
    const bool parts = m_document->inputPointManager()->subentityWindowSelection();
    const int flags = parts ? XoEdSSGetFilter::kNested : 0;

    if (method == L"I") {
        addPickfirst();
    } else if (method == L"P") {
        take(XoEdSelectionSets::instance().previous(m_document), 0);
    } else if (method == L"L") {
        take(fromHits(m_engine.last(), How::Other, false), 0);
    } else if (method == L"A") {
        take(fromHits(m_engine.all(), How::Other, false), 0);
    } else if (method == L"X") {
        std::vector<XoEdSelected> members;
        XoDbDatabase* const database = m_document->database();
        // Unlike the other methods, this one doesn't ask the pick engine, which was made for the
        // current space. It goes through the blocks of all layouts, and its members have only an
        // entity, without a point, a marker or a viewport.
        database->forEachObject(XoDbBlockTableRecord::desc(), [&](XoDbObjectId id) {
            const XoDbOpened<XoDbBlockTableRecord> block(id);
            if (!block || !block->isLayout())
                return;
            for (const XoDbObjectId entity : block->entityIds()) {
                members.emplace_back();
                members.back().entity = entity;
            }
        });
        take(std::move(members), 0);
    } else if (method == L"W" || method == L"C" || method == L"B") {
        // Too few or too many points fail the call in the same way as an unknown method.
        if (points.size() != 2)
            return false;
        // B is treated as a crossing window, just like C.
        const bool crossing = method != L"W";
        take(fromHits(m_engine.window(points[0], points[1], crossing, parts), crossing ? How::Crossing : How::Window,
                      parts),
             flags);
    } else if (method == L"WP" || method == L"CP") {
        const bool crossing = method == L"CP";
        take(fromHits(m_engine.polygon(points, crossing), crossing ? How::Crossing : How::Window, false), 0);
    } else if (method == L"F") {
        take(fromHits(m_engine.fence(points), How::Fence, false), 0);
    } else {
        return false;
    }
    return true;
}

void Selecting::addAtPoint() {
    // The caller must make sure that the request has a point.
    const XoGePoint3d point = worldPoints().front();
    const std::vector<XoGsHit> hits = m_engine.at(point, m_engine.pickAperture());
    // Only a pick at an empty place is a miss. An object that is hit but then refused by a filter
    // leaves this false, so the caller of xoedSSGet finds a different error number.
    m_hasMissed = hits.empty();
    if (!hits.empty())
        take(fromHits({hits.front()}, XoEdSelected::How::Pick, m_options.isNested),
             XoEdSSGetFilter::kSinglePick | (m_options.isNested ? XoEdSSGetFilter::kNested : 0));
}

std::wstring Selecting::prompt() const {
    if (!m_options.hasPrompts)
        return m_isRemoving ? L"\nRemove objects: " : L"\nSelect objects: ";
    return m_isRemoving ? m_request.removePrompt : m_request.addPrompt;
}

// The result says whether anything was offered, not whether anything was accepted. An object that
// was hit but refused by the filters still returns true, and so ends a selection that takes just
// one batch.
bool Selecting::batch(std::vector<XoEdSelected> members, int flags) {
    if (members.empty()) {
        xoedGuide(xoFormat(L"0 found, %d total", m_members.size()));
        return false;
    }
    const size_t before = m_members.size();
    if (m_isRemoving) {
        drop(members, flags);
        xoutPrintf(L"\n%d found, %d total", before - m_members.size(), m_members.size());
        return true;
    }
    // Counts each object once and omits those that are already selected, so they aren't reported
    // as left out. If A is selected, and a window hits A, B and C with C on a refused layer, two
    // are offered and one is taken: "1 found" and "1 left out".
    std::unordered_set<XoDbObjectId> offered;
    for (const XoEdSelected& member : members)
        if (!m_ids.contains(member.entity))
            offered.insert(member.entity);
    take(std::move(members), flags);
    const size_t taken = m_members.size() - before;
    xoutPrintf(L"\n%d found, %d total", taken, m_members.size());
    // If duplicates are kept, more can be taken than were offered here. The comparison also keeps
    // the unsigned subtraction from wrapping around.
    if (offered.size() > taken)  // some lie on locked layers, or are of other kinds
        xoutPrintf(L", %d left out", offered.size() - taken);
    return true;
}

bool Selecting::pick(const XoEdInputWait& wait) {
    if (wait.hits().empty()) {
        xoedGuide(kXoEdMissedPick);
        return false;
    }
    auto members = fromHits({wait.hits().front()}, XoEdSelected::How::Pick, m_options.isNested);
    // Records where the cursor was, in place of the point that came with the hit.
    members.front().point = wait.input().rawPoint();
    return batch(std::move(members),
                 XoEdSSGetFilter::kSinglePick | (m_options.isNested ? XoEdSSGetFilter::kNested : 0));
}

// If `crossing` is empty, a window that was drawn to the left is a crossing window.
bool Selecting::window(const XoGePoint3d& from, const XoGePoint3d& to, std::optional<bool> crossing) {
    if (!crossing) {
        const XoGeMatrix3d display = XoGsViewState::current(m_document->database()).worldToDisplay();
        // Compared in display coordinates, so left means left on the screen in any view. A drag
        // from x = 300 to x = 120 is a crossing window.
        crossing = (display * to).x < (display * from).x;
        // Only a drawn window is checked here, since its kind has just become known. For a typed
        // method takeText() has already checked this.
        if (!m_options.takes(*crossing ? L"C" : L"W")) {
            xoutPrint(L"\nThis way of selecting is not available here.");
            return false;
        }
    }
    // Stored before the search, so a window that hits nothing is remembered too.
    XoEdSelectionSets::instance().setLastWindow(m_document, {from, to});
    const bool parts = m_options.isNested || m_document->inputPointManager()->subentityWindowSelection();
    return batch(fromHits(m_engine.window(from, to, *crossing, parts),
                          *crossing ? XoEdSelected::How::Crossing : XoEdSelected::How::Window, parts),
                 parts ? XoEdSSGetFilter::kNested : 0);
}

Selecting::Typed Selecting::askWindow(XoEdInputWait& wait, bool crossing) {
    XoGePoint3d corners[2];
    // The index advances only when a point arrives, so after other text the same corner is asked
    // for again.
    for (int i = 0; i < 2;) {
        wait.prompt(i == 0 ? L"\nSpecify first corner: " : L"\nSpecify opposite corner: ");
        XoEdEvent event = wait.next();
        while (event == XoEdEvent::Move)
            event = wait.next();
        if (event == XoEdEvent::Text) {
            xoedCommandRunner().answerRefused(wait.text());
            xoutPrintf(L"\n%s", kXoEdPointForms);
            continue;
        }
        // Cancelling here cancels the whole selection, while an empty input only returns to the
        // selection prompt.
        if (event != XoEdEvent::Point)
            return event == XoEdEvent::Cancel ? Typed::Cancelled : Typed::Nothing;
        corners[i++] = wait.input().computedPoint();
    }
    return window(corners[0], corners[1], crossing) ? Typed::Batch : Typed::Nothing;
}

bool Selecting::endsSelection(resbuf* answer) {
    const XoResbufPtr list(answer);
    // A callback ends the selection by returning a list of exactly one short integer, -1. Any
    // other answer, including null, lets it go on.
    return list && list->type == XoRb::Short && list->int16 == -1 && !list->next;
}

Selecting::Typed Selecting::takeText(XoEdInputWait& wait) {
    const std::wstring text = wait.text();
    // The keywords of the request come first, so a keyword "W" hides the window method. Then come
    // the built-in methods, then the other callback, and only text that none of them takes is
    // refused.
    if (m_options.hasKeywords && *keywordCallback) {
        const XoEdKeywords keywords(m_request.keywords.c_str());
        if (const int number = keywords.match(text))
            return endsSelection((*keywordCallback)(keywords.globalName(number).c_str())) ? Typed::Ends
                                                                                          : Typed::Nothing;
    }

    static constexpr struct {
        // An empty method marks a switch between adding and removing. "All" has no letter because
        // "A" means "Add"; the empty letter never matches, as empty text is skipped below.
        const wchar_t *name, *letter, *method;
    } kWays[] = {{L"Window", L"W", L"W"}, {L"Crossing", L"C", L"C"}, {L"Last", L"L", L"L"}, {L"Previous", L"P", L"P"},
                 {L"All", L"", L"A"},     {L"Remove", L"R", L""},    {L"Add", L"A", L""}};
    // "_Window" and "Window" are the same here, and a lone underscore leaves nothing to match.
    const std::wstring_view typed = std::wstring_view(text).substr(text.starts_with(L'_') ? 1 : 0);
    for (const auto& way : kWays) {
        if (typed.empty() || !(xoEqualNoCase(typed, way.name) || xoEqualNoCase(typed, way.letter)))
            continue;
        const std::wstring method = way.method;
        if (method.empty()) {
            m_isRemoving = *way.letter == L'R';
            return Typed::Nothing;
        }
        // Leaves the loop rather than the function, so the other callback can still handle a
        // method that is not available. Without one, the text is refused below.
        if (!m_options.takes(way.method))
            break;
        if (method == L"W" || method == L"C")
            return askWindow(wait, method == L"C");
        // The hits stay empty for P, whose members come from the previous selection instead.
        const auto hits = method == L"L" ? m_engine.last() : method == L"A" ? m_engine.all() : std::vector<XoGsHit>();
        return batch(method == L"P" ? XoEdSelectionSets::instance().previous(m_document)
                                    : fromHits(hits, XoEdSelected::How::Other, false),
                     0)
                   ? Typed::Batch
                   : Typed::Nothing;
    }
    if (m_options.takesOther && *otherCallback)
        return endsSelection((*otherCallback)(text.c_str())) ? Typed::Ends : Typed::Nothing;
    std::wstring methods;
    // The message names only what would work now: the two switches and the methods that the
    // options allow.
    for (const auto& way : kWays)
        if (!*way.method || m_options.takes(way.method))
            methods += (methods.empty() ? L"" : L", ") + std::wstring(way.name);
    xoedCommandRunner().answerRefused(text);
    xoutPrintf(L"\nThis is not a selection method. There are: %s.", methods);
    return Typed::Nothing;
}

std::vector<XoEdSelected> asMembers(const XoDbObjectIdArray& entities) {
    std::vector<XoEdSelected> members(entities.size());
    for (size_t i = 0; i < members.size(); ++i)
        members[i].entity = entities[i];
    return members;
}

// Returns the object or the members of the selection set that a script passed as input.
std::vector<XoEdSelected> membersOf(const XoEdInputItem& item) {
    if (item.isSelectionSet) {
        // An unknown name gives an empty list, which is reported as nothing found.
        const std::vector<XoEdSelected>* const members = XoEdSelectionSets::instance().members(item.name);
        return members ? *members : std::vector<XoEdSelected>();
    }
    XoDbObjectId entity;
    xodbGetObjectId(entity, item.name);
    return asMembers({entity});
}

int Selecting::ask() {
    // Must be set before the initial objects are added, or they would not be highlighted.
    m_isInteractive = true;
    XoEdWaitRules rules;
    rules.alwaysPicks = rules.takesWindows = rules.takesObjects = true;
    rules.snaps = false;
    XoEdInputWait wait(m_document, rules);
    // Declared after the wait, to which it keeps a reference, so it is destroyed first.
    XoEdRollover rollover(wait);
    // Every way out of this function leads back to xoedSSGet, which sends the matching
    // endSelection.
    m_document->inputPointManager()->notifyContext(
        [&](XoEdInputContextReactor& reactor) { reactor.beginSelection(m_request.mode.c_str()); });
    if (!m_request.initial.empty())
        batch(asMembers(m_request.initial), 0);
    wait.prompt(prompt());
    for (;;) {
        bool isBatch = false;
        switch (wait.next()) {
            case XoEdEvent::Move:
                rollover.update();
                // Continues without a new prompt; otherwise each move of the cursor would print
                // one.
                continue;
            case XoEdEvent::Cancel:
                return XoResult::Cancel;
            case XoEdEvent::Modeless:
                return XoResult::Modeless;
            case XoEdEvent::Empty:
                // The set may be empty here. xoedSSGet turns that into an error.
                return XoResult::Normal;
            case XoEdEvent::Tab:
                continue;
            case XoEdEvent::Window:
                isBatch = window(wait.windowCorner(0), wait.windowCorner(1), {});
                break;
            case XoEdEvent::Point:
                // If single picks are refused, the click isn't evaluated at all, and in a
                // selection that ends at once it counts as a miss.
                isBatch = m_options.takes(L".") && pick(wait);
                if (!isBatch && m_options.endsAtOnce) {
                    m_hasMissed = true;
                    return XoResult::Normal;
                }
                break;
            case XoEdEvent::Objects:
                isBatch = batch(membersOf(wait.item()), 0);
                break;
            case XoEdEvent::Text:
                switch (takeText(wait)) {
                    case Typed::Nothing:
                        break;
                    case Typed::Batch:
                        isBatch = true;
                        break;
                    case Typed::Ends:
                        // The objects selected so far are given up, and no error number is stored,
                        // because that happens only for an empty normal result.
                        return XoResult::Error;
                    case Typed::Cancelled:
                        return XoResult::Cancel;
                }
                break;
        }
        // One batch is enough with this option. A window or method that found nothing doesn't
        // count, so the prompt is repeated.
        if (isBatch && m_options.endsAtOnce)
            return XoResult::Normal;
        wait.prompt(prompt());
    }
}

// Returns whether the running command must get the pickfirst set. It gets the set only once.
bool usesPickfirst(const XoApDocument* document) {
    const XoEdSelectionSets& sets = XoEdSelectionSets::instance();
    const auto* const frame = xoedCommandRunner().innermostCommand(document);
    // All conditions must hold: the innermost command declares that it uses the set, has not yet
    // taken it, the set isn't empty, and the user's setting, on by default, permits it.
    return frame && frame->command && (frame->command->flags() & XoEdCommandFlag::UsePickfirst) &&
           !sets.hasTakenPickfirst(document) && !sets.pickfirst(document).empty() &&
           XoRxVariablesDictionary::theDictionary()->getInt16(L"PICKFIRST", 1) != 0;
}

}  // namespace

XoEdSelectionCallback xoedSSSetKeywordCallback(XoEdSelectionCallback callback) {
    // Returns the former callback, so that the caller can put it back afterwards.
    return std::exchange(*keywordCallback, callback);
}
XoEdSelectionCallback xoedSSSetOtherCallback(XoEdSelectionCallback callback) {
    return std::exchange(*otherCallback, callback);
}

int xoedSSGet(const XoEdSelectionRequest& request, XoEdSetName& out) {
    XoApDocument* const document = xoapCurrentDocument();
    if (!document)
        return XoResult::Error;
    const std::wstring mode = request.mode.starts_with(L'_') ? request.mode.substr(1) : request.mode;
    // A letter at the start names a method that needs no user, such as "X" or "_W". Anything else,
    // such as ":S" or "-A", is a list of options for the prompt.
    const bool isFixed = !mode.empty() && std::iswalpha(mode.front());
    const Options options(isFixed ? std::wstring_view() : std::wstring_view(mode));
    Selecting selecting(document, request, options);

    int result = XoResult::Normal;
    bool wasPickfirst = false;
    if (isFixed) {
        if (!selecting.addFixed(xoUpper(mode)))
            return XoResult::Error;
    } else if (request.points.size() == 1) {
        selecting.addAtPoint();
    } else if (request.mode.empty() && usesPickfirst(document)) {
        // Reached only with a completely empty mode, so any option makes the command ask even if
        // objects were selected beforehand.
        selecting.addPickfirst();
        wasPickfirst = true;
    }
    // If the filters refuse everything in the pickfirst set, the user is asked after all. A
    // request that gives points never prompts, even if nothing was found there.
    const bool isAsking = !isFixed && request.points.empty() && selecting.members().empty();
    if (isAsking)
        result = selecting.ask();
    const std::vector<XoEdSelected>& members = selecting.members();
    if (result == XoResult::Normal && members.empty()) {
        // Lets the caller tell a click at an empty place from a selection that just stayed empty.
        xoedStoreErrorNumber(selecting.hasMissed() ? XoEdErrorNumber::Missed : XoEdErrorNumber::NothingGiven, document);
        result = XoResult::Error;
    }
    // Comes after the check for an empty set, so that the reactors get the same result as the
    // caller.
    if (isAsking) {
        xoedCommandRunner().questionAnswered(result == XoResult::Cancel);
        XoDbObjectIdArray ids;
        for (const XoEdSelected& member : members)
            ids.append(member.entity);
        document->inputPointManager()->notifyContext(
            [&](XoEdInputContextReactor& reactor) { reactor.endSelection(result, ids); });
    }
    // The output name is written only on success; after an error or a cancellation it keeps its
    // old value.
    if (result == XoResult::Normal) {
        XoEdSelectionSets& sets = XoEdSelectionSets::instance();
        sets.finishSelection(document, members, wasPickfirst);
        out = sets.make(members);
    }
    return result;
}

int xoedSSGet(const wchar_t* mode, const resbuf* filter, XoEdSetName& out) {
    XoEdSelectionRequest request;
    // A null mode means the same as an empty one: use the pickfirst set if the command may have
    // it, or else ask.
    request.mode = mode ? mode : L"";
    request.filter = filter;
    return xoedSSGet(request, out);
}

int xoedSSGet(const wchar_t* mode, const XoGePoint3d& first, const XoGePoint3d& second, const resbuf* filter,
              XoEdSetName& out) {
    XoEdSelectionRequest request;
    request.mode = mode ? mode : L"";
    // These serve W, C and B, which need exactly two points. They are in the UCS.
    request.points = {first, second};
    request.filter = filter;
    return xoedSSGet(request, out);
}
