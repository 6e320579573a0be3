// The leaders of new tags, for both ways of tagging.
#pragma once

#include <memory>
#include <optional>

#include "host/db/entities/Leader.h"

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
