// The numbers of the texts in resources/strings/ZelCore80/layers.txt.
#pragma once

#include <cstdint>

#include "util/text/CoreTexts.h"

namespace ZelLayerText {

// The constants are grouped by use, not by number, so each needs its own value. One added without
// a value after kDamagedStandard, 11743, would become 11744, which is the text of
// kLinetypeMissing.
enum : int32_t {
    // Standards
    kFirstFieldName = 11715,
    kNewFieldName = 11812,
    kNoStandard = 11816,
    kDamagedStandard = 11743,
    // The numbers from kFirstFieldName to this one are no unbroken run of field texts; 11735 and
    // 11736, for example, belong to groups below.
    kLastDescriptiveField = 11750,
    kDuplicateStandard = 11810,
    kStandardInUse = 11852,
    kNameIsNoFileName = 19110,

    // Reasons why a text does not fit a descriptive field
    kValueNotAllowed = 11538,
    kValueTooShort = 11539,
    kValueMissing = 11540,
    kNoSuchField = 11541,
    kValueDoesNotFit = 11542,

    // The text form of a standard
    kCannotWriteText = 11795,
    kUnnamedStandard = 11871,
    kFieldNumberMissing = 11736,
    kBadComponentPosition = 11738,
    kBadFieldNumber = 11739,
    kComponentPositionsMissing = 11745,
    kLevelNotOpen = 11751,
    kLevelNotAllowed = 11752,

    // The audit
    kAuditComponent = 11799,
    // The audit uses 11799 to 11808 without a gap, and 11810 is kDuplicateStandard, so the run can
    // grow upwards by one number at most.
    kAuditResult = 11800,
    kAuditDefaultWidth = 11801,
    kAuditComponentErrors = 11802,
    kAuditErrors = 11803,
    kAuditDefaultPattern = 11804,
    kAuditTitle = 11805,
    kAuditComponentWarnings = 11806,
    kAuditWarnings = 11807,
    kAuditNoBoundary = 11808,

    // Layer states
    kNewLayerName = 11868,
    kLayersNotWritten = 11735,
    kCannotFreezeCurrent = 11737,
    kInvalidLayerName = 11740,
    kLayerExists = 11742,
    kLinetypeMissing = 11744,
    kCannotRenameLayerZero = 11746,
    kCannotRenameReferenceLayer = 30372,
    kTurnCurrentOff = 11794,

    // Snapshots
    kReplaceSnapshot = 11549,
    kMissingReferenceLayers = 11550,
    kImportFailed = 11904,
    kInvalidSnapshotName = 11905,
    kGroupCodeFileType = 11908,
    kCommaFileType = 11909,
    kArchiveFileType = 11910,
    kTextFileType = 11920,
};

}  // namespace ZelLayerText
