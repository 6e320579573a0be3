// Which documents and drawings there are, and which of them a reference edit or a list of objects touches.
#pragma once

#include <vector>

#include "host/db/ObjectId.h"

class XoApDocument;

void getOpenDocuments(std::vector<XoApDocument*>& documents);  // appended, in order of opening

// In the drawing's document; null: in any.
bool isExternalReferenceEditActive(const XoDbDatabase* database = nullptr);
// The drawing from which the current document edits objects, else the working database.
XoDbDatabase* getReferenceEditDatabase();

// Each once, by address. What was in the list is sorted in.
void getUniqueDatabases(const XoDbObjectIdArray& ids, std::vector<XoDbDatabase*>& databases);
void getUniqueClasses(const XoDbObjectIdArray& ids, std::vector<XoRxClass*>& classes);

bool isUnitCode30Or31(const XoDbDatabase* database = nullptr);     // feet or inches; null: of the working database
bool currentFileIsNotDxf(const XoDbDatabase* database = nullptr);  // as Zelu::isNotDxfDocument
