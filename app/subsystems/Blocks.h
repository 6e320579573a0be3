// What the application needs of multi-view blocks and anchors. The subsystem defines these functions.
#pragma once

#include <memory>
#include <unordered_set>

#include "host/db/ObjectId.h"

class XoDbDatabase;
class ZelAnchorReactor;
class ZelUiCmd;

// The reactor attaches itself to the drawing, if there is one.
std::shared_ptr<ZelAnchorReactor> newAnchorReactor(XoDbDatabase* db);

// Lets the anchors of moved objects take their new places, and forgets what was recorded during the command.
void flushAnchors(ZelAnchorReactor& reactor);
void forgetAnchors(ZelAnchorReactor& reactor);  // only forgets it

// Keep what follows these objects in place while a check-in changes their shape. `edited` has the originals that the
// check-in changes as well. Call the second function when that has happened.
void recordFollowers(ZelAnchorReactor& reactor, const XoDbObjectIdArray& hosts,
                     const std::unordered_set<XoDbObjectId>& edited);
void keepFollowersInPlace(ZelAnchorReactor& reactor);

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
