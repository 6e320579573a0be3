// What the application needs of sections. The subsystem defines these functions.
#pragma once

class XoDbDatabase;

void updateSectionsInDatabase(XoDbDatabase* db);
