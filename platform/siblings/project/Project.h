// The project to which drawings belong. Here there is none: every drawing stands alone, and its paths are what they say.
#pragma once

#include "system/text/Text.h"

namespace ZelProject {

ZelRmCString normalisePath(const ZelRmCString& path);  // project folders written out

// Which of `count` candidates the project prefers: an index, `count` for none of them, -1 when it can't tell.
int choosePathIndex(int count);
void setPreferredIndex(int index);  // 0 at the start

}  // namespace ZelProject
