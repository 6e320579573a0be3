/*
 * Writes the application object's explode type, looking the object up both times because it may be
 * gone by the end.
 */
#include "app/ExplodeTypeScope.h"

#include "app/CoreApp.h"
#include "app/Entry.h"

ZelExplodeTypeScope::ZelExplodeTypeScope(uint32_t explodeType) {
    if (ZelCoreApp* const app = zelCoreApp())
        app->explodeType = explodeType;
}

ZelExplodeTypeScope::~ZelExplodeTypeScope() {
    if (ZelCoreApp* const app = zelCoreApp())
        app->explodeType = 0;
}
