// Notifies the user if another version of the product saved a drawing, and records in a drawing which applications
// saved it.
#pragma once

#include "system/com/Com.h"

class XoDbDatabase;

// See ZelBaseEditorReactor::nonCurrentVersionWarningAndInformation.
void zelShowVersionNotice(const XoDbDatabase* db, int versionCode);

// Records the application that saves the drawing: the first as its owner, later ones in its list of contributors.
void stampOwnerApplication(XoDbDatabase* db, const XoGuid& application);
