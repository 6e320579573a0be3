// What the application needs of sections and of the visual compare. The subsystem defines these functions.
#pragma once

class XoDbDatabase;

void updateSectionsInDatabase(XoDbDatabase* db);
void stopVisualCompare();  // Takes its graphics off the screen before the library is unloaded.
