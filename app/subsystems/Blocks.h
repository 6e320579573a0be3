// What the application needs of multi-view blocks and anchors. The subsystem defines these functions.
#pragma once

#include <memory>
#include <unordered_set>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"

class XoDbDatabase;
class ZelAnchorReactor;
class ZelUiCmd;

// The reactor attaches itself to the drawing, if there is one.
std::shared_ptr<ZelAnchorReactor> newAnchorReactor(XoDbDatabase* db);

// Lets the anchors of moved objects take their new places, and forgets what was recorded during the command.
void flushAnchors(ZelAnchorReactor& reactor);
void forgetAnchors(ZelAnchorReactor& reactor);  // only forgets it

// A curve that was cut off from another one in an edit in place.
struct ZelCutOffPiece {
    XoDbObjectId id{};      // the piece in the edit, until the check-in has written it
    XoGeMatrix3d motion{};  // see laterMotion
};

// An object that an edit in place has reshaped or turned, and how it was also moved, in the coordinates of its block.
struct ZelReshapedHost {
    XoDbObjectId id{};                      // the original
    bool isReshaped = false;                // cut, extended or converted
    bool isOnlyWhole = false;               // erased or restored, so that only what lies along its pieces changes hosts
    XoGeMatrix3d motion{};                  // without scalings of a plain entity
    XoGeMatrix3d firstMotion{};             // with them, before it was first reshaped
    XoGeMatrix3d laterMotion{};             // the same after that
    XoGeMatrix3d motionBeforeConversion{};  // which objects have made that the new class releases
    XoGeMatrix3d frameChange{};             // the new frame within the former one, without the motion
    double lengthenedAtStart = 0, lengthenedAtEnd = 0;  // by moving only that end of a curve
    std::vector<ZelCutOffPiece> pieces{};               // also those from an earlier check-in that this one erases
};

// Place what follows this object when a check-in changes it. Call placeFollowers when that has happened, for all
// recorded objects. What is in `edited` or `placed` gets its new state from the check-in.
void recordFollowers(ZelAnchorReactor& reactor, const ZelReshapedHost& host,
                     const std::unordered_set<XoDbObjectId>& edited);
void forgetFollowers(ZelAnchorReactor& reactor);  // Call this instead of placeFollowers if the check-in fails.
void placeFollowers(ZelAnchorReactor& reactor, const std::vector<ZelReshapedHost>& hosts,
                    const std::unordered_set<XoDbObjectId>& placed);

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
