// Keeps objects that are anchored to a curve where they are while a command stretches, trims, extends, breaks or
// explodes it.
// There is one for each drawing.
//
// When a curve is opened for modification, the reactor records the curve and the objects on it. If the command
// stretches curves, it corrects the distances of their anchors when the command has ended. Otherwise, when the curve
// has been modified, it corrects the distances of their anchors and erases the objects that are no longer on it. If the
// command then appends the other piece of the curve, the objects on that piece are brought back and anchored to it.
#pragma once

#include <unordered_map>

#include "blocks/anchors/AnchorRecord.h"
#include "blocks/anchors/CutFollowers.h"
#include "blocks/anchors/StretchedHosts.h"
#include "host/db/Reactors.h"

// A curve as it was before the change, and the objects on it.
struct ZelAnchorHostEntry {
    ZelHostCurve hostCopy;
    std::vector<ZelAnchorRecord> records;
};

class ZelAnchorReactor : public XoDbDatabaseReactor {
    XO_CLASS(ZelAnchorReactor)

public:
    explicit ZelAnchorReactor(XoDbDatabase* database);
    ~ZelAnchorReactor() override;

    // Recomputes the anchors of the queued objects from their present locations, and discards the command's records.
    void flush();
    // Discards what was recorded before this command. Objects that follow a cut curve are themselves changed while that
    // command is still running, but after it was flushed.
    void forget();

    void objectOpenedForModify(XoDbDatabase* database, const XoDbObject* object) override;
    void objectModified(XoDbDatabase* database, const XoDbObject* object) override;
    void objectAppended(XoDbDatabase* database, const XoDbObject* object) override;

    // The base library reaches these through the editor services. They are reset by flush.
    XoDbObjectIdArray heldIds;        // objects that their anchors kept from moving; reported when the command ends
    XoDbObjectIdArray recordedHosts;  // the curves that were recorded in this command
    XoDbObjectIdArray updateQueue;    // anchored objects that were moved; can list an object several times
    XoDbObjectId subject;             // the product entity that a stretch is about to edit

private:
    enum class Mode { None, Stretch, Cut };

    Mode modeFor(const XoDbObject* object);
    void record(const XoDbCurve& host);
    void followCut(XoDbObjectId host, ZelAnchorHostEntry& entry, const ZelHostCurve& curve);
    static void moveToPiece(ZelAnchorHostEntry& entry, XoDbObjectId piece, const ZelHostCurve& curve, bool hasNewEdges);
    int releaseCutOff();  // returns the number of released objects

    XoDbDatabase* m_database;
    std::unordered_map<XoDbObjectId, ZelAnchorHostEntry> m_entries;
    ZelCutFollowers m_cutFollowers;
    ZelStretchedHosts m_stretchedHosts;
    std::unordered_map<XoDbObjectId, XoDbObjectId> m_cutOff;  // objects on removed parts that were not erased; the host
    XoDbObjectIdArray m_appended;                             // curves that may be pieces of those that are cut next
    XoDbObjectId m_pendingHost;  // the curve that has just lost objects, which its other piece may bring back
    bool m_isBusy = false;       // the reactor ignores its own changes
};
