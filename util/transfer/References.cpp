/*
 * Follows references from object to object. One function has an object write itself to a filer
 * that gathers the ids it needs; the second repeats this from a stack of waiting ids, with the
 * mapping's keys as the record of what was seen; the third starts that walk from each direct
 * reference and shares one mapping between the walks.
 */
#include "util/transfer/References.h"

#include "base/data/RefFiler.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

ErrorStatus Zelu::collectReferences(XoDbObjectId object, XoDbObjectIdArray& ids) {
    const XoDbOpened<XoDbObject> opened(object);
    if (!opened)
        return opened.status();
    ZelReferenceFiler filer;
    const ErrorStatus status = opened->dwgOut(&filer);
    if (status == ErrorStatus::Ok)
        ids = filer.needed;
    return status;
}

ErrorStatus Zelu::addReachableObjects(XoDbObjectId object, XoDbIdMapping& visited) {
    if (object.isNull() || object.isErased())
        return ErrorStatus::InvalidInput;
    XoDbObjectIdArray waiting{object};  // not recursive, because chains of references can be very long
    while (!waiting.isEmpty()) {
        const XoDbObjectId id = waiting.back();
        waiting.pop_back();
        if (id.isErased() || visited.contains(id))
            continue;
        // Entered before its references are read, so a cycle from A to B and back ends when A
        // comes up again.
        visited.assign({.key = id, .value = {}});
        XoDbObjectIdArray references;
        // Pushed in reverse because ids are taken from the back: references 1, 2, 3 are visited in
        // that order.
        if (collectReferences(id, references) == ErrorStatus::Ok)
            waiting.insert(waiting.end(), references.rbegin(), references.rend());
    }
    return ErrorStatus::Ok;
}

ErrorStatus Zelu::collectReachableObjects(XoDbObjectId object, XoDbObjectIdArray& ids) {
    XoDbObjectIdArray references;
    if (const ErrorStatus status = collectReferences(object, references); status != ErrorStatus::Ok)
        return status;
    XoDbIdMapping visited;
    for (const XoDbObjectId reference : references)
        addReachableObjects(reference, visited);  // ignored: erased objects are skipped
    for (const XoDbIdPair& pair : visited)
        if (!pair.key.isErased())
            ids.append(pair.key);
    return ErrorStatus::Ok;
}
