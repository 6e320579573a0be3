// Helpers with which the tests of this folder draw lines and read them back.
#pragma once

#include <cmath>

#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/commands/HostCommands.h"
#include "system/text/Format.h"
#include "tests/support/HostTest.h"

// Adds lines to the current space and turns the lines of model space into one text, so that a test
// can compare a whole drawing with a single string.
inline XoDbObjectId addLine(const XoGePoint3d& from, const XoGePoint3d& to) {
    return xoedAddToCurrentSpace(std::make_unique<XoDbLine>(from, to));
}

inline XoDbObjectIdArray modelObjects(const XoDbDatabase* database) {
    const XoDbOpened<XoDbBlockTableRecord> space(database->modelSpaceId());
    // An empty array also stands for a model space that could not be opened.
    return space ? space->entityIds() : XoDbObjectIdArray();
}

// Returns the lines of model space in order, such as "0,0 10,0; 1,1 2,2".
inline std::string lines(const XoDbDatabase* database) {
    const auto pointText = [](const XoGePoint3d& point) {
        // A tiny negative value such as -1e-12 rounds to -0.0, which would be printed as "-0";
        // adding 0.0 makes it a plain 0.
        const auto rounded = [](double value) { return std::round(value * 1e9) / 1e9 + 0.0; };
        return xoToUtf8(xoFormat(L"%g,%g", rounded(point.x), rounded(point.y)));
    };
    std::string text;
    for (const XoDbObjectId id : modelObjects(database)) {
        // Objects that do not open as a line are skipped, so block references do not appear in the
        // text.
        if (const XoDbOpened<XoDbLine> line(id); line)
            text += (text.empty() ? "" : "; ") + pointText(line->startPoint()) + ' ' + pointText(line->endPoint());
    }
    return text;
}
