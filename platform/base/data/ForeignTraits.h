// Maps the layers, linetypes and plot styles of one drawing, such as an external reference, to those of another.
#pragma once

#include <unordered_map>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

namespace Zel {

// Finds the layer or linetype of the same name in `db`, or copies it there if it is missing. Records of an external
// reference have names like "Ref|Name". A record of `db` maps to itself. On failure `mapped` is left unchanged.
Volo::ErrorStatus mapRecordToDatabase(XoDbObjectId record, XoDbDatabase* db, XoDbObjectId& mapped);
// Finds the plot style of the same name in `db`. Returns KeyNotFound if it is missing there.
Volo::ErrorStatus mapPlotStyleToDatabase(XoDbObjectId plotStyle, XoDbDatabase* db, XoDbObjectId& mapped);

}  // namespace Zel

// Maps ids to a target drawing and remembers the results. The null id maps to itself.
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
