// Called only by other modules.
// Finds open documents, and the drawings affected by a reference edit or a list of objects.
#pragma once

#include <vector>

#include "host/db/ObjectId.h"

class XoApDocument;

void getOpenDocuments(std::vector<XoApDocument*>& documents);  // appends them in the order of opening

// Checks the drawing's document; null means any document.
bool isExternalReferenceEditActive(const XoDbDatabase* database = nullptr);
// The drawing whose objects the current document is editing as a reference, or the working database if there is none.
XoDbDatabase* getReferenceEditDatabase();

// These add to the list, then sort it by address and remove duplicates.
void getUniqueDatabases(const XoDbObjectIdArray& ids, std::vector<XoDbDatabase*>& databases);
void getUniqueClasses(const XoDbObjectIdArray& ids, std::vector<XoRxClass*>& classes);

bool isUnitCode30Or31(const XoDbDatabase* database = nullptr);     // feet or inches; null means the working database
bool currentFileIsNotDxf(const XoDbDatabase* database = nullptr);  // as Zelu::isNotDxfDocument
