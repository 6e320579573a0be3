/*
 * Chooses the dimension style of a leader, shows its vertices while the user picks them, and
 * builds the leader from them. A ZelLeaderSketch gathers the points in the form that makeLeader()
 * takes, and dimstyleIdOf() turns a style name into the id that it needs.
 */
#include "schedule/tags/Leaders.h"

#include "base/data/Access.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/tables/Styles.h"
#include "host/gs/Screen.h"
#include "schedule/tags/TagTexts.h"
#include "ui/prompts/PrValues.h"
#include "util/text/CoreTexts.h"
#include "util/view/Coordinates.h"

using Volo::ErrorStatus;

// Drawing a vector in this colour a second time removes it.
static void toggleVector(const XoGePoint3d& from, const XoGePoint3d& to) {
    constexpr int kInverted = -1, kNotHighlighted = 0;
    xoedGrDraw(from, to, kInverted, kNotHighlighted);
}

XoDbObjectId dimstyleIdOf(const ZelRmCString& name, XoDbDatabase* db) {
    XoDbObjectId id;
    Zel::findRecord(XoDbDimensionStyleTableRecord::desc(), name.c_str(), db, id);  // stays null without one
    return id;
}

bool currentLeaderDimstyle(ZelRmCString& name) {
    constexpr const wchar_t* kLeaderChild = L"$7";
    XoDbDatabase* const db = xodbWorkingDatabase();
    const XoDbOpened<XoDbDimensionStyleTableRecord> style(db->header().id(XoDbSetting::CurrentDimensionStyle));
    if (!style)
        return false;
    // With the current style "Arch", the result is "Arch$7" if the drawing has a style of that
    // name, else "Arch".
    name = style->name();
    if (!dimstyleIdOf(name + kLeaderChild, db).isNull())
        name += kLeaderChild;
    return true;
}

bool namesCurrentDimstyle(const ZelRmCString& name) {
    // The English word is accepted beside the one from the text table, and case does not matter in
    // either.
    return name.equalsNoCase(zelText(ZelTag::CurrentStyleWord)) || name.equalsNoCase(L"CURRENT");
}

std::optional<ZelRmCString> askDimstyleName(const ZelRmCString& byDefault) {
    const std::wstring message = xoFormat(zelText(ZelTag::AskDimstyle), zelText(ZelTag::CurrentStyleWord));
    ZelUiPrStringDef prompt(message, byDefault, true);
    return prompt.go() == PromptResult::Value ? std::optional(prompt.value()) : std::nullopt;
}

ZelLeaderSketch::~ZelLeaderSketch() {
    // Repeats exactly the vectors that add() drew, since a second drawing removes them. Three
    // points have two vectors; one point or none has nothing to remove.
    for (size_t i = 1; i < m_points.size(); ++i)
        toggleVector(m_points[i - 1], m_points[i]);
}

void ZelLeaderSketch::add(const XoGePoint3d& point, ZelUiPrPoint& prompt) {
    // Drawn before the point is appended, while the last element is still the former vertex.
    if (!m_points.isEmpty())
        toggleVector(m_points.back(), point);
    m_points.append(point);
    prompt.setBasePoint(m_points.back());
    prompt.setUseBasePoint(true);
}

std::unique_ptr<XoDbLeader> makeLeader(const XoArray<XoGePoint3d>& points, bool isSpline, XoDbObjectId dimstyle) {
    auto leader = std::make_unique<XoDbLeader>();
    leader->setPlane(XoGePlane({0, 0, Zelu::currentElevation()}, XoGeVector3d::kXAxis, XoGeVector3d::kYAxis));
    leader->setDimensionStyle(dimstyle);
    leader->setDatabaseDefaults(xodbWorkingDatabase());
    for (const XoGePoint3d& point : points)
        leader->appendVertex(point);  // a point that repeats the one before is dropped
    if (isSpline)
        leader->setToSplineLeader();
    Zel::setUpNewEntity(*leader);
    // Counts the vertices kept, not the points given: A, A, B leaves two and makes a leader, but
    // A, A leaves one and gives null.
    return leader->vertexCount() >= 2 ? std::move(leader) : nullptr;
}
