// The project to which drawings belong. Here there is none: every drawing stands alone, and its paths are what they
// say.
#pragma once

#include "host/db/ObjectId.h"
#include "system/text/Text.h"

namespace ZelProject {

ZelRmCString normalisePath(const ZelRmCString& path);  // project folders written out

// Which of `count` candidates the project prefers: an index, `count` for none of them, -1 when it can't tell.
int choosePathIndex(int count);
void setPreferredIndex(int index);  // 0 at the start

// An object is seen through references: on which level its data lies. 0 is the outermost reference, the length of the
// path the object itself; -1 without a project, which leaves it to the current drawing.
int levelInPath(const XoDbDatabase* drawing, XoDbObjectId object, const XoDbObjectIdArray& path);
void setLevelInPath(const XoDbDatabase* drawing, int level);

bool isProjectDrawing(const ZelRmCString& path, int kind);  // the kind has no effect
void addProjectDrawing(const ZelRmCString& path);

}  // namespace ZelProject
