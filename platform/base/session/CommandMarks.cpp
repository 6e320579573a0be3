/*
 * Records the calls that report selections, reference edits and stretches in one object, as flags
 * or as counts that only grow.
 */
#include "base/session/CommandMarks.h"

namespace {

ZelCommandMarks marks;

}  // namespace

// The reference is to the live object, so copy a count before comparing it with a later one.
const ZelCommandMarks& zelBaseCommandMarks() {
    return marks;
}
void zelBaseQuickSelectMark(bool on) {
    marks.quickSelect = on;
}
// The session is ignored: all sessions share the mark.
void zelBaseRefEditMark(ZelBaseSession*, bool on) {
    marks.refEdit = on;
}
void zelBaseAnchorSelectionHook() {
    ++marks.anchorSelectionHooks;
}
bool zelBasePickfirstSettled() {
    return marks.pickfirstSettled;
}
void zelBasePickfirstUpdate() {
    ++marks.pickfirstUpdates;
}
void zelBaseStretchEnded(XoDbDatabase*) {
    ++marks.stretchesEnded;
}
void ZelDynamicInput::refresh() {
    ++marks.dynamicInputRefreshes;
}
ZelDynamicInput* zelBaseDynamicInput(ZelBaseSession*) {
    static ZelDynamicInput input;
    return &input;
}
