// The lines of "%show object" that all objects of the product have.
#include "base/entity/DbEntity.h"
#include "base/geometry/Profile.h"
#include "base/profiles/ProfileDef.h"
#include "host/ed/script/ScriptEntries.h"
#include "system/text/Format.h"

namespace {

// Length and area are measured in the profile's own coordinates. toWorld affects only the printed
// vertices.
void describeProfile(const ZelGeProfile& profile, const XoGeMatrix3d& toWorld, XoScriptLines& lines) {
    double length = 0;
    // The perimeters of holes are added too. A square with sides of 4 and a square hole with sides
    // of 1 has the length 16 + 4 = 20.
    for (int i = 0; i < profile.ringCount(); ++i)
        length += profile.ringAt(i)->perimeter();
    xoScriptSetLine(lines, L"length", xoScriptNumber(length));
    xoScriptSetLine(lines, L"area", xoScriptNumber(profile.area()));

    // Rings are numbered from 1 in the output, and a negative signed area marks a hole.
    for (int i = 0; i < profile.ringCount(); ++i) {
        const ZelGeRing& ring = *profile.ringAt(i);
        std::wstring line = xoFormat(ring.signedArea() < 0 ? L"ring %d, a hole:" : L"ring %d:", i + 1);
        // Each edge prints its start point and its bulge. The end point is left out because it is
        // the start of the next edge. The word "hidden" refers to the edge that leaves the vertex
        // printed before it.
        for (const ZelGeSegment& edge : ring.segments()) {
            line += L" " + xoScriptVertex(toWorld * XoGePoint3d(edge.start().x, edge.start().y, 0), edge.bulge());
            line += edge.visible() ? L"" : L" hidden";
        }
        lines.push_back(line);
    }
}

void describeEntity(const ZelDbEntity& entity, XoScriptLines& lines) {
    // Classes without a dictionary of styles return null here and get no style line.
    if (entity.styleDictionaryKey())
        lines.push_back(L"style " + xoScriptName(entity.styleId()));
    if (!entity.description().isEmpty())
        lines.push_back(L"description " + entity.description());
    lines.push_back(L"location " + xoScriptPoint(entity.location()));
    lines.push_back(L"rotation " + xoScriptAngle(entity.rotation()));
    lines.push_back(L"normal " + xoScriptVector(entity.normal()));
    if (const auto profile = entity.profile())
        describeProfile(*profile, entity.localToWorld(), lines);
}

void describeRecord(const ZelDbDictRecord& record, XoScriptLines& lines) {
    lines.push_back(L"name " + record.objectName());
    if (!record.description().isEmpty())
        lines.push_back(L"description " + record.description());
}

// A definition has no place in the drawing, so the identity matrix is passed and the vertices are
// printed in the profile's own coordinates.
void describeProfileDefinition(const ZelDbProfileDef& definition, XoScriptLines& lines) {
    if (const auto profile = definition.profile())
        describeProfile(*profile, XoGeMatrix3d(), lines);
}

const XoScriptObjectLines kProductObjectLines[] = {
    {L"product entities: style, location, rotation, normal, rings with bulges and hidden edges", &describeEntity},
    {L"styles and definitions: name, description", &describeRecord},
    {L"profile definitions: rings", &describeProfileDefinition},
};

}  // namespace
