// What the application needs of multi-view blocks and anchors. The subsystem defines these functions.
#pragma once

#include <memory>

#include "host/db/ObjectId.h"

class XoDbDatabase;
class ZelAnchorReactor;
class ZelUiCmd;

// The reactor attaches itself to the drawing, if there is one.
std::shared_ptr<ZelAnchorReactor> newAnchorReactor(XoDbDatabase* db);

// Lets the anchors of moved objects take their new places, and forgets what was recorded during the command.
void flushAnchors(ZelAnchorReactor& reactor);
void forgetAnchors(ZelAnchorReactor& reactor);  // only forgets it

enum class ZelAnchorList { Held, RecordedHosts, UpdateQueue };
XoDbObjectIdArray* anchorIds(ZelAnchorReactor& reactor, ZelAnchorList list);

// Names the object that is about to change.
void setAnchorSubject(ZelAnchorReactor& reactor, XoDbObjectId id);

void addObjectAnchorGrips();
void addMvBlockGrips();
void attachMvBlockSelectGrip();
void detachMvBlockSelectGrip();
std::unique_ptr<ZelUiCmd> newMvBlockDefCommands();
std::unique_ptr<ZelUiCmd> newAnchorCommands();
