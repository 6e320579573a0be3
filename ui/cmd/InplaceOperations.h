// The operations that a running in-place edit offers to the command groups that serve the class of its editor.
#pragma once

#include "host/db/ObjectId.h"

enum class ZelInplaceOperation : int {
    SaveAs = 1,
    Discard = 2,
    Save = 3,
    ComponentHandedOver = 4,  // the group decides whether and how the edit ends
    EndFromOutside = 5,       // the parent was erased; the argument is null
    AddVertex = 6,
    RemoveVertex = 7,
    ShowEdge = 11,
    HideEdge = 12,
};

struct ZelInplaceEditIds {
    XoDbObjectId argument;  // the component that the operation is about
    XoDbObjectId editor;
    XoDbObjectId parent;
};

// The items of a component's context menu that a group can allow or forbid.
enum class ZelInplaceQuery : int {
    SaveAs = 1,
    AddVertex = 4,
    RemoveVertex = 5,
    AddRing = 6,
    RemoveRing = 8,
    ReplaceRing = 9,
    ShowEdge = 10,
    HideEdge = 11,
};
