/*
 * Gathers the corners of a polygon in a loop of prompts and adds the polygon to the drawing once
 * its outline is closed. Each round of doDrag() fits the message and keywords to the number of
 * vertices, then takes the point that sampler() left in m_cursor or obeys a keyword. m_vertices,
 * m_workPlane and m_edgeLines change together: between rounds there is one line entry for each
 * finished edge. Closing checks and orients the outline, clones the object that the palette edits,
 * gives the clone the vertices and saves the style name.
 */
#include "profiles/polygons/PromptPolygonCreate.h"

#include "app/CoreApp.h"
#include "app/Entry.h"
#include "base/automation/Palette.h"
#include "base/data/Append.h"
#include "base/profiles/PolygonStyle.h"
#include "base/session/RegDefs.h"
#include "base/units/Ucs.h"
#include "host/ap/Document.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "profiles/polygons/PolygonTexts.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrEntity.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/documents/DocLockWrite.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using namespace ZelPolygon;

namespace {

enum Option : int { kStyle, kMatch, kUndo, kClose };  // Indices into kOptions.
// The rows must stay in the order of Option, because obeyKeyword() uses the index of a row as its
// case. A new row needs an enumerator at the same place and a case there.
constexpr Zelu::KeywordRow kOptions[] = {{L"Style", Keyword::kDrawStyle},
                                         {L"Match", Keyword::kMatch},
                                         {L"Undo", Keyword::kUndo},
                                         {L"Close", Keyword::kClose}};

constexpr const wchar_t* kStyleName = L"StyleName";

// Returns how far rounding may have moved a point; this grows with its distance from the origin.
double toleranceAt(const XoGePoint3d& point) {
    // At a distance of 1,000,000 from the origin this allows 0.001; near the origin equalPoint is
    // the larger value and applies.
    constexpr double kRelativeTolerance = 1e-9;
    return std::max(XoGeContext::gTol.equalPoint, kRelativeTolerance * point.asVector().length());
}

// Returns the plane of the last three vertices, with the first vertex as origin, or nothing if they are collinear.
std::optional<XoGePlane> planeOfLastCorner(const XoArray<XoGePoint3d>& vertices) {
    const int corner = vertices.length() - 2;
    // Needs at least three vertices, which updateWorkPlane() ensures.
    const XoGeVector3d before = vertices[corner] - vertices[corner - 1],
                       after = vertices[corner + 1] - vertices[corner];
    const double longer = std::max(before.length(), after.length());
    // The cross product divided by the longer edge is the distance by which the shorter edge
    // leaves the line of the longer one. Edges (10, 0) and (0, 5) give 50 / 10 = 5, a clear
    // corner. Comparing lengths rather than angles lets the tolerance be a distance.
    if (before.crossProduct(after).length() <= longer * toleranceAt(vertices[corner]))
        return std::nullopt;
    return XoGePlane(vertices.front(), before, after);
}

// Returns the plane that fits the outline, with the first vertex as origin and the first edge as X axis.
std::optional<XoGePlane> planeOfOutline(const XoArray<XoGePoint3d>& outline) {
    XoGePlane fitted;
    if (!XoGePlane::fit(outline, fitted))
        return std::nullopt;
    // The first edge may lie slightly outside the fitted plane. The two cross products remove that
    // part, so that the X axis is the edge's projection into the plane and both axes are
    // perpendicular to the normal.
    const XoGeVector3d yAxis = fitted.normal().crossProduct(outline[1] - outline[0]);
    return XoGePlane(outline.front(), yAxis.crossProduct(fitted.normal()), yAxis);
}

}  // namespace

ZelUiPromptPolygonCreateEx::ZelUiPromptPolygonCreateEx()
    : ZelUiPromptCreateStyleBasedEx(ZelDbPolygonStyle::kDictionary, ZelDbPolygonStyle::desc()),
      m_keywords(Zelu::keywordsOf(kOptions)),
      m_ucsNormal(Zel::ucsNormal()) {}

// Erases temporary lines that are still in the drawing. After a finished doDrag() the lists are
// empty and this does nothing.
ZelUiPromptPolygonCreateEx::~ZelUiPromptPolygonCreateEx() {
    clear();
}

// --- The drag ---

void ZelUiPromptPolygonCreateEx::doDrag() {
    for (bool isDone = false; !isDone;) {
        preparePrompt();
        const int32_t result = drag();
        if (result == kNormal)
            takeVertex(m_cursor);
        else if (result > 0)
            isDone = obeyKeyword(result);
        else
            isDone = result == kCancel || result == kEmpty;
        // Enter with fewer than three vertices ends the prompt without a polygon.
        if (result == kEmpty && canClose())
            doClose();
    }
    // Must follow doClose(), which still reads m_vertices.
    clear();
}

void ZelUiPromptPolygonCreateEx::preparePrompt() {
    // Undo needs two vertices because doUndo() also removes an edge line, and with a single vertex
    // there is none.
    m_keywords.enable(m_vertices.length() >= 2, kUndo, kUndo);
    m_keywords.enable(canClose(), kClose, kClose);
    m_keywords.setDefault(canClose() ? kClose : -1);

    const Text message = m_vertices.isEmpty() ? Text::AskFirst : canClose() ? Text::AskNextOrClose : Text::AskNext;
    ZelRmCString defaultName, defaultText;
    // Fills defaultText as well, so it must run before the message is put together.
    const ZelRmCString list = m_keywords.displayListWithDefault(defaultName, defaultText, true);
    const std::wstring text = xoFormat(zelText(message), list, defaultText);
    setDispPrompt(xoFormat(L"\n%s: ", text).c_str());
}

int32_t ZelUiPromptPolygonCreateEx::sampler() {
    setKeywordList(m_keywords.initGetString().c_str());
    const bool isFirst = m_vertices.isEmpty();
    // Ortho works relative to a previous point, so the first point is asked for without it.
    setUserInputControls(kEmptyAccepted | k3d | kBlankEnds | (isFirst ? 0u : uint32_t{kOrtho}));
    constexpr int32_t kRubberBand = 2;
    if (!isFirst)
        setSpecialCursorType(kRubberBand);
    XoGePoint3d point;
    const int32_t result = isFirst ? acquirePoint(point) : acquirePoint(point, m_vertices.back());
    if (result != kNormal)
        return result;
    // Must be compared before m_cursor is overwritten. An unmoved cursor is reported as kNoChange.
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
        // The condition above keeps out an edge of length zero, which has no direction to measure.
        const XoGeVector3d edge = m_cursor - m_vertices[0];
        // The angle is counted around the UCS normal. With reference direction (1, 0, 0) and
        // normal (0, 0, 1), an edge towards (0, 5, 0) gives a quarter turn.
        polygon->setRotation(XoGeContext::gOrthoVector(m_ucsNormal).angleTo(edge, m_ucsNormal));
        reportChange(ZelProperty::kRotation);
    }
    return true;
}

// Refuses to change the rotation, which the vertices determine.
HRESULT ZelUiPromptPolygonCreateEx::OnRequestEdit(int32_t propertyId) {
    // In COM's OnRequestEdit, S_FALSE rejects the change without being an error.
    return propertyId == ZelProperty::kRotation ? S_FALSE : ZelUiPromptCreateStyleBasedEx::OnRequestEdit(propertyId);
}

bool ZelUiPromptPolygonCreateEx::obeyKeyword(int number) {
    int keyword = -1;
    // A number that belongs to no enabled keyword is ignored and the drag goes on.
    if (!m_keywords.findEnabled(number, keyword))
        return false;
    switch (keyword) {
        case kStyle:
            doStyle();
            break;
        case kMatch:
            doMatch();
            break;
        case kUndo:
            doUndo();
            break;
        case kClose:
            doClose();
            return true;
    }
    return false;
}

void ZelUiPromptPolygonCreateEx::doStyle() {
    promptForStyleName(styleNames(), properties());
}

void ZelUiPromptPolygonCreateEx::doMatch() {
    ZelUiPrEntity pick(zelText(Text::PickPattern));
    pick.addAllowedClass(ZelDbPolygon::desc());
    bool takesStyle = false;
    if (pick.go() != PromptResult::Value ||
        Zelu::getYesNo(zelText(Text::TakeOverStyle).c_str(), takesStyle, true) != PromptResult::Value || !takesStyle)
        return;
    const XoDbOpened<ZelDbPolygon> pattern(pick.objectId());
    if (const auto polygon = object(); polygon && pattern) {
        // The style goes to the object that place() clones later, so the new polygon inherits it.
        polygon->setStyleId(pattern->styleId());
        reportChange(ZelProperty::kStyleName);
    }
}

// --- Vertices ---

void ZelUiPromptPolygonCreateEx::takeVertex(const XoGePoint3d& point) {
    // A repeated point would make an edge without length, from which planeOfLastCorner() could get
    // no direction.
    if (!m_vertices.isEmpty() && point.isEqualTo(m_vertices.back())) {
        zelPrint(Text::RepeatedPoint);
        return;
    }
    if (m_workPlane && !m_workPlane->isOn(point, {toleranceAt(point)}))
        return;
    // The plane is updated after the point is stored, since it is computed from the last three
    // entries. Showing the edge needs two entries.
    m_vertices.append(point);
    updateWorkPlane();
    if (m_vertices.length() >= 2)
        showLastEdge();
}

void ZelUiPromptPolygonCreateEx::doUndo() {
    // Relies on preparePrompt() having enabled Undo, which means at least two vertices and one
    // edge line.
    m_vertices.pop_back();
    updateWorkPlane();
    eraseLastEdge();
}

// While all vertices lie on one line the plane stays unset, and each new vertex is another chance
// to find it. After (0, 0), (5, 0) and (9, 0) there is none; (9, 4) then sets it.
void ZelUiPromptPolygonCreateEx::updateWorkPlane() {
    if (m_vertices.length() < 3)
        m_workPlane.reset();
    else if (!m_workPlane)
        m_workPlane = planeOfLastCorner(m_vertices);
}

void ZelUiPromptPolygonCreateEx::clear() {
    m_vertices.clear();
    updateWorkPlane();
    // Ends even if a line can't be erased, because eraseLastEdge() drops the entry in any case.
    while (!m_edgeLines.isEmpty())
        eraseLastEdge();
}

void ZelUiPromptPolygonCreateEx::showLastEdge() {
    auto line = std::make_unique<XoDbLine>(m_vertices[m_vertices.length() - 2], m_vertices.back());
    if (const auto polygon = object())
        line->setLayerId(polygon->layerId());
    // The status is ignored: an edge that can't be shown keeps a null id, so that each edge has its entry.
    XoDbObjectId id;
    Zel::appendToCurrentSpace(std::move(line), &id);
    m_edgeLines.append(id);
}

void ZelUiPromptPolygonCreateEx::eraseLastEdge() {
    // The palette, or another command, may have locked its layer.
    const XoDbOpened<XoDbLine> line(m_edgeLines.back(), XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
    // A null id, or a line that can't be opened, leaves nothing to erase; its entry still has to
    // go.
    if (line)
        line->erase();
    m_edgeLines.pop_back();
}

// --- The polygon ---

void ZelUiPromptPolygonCreateEx::doClose() {
    XoArray<XoGePoint3d> outline = m_vertices;
    // The outline is passed on closed, with its first point repeated at the end: three clicks give
    // four points. If the last click already met the first point, nothing is added.
    if (!outline.back().isEqualTo(outline.front()))
        outline.append(outline.front());
    bool isCounterClockwise = false;
    if (!ZelDbPolygon::isOutline(outline, m_ucsNormal, isCounterClockwise)) {
        zelPrintFailure(Text::NoOutline);
        return;
    }
    // This works because both ends are the same point: A, B, C, A becomes A, C, B, A.
    if (!isCounterClockwise)
        std::reverse(outline.begin(), outline.end());  // The first click remains the first vertex.
    if (place(outline) == ErrorStatus::Ok)
        loadSaveSettings(false);
    else
        zelPrintFailure(Text::NotMade);
}

ErrorStatus ZelUiPromptPolygonCreateEx::place(const XoArray<XoGePoint3d>& outline) {
    ZelDocLockWrite access(document());
    if (const ErrorStatus status = access.lock(true); status != ErrorStatus::Ok)
        return status;
    const auto pattern = object();
    // Works on a clone, so the palette's object stays as it is. Until addToDrawing() takes the
    // clone over, the unique_ptr deletes it on each early return.
    std::unique_ptr<ZelDbPolygon> polygon(pattern ? xoCast<ZelDbPolygon>(pattern->clone()) : nullptr);
    if (!polygon)
        return ErrorStatus::NullObject;

    const std::optional<XoGePlane> plane = planeOfOutline(outline);
    if (!plane)
        return ErrorStatus::DegenerateGeometry;
    XoDbObjectId id;
    // The vertices are set first, so that a refused outline doesn't reach the drawing.
    ErrorStatus status = polygon->setVertices(outline, *plane);
    if (status == ErrorStatus::Ok)
        status = addToDrawing(std::move(polygon), id);
    if (status != ErrorStatus::Ok)
        return status;
    // During a long transaction, such as the editing of a reference in place, a new object belongs
    // to the edit only once it is in the work set. If no transaction can be opened, the polygon is
    // still made.
    const XoDbOpened<XoDbLongTransaction> edit(xoapLongTransactionManagerPtr()->current(document()),
                                               XoDb::OpenMode::ForWrite);
    if (edit)
        edit->addToWorkSet(id);
    return ErrorStatus::Ok;
}

// --- Settings for the next run ---

void ZelUiPromptPolygonCreateEx::snapshotSettings() {
    ZelUiPromptCreateStyleBasedEx::snapshotSettings();
    // Kept for loadSaveSettings(), which compares it with the name at the end to see whether the
    // user chose another style.
    getStyleName(properties(), m_initialStyleName);
}

void ZelUiPromptPolygonCreateEx::loadSaveSettings(bool loads) {
    ZelUiPromptCreateStyleBasedEx::loadSaveSettings(loads);
    if (!document() || !document()->database())
        return;
    ZelRegDefsUi settings(document()->database(), zelCoreApp(), toolName());
    ZelRmCString name;
    // Read before either branch: loading passes it along with the key, saving compares and stores
    // it. A run that starts from a source object, or that leaves the style alone, doesn't change
    // the stored name.
    getStyleName(properties(), name);
    if (loads)
        putStyleName(properties(), settings.getText(kStyleName, name.c_str()));
    else if (sourceObjectId().isNull() && name != m_initialStyleName)
        settings.setText(kStyleName, name.c_str());
}
