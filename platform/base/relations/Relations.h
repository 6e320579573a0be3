// The kinds of references between drawing objects of the product. Each comment describes what the referring object
// does.
#pragma once

#include "host/db/ObjectId.h"

enum class ZelRelationKind : int {
    Component = 1,      // is shown with that object, which is checked out together with it
    Style = 2,          // uses that style, definition or block
    Dependence = 3,     // depends on that product entity
    AnchorHost = 4,     // follows that object
    TaggedObject = 5,   // shows data of that object
    SectionSource = 6,  // a section shows that object
    ResultSource = 7,   // was made from that section source
};

struct ZelRelation {
    XoDbObjectId id;
    ZelRelationKind kind;
    bool operator==(const ZelRelation&) const = default;
};
using ZelRelations = XoArray<ZelRelation>;
