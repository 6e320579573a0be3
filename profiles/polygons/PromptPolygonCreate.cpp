#include "profiles/polygons/PromptPolygonCreate.h"

#include "app/CoreApp.h"
#include "app/Entry.h"
#include "base/automation/ObjectCopy.h"
#include "base/automation/Palette.h"
#include "base/data/Access.h"
#include "base/profiles/PolygonStyle.h"
#include "base/session/RegDefs.h"
#include "base/units/Ucs.h"
#include "host/ap/Document.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "ui/prompts/PrEntity.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/documents/DocLockWrite.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

enum Message : int32_t {
    kTakeOverStyle = 8959,
    kNoOutline = 9185,
    kRepeatedPoint = 10259,
    kNotMade = 10260,
    kAskNext = 10531,
    kAskNextOrClose = 10532,
    kAskFirst = 10533,
    kPickPattern = 10620
};

enum Keyword : int { kStyle, kMatch, kUndo, kClose };
constexpr struct {
    const wchar_t* globalName;
    int32_t localName, displayText;
} kKeywords[] = {{L"Style", 10151, 9717}, {L"Match", 10139, 9704}, {L"Undo", 10153, 9719}, {L"Close", 10032, 9598}};

constexpr const wchar_t* kStyleName = L"StyleName";

// Of three vertices that follow each other, with the first vertex of all as origin. None when they lie in line.
std::optional<XoGePlane> planeAt(const XoArray<XoGePoint3d>& vertices, int first) {
    const XoGeVector3d u = vertices[first + 1] - vertices[first], w = vertices[first + 2] - vertices[first + 1];
    if (u.isZeroLength() || w.isZeroLength() || u.isParallelTo(w))
        return std::nullopt;
    return XoGePlane(vertices.front(), u, w);
}

// Far from the origin a tilted plane can't be told more exactly.
bool liesIn(const XoGePlane& plane, const XoGePoint3d& point) {
    constexpr double kExactness = 1e-9;
    return plane.isOn(point, {std::max(XoGeContext::gTol.equalPoint, kExactness * point.asVector().length())});
}

}  // namespace

ZelUiPromptPolygonCreateEx::ZelUiPromptPolygonCreateEx()
    : ZelUiPromptCreateStyleBasedEx(ZelDbPolygonStyle::kDictionary, ZelDbPolygonStyle::desc()),
      m_keywords(kZelCoreName),
      m_ucsNormal(Zel::ucsNormal()) {
    for (const auto& keyword : kKeywords)
        m_keywords.addKeyword(keyword.localName, keyword.globalName, keyword.displayText);
}

ZelUiPromptPolygonCreateEx::~ZelUiPromptPolygonCreateEx() {
    clear();
}

// --- The drag ---

void ZelUiPromptPolygonCreateEx::doDrag() {
    for (bool isDone = false; !isDone;) {
        preparePrompt();
        const int32_t met = drag();
        if (met == kNormal)
            takeVertex(m_cursor);
        else if (met > 0)
            isDone = obeyKeyword(met);
        else
            isDone = met == kCancel || met == kEmpty;
        if (met == kEmpty && canClose())
            close();
    }
    clear();
}

void ZelUiPromptPolygonCreateEx::preparePrompt() {
    m_keywords.enable(m_vertices.length() >= 2, kUndo, kUndo);
    m_keywords.enable(canClose(), kClose, kClose);
    m_keywords.setDefault(canClose() ? kClose : -1);

    const Message message = m_vertices.isEmpty() ? kAskFirst : canClose() ? kAskNextOrClose : kAskNext;
    ZelRmCString defaultName, defaultText;
    const ZelRmCString list = m_keywords.displayListWithDefault(defaultName, defaultText, true);
    const std::wstring text = xoFormat(zelText(message), list, defaultText);
    setDispPrompt(xoFormat(L"\n%s: ", text).c_str());
}

int32_t ZelUiPromptPolygonCreateEx::sampler() {
    setKeywordList(m_keywords.initGetString().c_str());
    const bool isFirst = m_vertices.isEmpty();
    setUserInputControls(kEmptyAccepted | k3d | kBlankEnds | (isFirst ? 0u : uint32_t{kOrtho}));
    constexpr int32_t kRubberBand = 2;
    if (!isFirst)
        setSpecialCursorType(kRubberBand);
    XoGePoint3d point;
    const int32_t met = isFirst ? acquirePoint(point) : acquirePoint(point, m_vertices.back());
    if (met != kNormal)
        return met;
    const bool hasMoved = !point.isEqualTo(m_cursor);
    m_cursor = point;
    return hasMoved ? kNormal : kNoChange;
}

// The palette shows where the polygon begins and how its first edge turns.
bool ZelUiPromptPolygonCreateEx::update() {
    const auto polygon = object();
    if (!polygon)
        return false;
    if (m_vertices.isEmpty()) {
        polygon->setLocation(m_cursor);
        reportChange(ZelProperty::kLocation);
    } else if (m_vertices.length() == 1 && !m_cursor.isEqualTo(m_vertices[0])) {
        const XoGeVector3d edge = m_cursor - m_vertices[0];
        polygon->setRotation(XoGeContext::gOrthoVector(m_ucsNormal).angleTo(edge, m_ucsNormal));
        reportChange(ZelProperty::kRotation);
    }
    return true;
}

bool ZelUiPromptPolygonCreateEx::obeyKeyword(int number) {
    int keyword = -1;
    if (!m_keywords.findEnabled(number, keyword))
        return false;
    switch (keyword) {
        case kStyle:
            promptForStyleName(styleNames(), properties());
            break;
        case kMatch:
            matchStyle();
            break;
        case kUndo:
            undoVertex();
            break;
        case kClose:
            close();
            return true;
    }
    return false;
}

void ZelUiPromptPolygonCreateEx::matchStyle() {
    ZelUiPrEntity pick(zelText(kPickPattern).c_str(), nullptr);
    pick.addAllowedClass(ZelDbPolygon::desc());
    bool takesStyle = false;
    if (pick.go() != PromptResult::Value ||
        Zelu::getYesNo(zelText(kTakeOverStyle).c_str(), takesStyle, true) != PromptResult::Value || !takesStyle)
        return;
    const XoDbOpened<ZelDbPolygon> pattern(pick.objectId());
    if (const auto polygon = object(); polygon && pattern) {
        polygon->setStyleId(pattern->styleId());
        reportChange(ZelProperty::kStyleName);
    }
}

// --- Vertices ---

void ZelUiPromptPolygonCreateEx::takeVertex(const XoGePoint3d& point) {
    if (!m_vertices.isEmpty() && point.isEqualTo(m_vertices.back())) {
        zelPrint(kRepeatedPoint);
        return;
    }
    if (m_workPlane && !liesIn(*m_workPlane, point))
        return;
    m_vertices.append(point);
    updateWorkPlane();
    if (m_vertices.length() >= 2)
        showLastEdge();
}

void ZelUiPromptPolygonCreateEx::undoVertex() {
    m_vertices.pop_back();
    updateWorkPlane();
    eraseLastEdge();
}

void ZelUiPromptPolygonCreateEx::updateWorkPlane() {
    if (m_vertices.length() < 3)
        m_workPlane.reset();
    else if (!m_workPlane)
        m_workPlane = planeAt(m_vertices, m_vertices.length() - 3);
}

void ZelUiPromptPolygonCreateEx::clear() {
    m_vertices.clear();
    updateWorkPlane();
    while (!m_edgeLines.isEmpty())
        eraseLastEdge();
}

void ZelUiPromptPolygonCreateEx::showLastEdge() {
    auto line = std::make_unique<XoDbLine>(m_vertices[m_vertices.length() - 2], m_vertices.back());
    if (const auto polygon = object())
        line->setLayerId(polygon->layerId());
    // What can't be shown is noted all the same, so that each edge has its entry.
    m_edgeLines.append(XoDbObjectId());
    if (Zel::appendToCurrentSpace(line.get(), true) != ErrorStatus::Ok)
        return;
    XoDbLine* const shown = line.release();
    m_edgeLines.back() = shown->id();
    shown->close();
}

void ZelUiPromptPolygonCreateEx::eraseLastEdge() {
    // The palette, or another command, may have locked its layer.
    const XoDbOpened<XoDbLine> line(m_edgeLines.back(), XoDb::OpenMode::ForWrite, false, true);
    if (line)
        line->erase();
    m_edgeLines.pop_back();
}

// --- The polygon ---

void ZelUiPromptPolygonCreateEx::close() {
    XoArray<XoGePoint3d> outline = m_vertices;
    if (!outline.back().isEqualTo(outline.front()))
        outline.append(outline.front());
    bool isCounterClockwise = false;
    if (!ZelDbPolygon::isOutline(outline, m_ucsNormal, isCounterClockwise)) {
        zelPrint(kNoOutline);
        return;
    }
    if (!isCounterClockwise)
        std::reverse(outline.begin(), outline.end());  // begins and ends with the first click all the same
    if (place(outline) == ErrorStatus::Ok)
        loadSaveSettings(false);
    else
        zelPrint(kNotMade);
}

ErrorStatus ZelUiPromptPolygonCreateEx::place(const XoArray<XoGePoint3d>& outline) {
    ZelDocLockWrite access(document());
    if (const ErrorStatus status = access.lock(true); status != ErrorStatus::Ok)
        return status;
    const auto pattern = object();
    std::unique_ptr<ZelDbPolygon> polygon(pattern ? xoCast<ZelDbPolygon>(pattern->clone()) : nullptr);
    if (!polygon)
        return ErrorStatus::NullObject;

    std::optional<XoGePlane> plane;
    for (int i = 0; !plane && i + 2 < outline.length(); ++i)
        plane = planeAt(outline, i);
    if (!plane)
        return ErrorStatus::DegenerateGeometry;
    ErrorStatus status = polygon->setVertices(outline, *plane);
    if (status == ErrorStatus::Ok)
        status = Zel::appendToCurrentSpace(polygon.get(), true, document()->database());
    if (status != ErrorStatus::Ok)
        return status;
    ZelDbPolygon* const placed = polygon.release();
    const XoDbObjectId id = placed->id();
    placed->close();
    joinSurroundings(id);
    return ErrorStatus::Ok;
}

void ZelUiPromptPolygonCreateEx::joinSurroundings(XoDbObjectId polygon) {
    if (!sourceObjectId().isNull()) {
        XoComPtr<IZelObjectCopy> copier;
        CoCreateInstance(XoIds::kObjectCopyClass, 1, IZelObjectCopy::kIid, copier.receive());
        if (copier)
            copier->copyData(sourceObjectId(), polygon);
    }
    const XoDbOpened<XoDbLongTransaction> edit(xoapLongTransactionManagerPtr()->current(document()),
                                               XoDb::OpenMode::ForWrite);
    if (edit)
        edit->addToWorkSet(polygon);
}

// --- What the next run starts with ---

void ZelUiPromptPolygonCreateEx::snapshotSettings() {
    ZelUiPromptCreateStyleBasedEx::snapshotSettings();
    getStyleName(properties(), m_styleNameAtStart);
}

void ZelUiPromptPolygonCreateEx::loadSaveSettings(bool loads) {
    ZelUiPromptCreateStyleBasedEx::loadSaveSettings(loads);
    if (!document() || !document()->database())
        return;
    ZelRegDefsUi settings(document()->database(), zelCoreApp(), toolName());
    ZelRmCString name;
    getStyleName(properties(), name);
    if (loads)
        putStyleName(properties(), settings.getText(kStyleName, name.c_str()));
    else if (sourceObjectId().isNull() && name != m_styleNameAtStart)
        settings.setText(kStyleName, name.c_str());
}
