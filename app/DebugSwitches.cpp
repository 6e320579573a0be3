/*
 * Defines the library's debugging switches as constants with static storage, each built from a key
 * and a description. Three can be used by other files, while the array at the end is private to
 * this one.
 */
#include "app/DebugSwitches.h"

// Without the header's extern declaration, a const at namespace scope would have internal linkage.
const ZelDebugSwitch zelNoSilhouetteRefresh(L"disableSilhouetteEdgeForceUpdateInViewDirChange",
                                            L"Disable Silhouette Edge Refresh when view direction changed.");
const ZelDebugSwitch zelAlertInsertionBaseChange(L"show_insbase_changed_alert",
                                                 L"Throw an assert to alert that the insbase has been changed!");
const ZelDebugSwitch zelFixFirstSubentity(L"AddTempFixConstraintOnFirstSubent",
                                          L"Adding Temporary Fix Constraint On First selected Subent.");

namespace {

// These switches are listed for developers but have no effect in this library.
const ZelDebugSwitch kListed[] = {
    {L"PU_KeepUpdating", L"PU- Enable to see complete draw result"},
    {L"PU_HideProgressiveUpdateMessage", L"PU- Show Progressive Update Start End Message"},
    {L"PU_UseProgressiveUpdateStreamBuffer", L"PU- Use Progressive Update Stream Buffer for a real sketch result."},
};

}  // namespace
