// Reads a view, in world coordinates, from the system variables of the current document or from a view record.
#pragma once

#include "host/db/tables/ViewRecords.h"

class ZelGsCamera;

struct ZelViewSettings {
    // Returns InvalidInput, with `view` untouched, if a variable cannot be read.
    static Volo::ErrorStatus readCurrent(ZelViewSettings& view);
    static ZelViewSettings ofView(const XoDbViewData& data);
    static ZelViewSettings ofRecord(const XoDbAbstractViewTableRecord& record) { return ofView(record.view()); }

    static XoGeVector3d upVectorOf(const XoGeVector3d& direction, double twist = 0);

    // Sets the camera's projection, orientation and clipping planes, but not its field.
    void aim(ZelGsCamera& camera) const;
    // The focal length in drawing units that shows a field of this size through the view's lens.
    double focalLengthFor(double fieldWidth, double fieldHeight) const;

    XoDbViewData data;
    XoGeVector3d up;
    XoGePoint3d center;
    double heightInPixels = 1;  // That of the screen; 1 for a record.
};

// The diagonal of the film, in millimetres, to which lens lengths refer.
inline constexpr double kZelFilmDiagonal = 42;
