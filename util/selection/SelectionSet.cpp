#include "util/selection/SelectionSet.h"

#include "base/app/VariableNames.h"
#include "host/ap/DocumentManager.h"
#include "host/db/OpenObject.h"
#include "host/db/entities/Entity.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/input/InputPoint.h"
#include "util/documents/SysVarStack.h"
#include "util/selection/Pickfirst.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t* kLetters[] = {L"W", L"L", L"C", L"B", L"A", L"F", L"WP", L"CP", L"G", L"A", L"M", L"P", L"#"};

bool isOneOf(int kind, std::initializer_list<int> kinds) {
    return std::find(kinds.begin(), kinds.end(), kind) != kinds.end();
}
bool isCoveredByNumber(int kind) {
    using Method = ZelVoloSelSet::Method;
    return isOneOf(kind, {Method::Last, Method::All, Method::Group, Method::Previous});
}

ErrorStatus statusOf(int hostResult) {
    return hostResult == XoResult::Normal ? ErrorStatus::Ok : ErrorStatus::NotDone;
}

// The host keeps one pair of callbacks for all selections.
class CallbackScope {
public:
    CallbackScope(XoEdSelectionCallback keyword, XoEdSelectionCallback other)
        : m_keyword(xoedSSSetKeywordCallback(nullptr)), m_other(xoedSSSetOtherCallback(nullptr)) {
        xoedSSSetKeywordCallback(keyword ? keyword : m_keyword);
        xoedSSSetOtherCallback(other ? other : m_other);
    }
    ~CallbackScope() {
        xoedSSSetKeywordCallback(m_keyword);
        xoedSSSetOtherCallback(m_other);
    }
    CallbackScope(const CallbackScope&) = delete;
    CallbackScope& operator=(const CallbackScope&) = delete;

private:
    XoEdSelectionCallback m_keyword, m_other;
};

}  // namespace

ErrorStatus Zelu::selectionMethodString(int kind, ZelRmCString& letters) {
    const bool isKnown = kind >= 0 && kind < static_cast<int>(std::size(kLetters));
    letters = isKnown ? kLetters[kind] : L"";
    return isKnown ? ErrorStatus::Ok : ErrorStatus::InvalidInput;
}

ZelVoloSelSet::~ZelVoloSelSet() {
    free();
}

void ZelVoloSelSet::free() {
    if (m_name != XoEdSetName{})
        xoedSSFree(m_name);
    m_name = {};
}

ErrorStatus ZelVoloSelSet::makeEmpty() {
    free();
    return xoedSSAdd(nullptr, nullptr, m_name) == XoResult::Normal ? ErrorStatus::Ok : ErrorStatus::NotApplicable;
}

void ZelVoloSelSet::setSingle(bool on, bool withLast) {
    m_single = on;
    m_singleWithLast = withLast;
}

void ZelVoloSelSet::setKeywordCallback(const wchar_t* keywords, XoEdSelectionCallback callback) {
    m_keywords = keywords;
    m_keywordCallback = callback;
}

bool ZelVoloSelSet::allowMethod(int kind) {
    const bool isKnown = addMethod(m_allowed, kind, true);
    if (isKnown)
        m_refused.clear();
    return isKnown;
}

bool ZelVoloSelSet::refuseMethod(int kind) {
    const bool isKnown = addMethod(m_refused, kind, false);
    if (isKnown)
        m_allowed.clear();
    return isKnown;
}

bool ZelVoloSelSet::addMethod(std::vector<ZelRmCString>& methods, int kind, bool isAllowedList) {
    const auto has = [&methods](const ZelRmCString& letters) {
        return std::find(methods.begin(), methods.end(), letters) != methods.end();
    };
    ZelRmCString letters;
    if (Zelu::selectionMethodString(kind, letters) != ErrorStatus::Ok)
        return false;
    if (isCoveredByNumber(kind) && has(kLetters[Number]))
        return true;
    if (isAllowedList && isOneOf(kind, {Fence, Multiple, Number}))
        return true;
    if (!has(letters))
        methods.push_back(letters);
    if (kind == Number)
        std::erase_if(methods, [](const ZelRmCString& present) {
            return std::any_of(std::begin(kLetters), std::end(kLetters), [&present](const wchar_t* const& covered) {
                return isCoveredByNumber(static_cast<int>(&covered - kLetters)) && present.equalsNoCase(covered);
            });
        });
    return true;
}

ZelRmCString ZelVoloSelSet::modeString(bool withPrompts) const {
    std::wstring mode = L"_";
    for (const ZelRmCString& method : m_refused.empty() ? m_allowed : m_refused)
        mode += (m_refused.empty() ? L"+" : L"-") + method;
    const struct {
        bool isOn;
        const wchar_t* text;
    } options[] = {
        {m_single && m_singleWithLast, L"+L"},
        {m_single, L"+.:S"},
        {withPrompts, L":$"},
        {m_duplicates, L":D"},
        {m_everything, L":E"},
        {m_optionL, L":L"},
        {m_optionC, L":C"},
        {m_optionP, L":P"},
        {m_optionR, L":r"},
        {m_optionN, L":N"},
        {m_optionT, L":T"},
        {m_keywordCallback != nullptr, L":K"},
        {m_otherCallback != nullptr, L":?"},
    };
    for (const auto& option : options)
        if (option.isOn)
            mode += option.text;
    return mode;
}

ZelVoloSelSet::Status ZelVoloSelSet::ask(XoEdSelectionRequest& request, const resbuf* filter) {
    free();
    request.filter = filter;
    request.initial = std::exchange(m_initial, {});
    if (m_keywordCallback)
        request.keywords = m_keywords;
    const CallbackScope callbacks(m_keywordCallback, m_otherCallback);
    ZelPreSelectionHelper preselection(xoapDocManager()->curDocument());
    preselection.prepare(m_preselected);
    return setResult(xoedSSGet(request, m_name));
}

ZelVoloSelSet::Status ZelVoloSelSet::select(const resbuf* filter) {
    XoEdSelectionRequest request;
    request.mode = modeString(false);
    return ask(request, filter);
}

ZelVoloSelSet::Status ZelVoloSelSet::selectWithPrompts(const wchar_t* add, const wchar_t* remove,
                                                       const resbuf* filter) {
    XoEdSelectionRequest request;
    request.mode = modeString(true);
    request.addPrompt = add ? ZelRmCString(add) : zelText(ZelSelectionText::AddPrompt);
    request.removePrompt = remove ? ZelRmCString(remove) : zelText(ZelSelectionText::RemovePrompt);
    return ask(request, filter);
}

ZelVoloSelSet::Status ZelVoloSelSet::selectAtPoint(const XoGePoint3d& point, const resbuf* filter) {
    return selectBy(modeString(false).c_str(), {point}, filter);
}

ZelVoloSelSet::Status ZelVoloSelSet::selectBy(const wchar_t* mode, const std::vector<XoGePoint3d>& points,
                                              const resbuf* filter) {
    free();
    XoEdSelectionRequest request;
    request.mode = mode;
    request.points = points;
    request.filter = filter;
    return setResult(xoedSSGet(request, m_name));
}

ZelVoloSelSet::Status ZelVoloSelSet::selectWindow(const XoGePoint3d& first, const XoGePoint3d& second,
                                                  const resbuf* filter) {
    return selectBy(L"_W", {first, second}, filter);
}
ZelVoloSelSet::Status ZelVoloSelSet::selectCrossing(const XoGePoint3d& first, const XoGePoint3d& second,
                                                    const resbuf* filter) {
    return selectBy(L"_C", {first, second}, filter);
}
ZelVoloSelSet::Status ZelVoloSelSet::selectBox(const XoGePoint3d& first, const XoGePoint3d& second,
                                               const resbuf* filter) {
    return selectBy(L"_B", {first, second}, filter);
}

ZelVoloSelSet::Status ZelVoloSelSet::selectByChain(const wchar_t* mode, const XoArray<XoGePoint3d>& points,
                                                   const resbuf* filter) {
    if (!points.isEmpty())
        return selectBy(mode, points, filter);
    free();
    return m_status = Cancelled;
}
ZelVoloSelSet::Status ZelVoloSelSet::selectWindowPolygon(const XoArray<XoGePoint3d>& points, const resbuf* filter) {
    return selectByChain(L"_WP", points, filter);
}
ZelVoloSelSet::Status ZelVoloSelSet::selectCrossingPolygon(const XoArray<XoGePoint3d>& points, const resbuf* filter) {
    return selectByChain(L"_CP", points, filter);
}
ZelVoloSelSet::Status ZelVoloSelSet::selectFence(const XoArray<XoGePoint3d>& points, const resbuf* filter) {
    return selectByChain(L"_F", points, filter);
}

ZelVoloSelSet::Status ZelVoloSelSet::setResult(int hostResult) {
    switch (hostResult) {
        case XoResult::Normal:
            return m_status = Normal;
        case XoResult::Cancel:
            return m_status = Cancelled;
        case XoResult::Modeless:
            return m_status = Modeless;
        case XoResult::Rejected:
            return m_status = Rejected;
        case XoResult::Error:
            if (!m_emptyIsNone)
                return m_status = Error;
            break;
    }
    makeEmpty();
    return m_status = None;
}

bool ZelVoloSelSet::measure(int32_t& length) const {
    const bool isMeasured = xoedSSLength(m_name, length) == XoResult::Normal;
    if (!isMeasured)
        zelPrint(ZelSelectionText::Unreadable);
    return isMeasured;
}

int ZelVoloSelSet::length() const {
    int32_t length = 0;
    measure(length);
    return length;
}

ErrorStatus ZelVoloSelSet::objectIds(XoDbObjectIdArray& ids) const {
    int32_t length = 0;
    if (!measure(length))
        return ErrorStatus::NotDone;
    for (int32_t i = 0; i < length; ++i) {
        XoDbEntityName entity;
        XoDbObjectId id;
        if (xoedSSName(m_name, i, entity) == XoResult::Normal && xodbGetObjectId(id, entity) == ErrorStatus::Ok)
            ids.append(id);
    }
    return ErrorStatus::Ok;
}

ErrorStatus ZelVoloSelSet::add(const XoDbEntityName& entity) {
    return statusOf(xoedSSAdd(&entity, &m_name, m_name));
}
ErrorStatus ZelVoloSelSet::remove(const XoDbEntityName& entity) {
    return statusOf(xoedSSRemove(entity, m_name));
}
bool ZelVoloSelSet::isMember(const XoDbEntityName& entity) const {
    return xoedSSHas(entity, m_name) == XoResult::Normal;
}

ErrorStatus ZelVoloSelSet::addInitial(XoDbObjectId id) {
    if (id.isErased() || !id.runtimeClass()->isDerivedFrom(XoDbEntity::desc()))
        return ErrorStatus::InvalidInput;
    m_initial.append(id);
    return ErrorStatus::Ok;
}

ErrorStatus ZelVoloSelSet::add(XoDbObjectId id) {
    XoDbEntityName entity;
    const ErrorStatus status = xodbGetEntityName(entity, id);
    return status == ErrorStatus::Ok ? add(entity) : status;
}
ErrorStatus ZelVoloSelSet::remove(XoDbObjectId id) {
    XoDbEntityName entity;
    const ErrorStatus status = xodbGetEntityName(entity, id);
    return status == ErrorStatus::Ok ? remove(entity) : status;
}
bool ZelVoloSelSet::isMember(XoDbObjectId id) const {
    XoDbEntityName entity;
    return xodbGetEntityName(entity, id) == ErrorStatus::Ok && isMember(entity);
}

bool ZelVoloSelSet::subentityMarker(int index, XoDbObjectId& id, int32_t& marker) const {
    resbuf* list = nullptr;
    if (xoedSSNameX(list, m_name, index) != XoResult::Normal)
        return false;
    const XoResbufPtr description(list);
    const resbuf* entity = description.get();
    for (int i = 0; i < 2 && entity; ++i)
        entity = entity->next;
    XoDbObjectId found;
    if (!entity || !entity->next || xodbGetObjectId(found, entity->name) != ErrorStatus::Ok)
        return false;
    id = found;
    marker = entity->next->int16;
    return true;
}

ZelPreSelectionHelper::~ZelPreSelectionHelper() {
    if (!m_isInstalled || !xoapDocManager()->isOpen(m_document))
        return;
    m_document->inputPointManager()->removeInputContextReactor(this);
    removeSSgetFilterInputContextReactor(m_document, this);
}

void ZelPreSelectionHelper::prepare(const XoDbObjectIdArray& ids) {
    if (ids.isEmpty())
        return;
    // Selecting the objects once makes them the "previous" selection, which beginSelection then requests.
    Zelu::setPickfirstAndGrips(ids);
    ZelVoloSelSet().selectImplied();
    xoedSSSetFirst(nullptr, nullptr);
    m_document->inputPointManager()->addInputContextReactor(this);
    addSSgetFilterInputContextReactor(m_document, this);
    m_isInstalled = m_isPending = true;
}

void ZelPreSelectionHelper::beginSelection(const wchar_t*) {
    if (!m_isInstalled || !std::exchange(m_isPending, false))
        return;
    int activity = 0;
    const bool isKnown = Zelu::getSysVar(Zel::Variable::kCommandActivity, activity) == ErrorStatus::Ok;
    if (!isKnown || !(activity & (XoEdActivity::Script | XoEdActivity::Lisp)))
        xoapDocManager()->executeString(m_document, L"_P\n", true, false, false);
}
