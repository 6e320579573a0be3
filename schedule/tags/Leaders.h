// The leaders of tags, for both ways of tagging.
#pragma once

#include <memory>
#include <optional>

#include "host/db/entities/Leader.h"
#include "host/db/entities/VertexPolylines.h"

class ZelUiPrPoint;

// --- Dimension styles ---
XoDbObjectId dimstyleIdOf(const ZelRmCString& name, XoDbDatabase* db);  // null if the drawing has none of that name
// Returns the name of the current style, or that of its child for leaders if there is one.
bool currentLeaderDimstyle(ZelRmCString& name);
bool namesCurrentDimstyle(const ZelRmCString& name);  // whether it is the word that users type for the current style
std::optional<ZelRmCString> askDimstyleName(const ZelRmCString& byDefault);

// The vertices that the user has given so far, in the UCS. They are joined on the screen as long as the object lives.
class ZelLeaderSketch {
public:
    ZelLeaderSketch() = default;
    ~ZelLeaderSketch();
    ZelLeaderSketch(const ZelLeaderSketch&) = delete;
    ZelLeaderSketch& operator=(const ZelLeaderSketch&) = delete;

    void add(const XoGePoint3d& point, ZelUiPrPoint& prompt);  // the point becomes the base point of the prompt
    const XoArray<XoGePoint3d>& points() const { return m_points; }

private:
    XoArray<XoGePoint3d> m_points;
};

// Returns a leader for the working drawing through the UCS points, at the current elevation. A null style means the
// current one. Returns null unless two of the points differ.
std::unique_ptr<XoDbLeader> makeLeader(const XoArray<XoGePoint3d>& points, bool isSpline, XoDbObjectId dimstyle);

// Both move the last vertex to the intersection that is nearest to the vertex before it, if there is one.
void trimLeaderAtEntity(XoDbLeader& leader, const XoDbEntity& entity);
void trimLeaderToTag(XoDbLeader& leader, const XoDbEntity& tag);  // at the rectangle around it, along its own axes

// For an annotative tag these cover all its scales. Returns false for anything but a multi-view block reference.
bool getTagExtents(const XoDbEntity& tag, XoDbExtents& extents);
std::unique_ptr<XoDb3dPolyline> makeExtentsOutline(const XoDbExtents& extents);
