// The numbers of the texts and menu items of in-place editing, which are stored in the "inplace.txt" files under
// resources/.
#pragma once

#include <cstdint>

namespace ZelInplace {

enum Text : int32_t {
    AddVertexRefused = 8942,
    RingTooSmall = 8943,
    RemoveVertexRefused = 8944,
    TriangleKeepsVertices = 8945,
    RingHoldsHole = 9278,
    NoValidProfile = 9279,
    OutlineTooSmall = 9280,
    OnlyOneRing = 9281,
    PickRingToRemove = 9283,
    PickRingToReplace = 9284,
    SelectEditedObject = 10544,
    SelectEditedProfile = 10546,
    SelectRingCurve = 10611,
    NotPartOfEdit = 11767,
    NoEdit = 11771,
    ParentCannotBeErased = 11915,
    EditInViewOnOtherLayout = 12033,
    InsertionPointTip = 23515,
    BasePointTip = 23516,
    AlreadyEdited = 23532,
    NotEdited = 23533,
    AnotherEditRuns = 23534,
    OperationNotAllowed = 23535,
};

// The local names of commands.
namespace Command {
enum : int32_t {
    kAddRing = 7764,
    kDiscard = 7765,
    kHideEdge = 7766,
    kRemoveRing = 7767,
    kReplaceRing = 7768,
    kSave = 7769,
    kSaveAll = 7770,
    kSaveAs = 7771,
    kShowEdge = 7772,
    kAddVertex = 7773,
    kRemoveVertex = 7774,
    kZoomTo = 12181,
};
}  // namespace Command

constexpr int32_t kMenuOfSeveral = 8319, kEdgeMenu = 8320, kFullMenu = 8321;

namespace MenuItem {
enum : int32_t {
    kAddRing = 8369,
    kDiscard = 8370,
    kHideEdge = 8371,
    kRemoveRing = 8372,
    kReplaceRing = 8373,
    kSave = 8374,
    kSaveAll = 8375,
    kSaveAs = 8376,
    kShowEdge = 8377,
    kAddVertex = 8378,
    kRemoveVertex = 8379,
};
}  // namespace MenuItem

}  // namespace ZelInplace
