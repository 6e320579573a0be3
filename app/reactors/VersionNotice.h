// Tells the user when a drawing was saved by another version of the product, and marks drawings as the product's.
#pragma once

#include "system/com/Com.h"

class XoDbDatabase;

// See ZelBaseEditorReactor::nonCurrentVersionWarningAndInformation.
void zelShowVersionNotice(const XoDbDatabase* db, int versionCode);

// The first application that saves a drawing owns it; others are listed, each once.
void stampOwnerApplication(XoDbDatabase* db, const XoGuid& application);
