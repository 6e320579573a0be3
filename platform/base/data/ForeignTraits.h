// Finds what stands in one drawing for the layers, linetypes and plot styles of another, above all of a reference.
#pragma once

#include <unordered_map>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

namespace Zel {

// Looks a layer or a linetype up by name in `db` and copies it there if it is missing. A record of a reference goes by
// "Ref|Name"; a record of `db` maps to itself. On failure `mapped` is left unchanged.
Volo::ErrorStatus mapRecordToDatabase(XoDbObjectId record, XoDbDatabase* db, XoDbObjectId& mapped);
// Looks a plot style up by name in `db`. Returns KeyNotFound if it is missing there.
Volo::ErrorStatus mapPlotStyleToDatabase(XoDbObjectId plotStyle, XoDbDatabase* db, XoDbObjectId& mapped);

}  // namespace Zel

// Maps each id once. The null id maps to itself.
class ZelTraitMap {
public:
    explicit ZelTraitMap(XoDbDatabase* target) : m_target(target) {}

    XoDbObjectId layer(XoDbObjectId id);      // the target's current layer if it can't be mapped
    XoDbObjectId linetype(XoDbObjectId id);   // the continuous linetype if it can't be mapped
    XoDbObjectId plotStyle(XoDbObjectId id);  // unchanged if it can't be mapped

private:
    template <class Map>
    XoDbObjectId cached(XoDbObjectId id, Map map);

    XoDbDatabase* m_target;
    std::unordered_map<XoDbObjectId, XoDbObjectId> m_mapped;
};

namespace Zel {
XoDbObjectId continuousLinetype(const XoDbDatabase& db);
}
