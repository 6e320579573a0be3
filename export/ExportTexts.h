// The numbers of the texts in resources/strings/ZelCore80/export.txt.
#pragma once

#include "util/text/CoreTexts.h"

namespace ZelExportText {
// Each number selects an entry of the text file, so the two must change together. The enum is
// unscoped, so that its values pass as int32_t without a cast.
enum : int32_t {
    // Commands and prompts.
    kExportCommand = 11960,
    kReferenceEditActive = 11961,
    // The names and texts of a keyword list must keep the order of the global names next to them
    // in ExportPrompts.cpp, because an answer is handled by its index.
    kBindTypeNames = 11963,
    kBindTypeTexts = 11964,
    // Also read by listSettings, which cuts the list at "/" and takes the name at the index of the
    // version in kFileVersions.
    kVersionNames = 11965,
    kVersionTexts = 11966,
    // Receives five values in this order: version, yes or no for binding, bind type, prefix and
    // suffix.
    kSettings = 12019,
    // Needs a place for the list of keywords, which askForOptions formats into it.
    kAskOption = 12020,
    kOptionNames = 12021,
    kOptionTexts = 12022,
    kAskVersion = 12024,
    kAskBind = 12025,
    kAskBindType = 12026,
    kAskPrefix = 12027,
    kAskSuffix = 12028,
    kAskMaintain = 12034,
    kNo = 12040,
    kYes = 12041,
    // Two names separated by "/". listSettings takes the second for kInsert and the first
    // otherwise.
    kListedBindTypes = 12042,
    kPrintCommand = 24577,
    kSelectToPrint = 24578,

    // Files.
    kUntitled = 12008,
    kAskFileName = 12009,
    kFolderNotWritable = 12010,
    kFileInUse = 12011,
    kCopyNotResolved = 12012,
    kAskOverwrite = 12023,

    // External references.
    kBindingFailed = 11968,
    // Yes means to go on with unbound references. The dialog made of the kUnbound texts below asks
    // the same with two buttons.
    kAskLeaveUnbound = 11996,
    kBinding = 12013,
    kNotBindable = 12014,
    kLeftUnbound = 12015,
    kUnboundInstruction = 12076,
    kUnboundContent = 12077,
    kUnboundStop = 12078,
    kUnboundStopNote = 12079,
    kUnboundContinue = 12080,
    kUnboundContinueNote = 12081,

    // Exploding.
    kNoProductData = 11969,
    kExplodeFailed = 11974,
    kLayersNotFrozen = 11975,
    kNoDisplayData = 11976,
    kBlockNotWritable = 11977,
    kConfigurationNotOpened = 11978,
    kViewportNotOpened = 11980,
    kViewportNotWritable = 11981,
    kLayoutNotOpened = 11983,
    kExplodingViewport = 11985,
    kExplodingObject = 11986,
    // These three do not follow the order of the space modes, in which model space comes before
    // paper space, so a table has to map a mode to its text.
    kPaperSpace = 11991,
    kModelSpace = 11992,
    kModelThroughViewport = 11993,
    kObjectsRemain = 11994,
    kObjectNotOpened = 12016,
    kExplodingBlock = 12017,
    kBlockNotMade = 12018,

    // Short names.
    kShorteningFailed = 11984,
    kShorteningBlocks = 11997,
    kShorteningDimensionStyles = 11998,
    kShorteningLayers = 11999,
    kShorteningLinetypes = 12000,
    kShorteningApplications = 12001,
    kShorteningTextStyles = 12002,
    kShorteningUcs = 12003,
    kShorteningViewports = 12004,
    kShorteningViews = 12005,
    kNameKept = 12006,
    kNameChanged = 12007,

    // Clean-up.
    kNotOpenedForErase = 11970,
    kCleanUpFailed = 11971,
    kDictionaryNotRemoved = 11972,
    kDictionaryNotWritable = 11973,
    kLayerNotLocked = 11979,
    kExtensionNotReleased = 11982,
    kErasing = 11987,
    kNotErased = 11988,
    kRemovingDictionary = 11989,
    kReleasingExtension = 11990,
    kReleasingExtensions = 11995,

    // Entries of the packaging dialog's format list.
    kExploded2000 = 12085,
    kExploded2004 = 12084,
    kExploded2007 = 12087,
    kExploded2010 = 12086,
    kExploded2013 = 24474,
    kExploded2018 = 24562,
};
}  // namespace ZelExportText

namespace ZelExport {

// Prints the message with the text of the status, unless the status is Ok, and returns the status.
inline Volo::ErrorStatus report(int32_t message, Volo::ErrorStatus status) {
    // Since the status is handed back unchanged, a caller can report and return it in one
    // expression.
    if (status != Volo::ErrorStatus::Ok)
        zelPrintFailure(message, voloErrorStatusText(status));
    return status;
}

}  // namespace ZelExport
