// The lines of "%show object" for the host's own classes.
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Viewport.h"
#include "host/ed/script/ScriptEntries.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

namespace {

using Lines = XoScriptLines;

// Shared by texts, multiline texts and block references, so that all three print these two lines
// alike.
void addPlacement(const XoGePoint3d& location, double rotation, Lines& lines) {
    lines.push_back(L"location " + xoScriptPoint(location));
    lines.push_back(L"rotation " + xoScriptAngle(rotation));
}

void describeEntity(const XoDbEntity& entity, Lines& lines) {
    lines.push_back(L"colour " + entity.color().colorNameForDisplay());
    lines.push_back(L"linetype " + entity.linetype());
    // Prints a line for both states, so a script can check for "visible no" as well as "visible
    // yes".
    lines.push_back(entity.isVisible() ? L"visible yes" : L"visible no");
}

void describeCurve(const XoDbCurve& curve, Lines& lines) {
    XoGePoint3d start, end;
    // A closed curve has no ends to report. For an open one both calls must succeed, since either
    // point would otherwise be printed without having been set; a curve that lacks an end gets no
    // such line.
    if (!curve.isClosed() && curve.startPoint(start) == ErrorStatus::Ok && curve.endPoint(end) == ErrorStatus::Ok)
        lines.push_back(xoFormat(L"from %s to %s", xoScriptPoint(start), xoScriptPoint(end)));
    // The condition is the status and not the number, so a length of 0 is still printed. A curve
    // that can't give its length just lacks the line, and the description goes on.
    if (double length = 0; curve.length(length) == ErrorStatus::Ok)
        lines.push_back(L"length " + xoScriptNumber(length));
    // Open curves are ruled out before the area is asked for, so none is printed for them even if
    // the class could work one out.
    if (double area = 0; curve.isClosed() && curve.area(area) == ErrorStatus::Ok)
        lines.push_back(L"area " + xoScriptNumber(area));
}

// Needs nothing but center() and radius(), so one body serves both circles and arcs. The table has
// to name the class, because the address of a template can't be taken without it.
template <class RoundCurve>
void describeRound(const RoundCurve& curve, Lines& lines) {
    lines.push_back(L"location " + xoScriptPoint(curve.center()));
    lines.push_back(L"radius " + xoScriptNumber(curve.radius()));
}

void describeEndlessLine(const XoDbXline& line, Lines& lines) {
    lines.push_back(L"location " + xoScriptPoint(line.basePoint()));
    lines.push_back(L"direction " + xoScriptVector(line.unitDir()));
}

void describePolyline(const XoDbPolyline& polyline, Lines& lines) {
    // A closed polyline gets the label that describeHatch gives its first loop, so that an outline
    // and the hatch inside it can be compared as text.
    std::wstring line = polyline.isClosed() ? L"ring 1:" : L"vertices:";
    // The points are in world coordinates, as those of a hatch are, and the bulge is taken from
    // the same index as its point.
    for (int i = 0; i < polyline.vertexCount(); ++i)
        line += L" " + xoScriptVertex(polyline.worldPointAt(i), polyline.bulgeAt(i));
    lines.push_back(line);
}

void describeHatch(const XoDbHatch& hatch, Lines& lines) {
    // A hatch whose area can't be found still gets its rings listed.
    if (double area = 0; hatch.area(area) == ErrorStatus::Ok)
        lines.push_back(L"area " + xoScriptNumber(area));
    // Loop vertices have only x and y in the hatch's own plane. Together with the elevation as z
    // they become a point that this matrix turns into world coordinates: with the normal along z,
    // vertex 2,3 at elevation 5 comes out as 2,3,5. All loops share one normal, so one matrix is
    // enough.
    const XoGeMatrix3d toWorld = XoGeMatrix3d::planeToWorld(hatch.normal());
    int number = 0;
    for (const XoDbHatch::Loop& loop : hatch.loops()) {
        // Counts before printing, so the first loop is "ring 1:".
        std::wstring line = xoFormat(L"ring %d:", ++number);
        for (const XoDbHatch::LoopVertex& vertex : loop.vertices)
            line += L" " + xoScriptVertex(toWorld * XoGePoint3d(vertex.point.x, vertex.point.y, hatch.elevation()),
                                          vertex.bulge);
        lines.push_back(line);
    }
}

void describeText(const XoDbText& text, Lines& lines) {
    lines.push_back(L"style " + xoScriptName(text.textStyle()));
    addPlacement(text.position(), text.rotation(), lines);
    // The text itself comes last and unquoted; spaces in it are part of the value.
    lines.push_back(L"text " + text.textString());
}

void describeMultilineText(const XoDbMText& text, Lines& lines) {
    addPlacement(text.location(), text.rotation(), lines);
    lines.push_back(L"text " + text.contents());
}

void describeReference(const XoDbBlockReference& reference, Lines& lines) {
    const XoGeScale3d& scale = reference.scaleFactors();
    lines.push_back(L"block " + xoScriptName(reference.blockTableRecord()));
    addPlacement(reference.position(), reference.rotation(), lines);
    // All three factors are printed, so unequal or mirrored scales can be seen.
    lines.push_back(L"scale " + xoScriptVector({scale.sx, scale.sy, scale.sz}));
    // Attributes follow the block's own lines, one line each, and are opened only for reading, as
    // a description must not change the drawing.
    reference.forEachAttribute(XoDb::OpenMode::ForRead, [&](XoDbAttribute& attribute) {
        lines.push_back(xoFormat(L"attribute %s = %s", attribute.tag(), attribute.textString()));
    });
}

void describeViewport(const XoDbViewport& viewport, Lines& lines) {
    lines.push_back(xoFormat(L"viewport %d", viewport.number()));
    lines.push_back(L"view direction " + xoScriptVector(viewport.view().direction));
}

// A row holds only its help text and a function, so the class it applies to comes from the
// function's parameter. To describe another class, write a function that takes it and add a row;
// the text then appears in %help under "%show object describes:".
const XoScriptObjectLines kObjectLines[] = {
    {L"entities: colour, linetype, visibility", &describeEntity},
    {L"curves: ends, length, area", &describeCurve},
    {L"circles: centre, radius", &describeRound<XoDbCircle>},
    {L"arcs: centre, radius", &describeRound<XoDbArc>},
    {L"endless lines: location, direction", &describeEndlessLine},
    {L"polylines: vertices with bulges", &describePolyline},
    {L"hatches: area, rings", &describeHatch},
    {L"texts: style, location, rotation, text", &describeText},
    {L"multiline texts: location, rotation, text", &describeMultilineText},
    {L"block references: block, location, rotation, scale, attributes", &describeReference},
    {L"viewports: number, view direction", &describeViewport},
};

}  // namespace
