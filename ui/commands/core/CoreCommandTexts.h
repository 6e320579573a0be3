// The numbers of the texts and menus of the general drawing tools, which are stored in the "core-commands.txt" files
// and in "sections.txt" under resources/.
#pragma once

#include <cstdint>

namespace ZelCoreCommandText {
enum : int32_t {
    // Local names of the commands.
    kNapkin = 7841,
    kDescript = 7929,
    kCreateHlr = 7921,
    kDisplayDxfName = 8063,
    kQuickSlice = 8029,
    kConvertTo3dSolids = 7795,
    kVisualAudit = 8091,
    kSelectSimilar = 11190,
    kAlignUcsToFace = 11198,
    kVCompare = 24481,
    kVCompareOnCommandLine = 24482,
    kEntityCount = 24559,
    kForceCrash = 24563,

    // Prompts and messages.
    kNoBlockList = 9202,
    kSketching = 10205,
    kEndVisualAudit = 10270,
    kDescription = 10345,
    kOnLockedLayer = 10346,
    kHasNoDescription = 10347,
    kShowDxfNames = 10349,
    kPickFace = 11199,
    kUcsOrigin = 11200,
    kUcsRotation = 11201,
    kNoFaceThere = 30366,
    kCountInsideBlocks = 24560,

    // Hidden lines, slices and solids.
    kSliceFirstPoint = 9062,
    kSlicePointsEqual = 9063,
    kSliceLinesMade = 9064,
    kSelectToSlice = 9065,
    kSliceSecondPoint = 9066,
    kConvertInPlanView = 9287,
    kObjectsLeftOut = 10217,
    kEraseSelected = 10269,
    kBlockInsertionPoint = 10376,
    kInsertInPlan = 10377,
    kSelectToConvert = 10619,
    kSolidsMade = 10632,
    kNoSolidsMade = 10633,

    // Commands that the context menus send. Most belong to the host or to other modules.
    kEditTolerance = 7928,
    kEditMesh = 7942,
    kEditHatch = 7954,
    kEditMText = 7955,
    kEditText = 8003,
    kFindText = 8031,
    kJoinCurves = 24454,
    kDimensionStyle = 24456,
};
}

namespace ZelCoreMenu {
enum : int32_t {
    kTolerance = 8309,
    kHatch = 8310,
    kMline = 8311,
    kMText = 8312,
    kMesh = 8313,
    kText = 8316,
    kLineOrArc = 24451,
    kLeader = 24452,
    kDimension = 24475,
};
}

namespace ZelCoreMenuItem {
enum : int32_t {
    kEditTolerance = 8442,
    kEditMesh = 8499,
    kEditHatch = 8513,
    kEditMText = 8514,
    kEditText = 8537,
    kFindText = 8546,
    kHatchSetOrigin = 11202,
    kHatchSetBoundary = 11220,
    kHatchGenerateBoundary = 11221,
    kSetNestedObjectsByBlock = 11271,
    kJoinCurves = 24453,
    kDimensionStyle = 24455,
};
}
