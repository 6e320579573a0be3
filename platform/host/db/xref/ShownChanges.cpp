/*
 * Keeps changes that only serve for showing apart from the recorded ones, as one set in
 * parts.onlyShown that can be taken back as a whole. The journal belongs to the root drawing and
 * is kept from recording both steps. lacksOnlyShown remembers that such changes are due once an
 * edit is over.
 */
#include "host/db/xref/ShownChanges.h"

#include "host/db/AllOrNothing.h"
#include "host/db/DatabaseParts.h"
#include "host/db/xref/ReferenceFiles.h"

static bool isBeingEdited(const XoDbDatabase& reference) {
    return xodbIsBeingEdited(*reference.rootDatabase(), reference.getFilename());
}

void xodbChangeForShowing(XoDbDatabase& reference, const std::function<void()>& change) {
    xodbTakeBackShownChanges(reference);
    XoDbDatabase::Parts& parts = reference.parts();
    parts.lacksOnlyShown = isBeingEdited(reference);
    if (parts.lacksOnlyShown)
        return;
    ChangeJournal& journal = reference.rootDatabase()->parts().journal;
    const XoUnrecorded unrecorded(journal);
    xodbAllOrNothing(reference, [&] {
        change();
        parts.onlyShown = journal.separateChanges(parts.number);
        return Volo::ErrorStatus::Ok;
    });
}

void xodbTakeBackShownChanges(XoDbDatabase& reference) {
    XoDbDatabase::Parts& parts = reference.parts();
    if (parts.onlyShown.changes.empty())
        return;
    ChangeJournal& journal = reference.rootDatabase()->parts().journal;
    const XoUnrecorded unrecorded(journal);
    journal.takeBack(std::exchange(parts.onlyShown, {}));
    parts.lacksOnlyShown = true;
}

bool xodbMustRenewShownChanges(const XoDbDatabase& reference) {
    const XoDbDatabase::Parts& parts = reference.parts();
    const bool hasChanges = !parts.onlyShown.changes.empty();
    // True in two cases: changes are present during an edit, or they are lacking and no edit runs.
    return (hasChanges || parts.lacksOnlyShown) && hasChanges == isBeingEdited(reference);
}
