// Removes what belongs to the product from a drawing whose objects have been exploded. A step that fails prints a
// message and leaves the others to run.
#pragma once

#include "export/ExportOptions.h"

namespace ZelExport {

struct CleanUpRules {
    bool verbose = false;
    bool erasesAllObjects = true;      // Otherwise objects that are no entities are only purged.
    bool takesSiblingProducts = true;  // Their empty dictionaries are removed as well.
};

// Erases the product's entities and objects, converts its fields to text, and removes its empty dictionaries and
// "XOZEL". Returns InvalidInput without product data.
Volo::ErrorStatus cleanUp(XoDbDatabase& database, const CleanUpRules& rules);

void eraseObjects(const XoDbObjectIdArray& ids, bool verbose);
// Erases those that nothing needs, and then those that only the erased ones needed.
void purgeAndErase(XoDbDatabase& database, XoDbObjectIdArray ids, bool verbose);
// The application's registry key lists the evaluators under "FieldEvaluators". InvalidInput without that application
// key.
Volo::ErrorStatus convertZelFieldsToText(XoDbDatabase* database);
// Removes the product's extended data and its registered applications.
void stripProductExtendedData(XoDbDatabase& database, bool onlyUnusedApplications);
void clearViewportDisplayConfigurations(XoDbDatabase& database);

}  // namespace ZelExport
