// The numbers of the texts of sections and elevations, in resources/strings/ZelCore80/sections.txt.
#pragma once

#include <cstdint>

namespace ZelSectionText {
enum : int32_t {
    // The progress window.
    kProgressTitle = 22965,
    kCollecting = 22966,
    kDrawing = 22967,

    // Prompts.
    kInsertionPointOrDialog = 22969,
    kReplacing2d = 22970,
    kReplacing3d = 22971,
    kPlacing2d = 22972,
    kPlacing3d = 22973,
    kKind = 22974,
    kStyleName = 22975,
    kDisplaySetName = 22976,
    kSelectObjects = 22980,
    kSelect2dResult = 22982,
    kSelect3dResult = 22983,

    // Lists and messages.
    kDisplaySetList = 22977,
    kDisplaySet = 22978,
    kObjectsSelected = 22981,
    kEditsKeptInCopy = 23226,
    kNothingToSection = 23256,
    kReferenceNotSaved = 23257,
    kReferenceNotLoaded = 23258,
    kFormerSectionErased = 30371,
};
}
