// The numbers of the general commands' local names. Their texts are in resources/strings/ZelCore80/ui.txt.
#pragma once

#include <cstdint>

namespace ZelGeneralCommandText {

enum : int32_t {
    kDrawingUnits = 11521,
    kFileOpenMessage = 11522,
    kObjectCopyMessage = 11523,
    kRelationDump = 11524,
    kEnhancedReferenceDump = 11525,
    kRelationShow = 11526,
    kEnhancedReferenceShow = 11527,
    kRelationUpdate = 11528,
    kPostDxfinFix = 11529,
    kSelectDisplayConfiguration = 11532,
    kVersion = 11533,
    kDrawingVersion = 11535,
    kXrefConfiguration = 11921,
    kFileSaveMessage = 11927,
    kSyncInsertionUnits = 12095,
    kRelationUpdateAll = 24564,

    // The two texts after each of these are what the command opens: in this edition, and in the other one.
    kSkillBuilders = 24353,
    kInterfaceOverview = 24356,
    kWhereIsMyCommand = 24359,
    kHelpActiveX = 24365,
    kNewFeaturesWorkshop = 24375,
    kRibbonCommandLocator = 24378,
};

}  // namespace ZelGeneralCommandText
