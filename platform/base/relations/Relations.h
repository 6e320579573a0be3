// How drawing objects of the product name one another.
#pragma once

#include "host/db/ObjectId.h"

enum class ZelRelationKind : int {
    Component = 1,      // goes along when the object is edited elsewhere
    Style = 2,          // style, definition or block that it uses
    Dependence = 3,     // another product entity that it depends on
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
