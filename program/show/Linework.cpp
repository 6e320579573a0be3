/*
 * Sums up a recorded picture in one line of text: how many lines it has and their total length,
 * then the number of texts and the bounding box if there are any. Each record passes through a
 * Tally, which takes polylines and polygons edge by edge, and the sums are formatted once all
 * records are in.
 */
#include "program/show/Linework.h"

#include "host/ed/script/ScriptText.h"
#include "host/ge/Curves3d.h"
#include "host/gi/DrawRecorder.h"
#include "system/text/Format.h"

namespace {

struct Tally {
    int lines = 0, texts = 0;
    double length = 0;

    void addLine(double lineLength) {
        ++lines;
        length += lineLength;
    }
    void addEdges(const XoGiRecord& record) {
        const size_t corners = record.points.size();
        const bool isClosed = record.isClosed || record.kind == XoGiRecordKind::Polygon;
        // Four corners give three edges when open and four when closed, where % leads the last one
        // back to point 0. The 1 is added to i because corners - 1 would wrap around for an empty
        // record. Without flags all edges count.
        for (size_t i = 0; i + (isClosed ? 0 : 1) < corners; ++i)
            if (record.edgeFlags.empty() || record.edgeFlags[i])
                addLine(record.points[i].distanceTo(record.points[(i + 1) % corners]));
    }
    void add(const XoGiRecord& record) {
        switch (record.kind) {
            case XoGiRecordKind::Polyline:
            case XoGiRecordKind::Polygon:
                return addEdges(record);
            case XoGiRecordKind::Arc:
                return addLine(record.arc->length());
            case XoGiRecordKind::Xline:
            case XoGiRecordKind::Ray:
                // Endless lines are counted, but add no length, which keeps the total finite.
                return addLine(0);
            case XoGiRecordKind::Text:
                ++texts;
        }
    }
};

}  // namespace

std::wstring describeLinework(const XoGiRecorder& picture) {
    Tally tally;
    for (const XoGiRecord& record : picture.records())
        tally.add(record);
    std::wstring text = xoFormat(L"lines %d length %s", tally.lines, xoScriptNumber(tally.length));
    if (tally.texts > 0)
        text += xoFormat(L" texts %d", tally.texts);
    if (const XoDbExtents box = picture.extents(); !box.isEmpty())
        text += xoFormat(L" within %s %s", xoScriptPoint(box.minPoint()), xoScriptPoint(box.maxPoint()));
    return text;
}
