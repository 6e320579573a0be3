// A loaded reference can differ from its file where that serves to show it, for instance if it has sections that are
// out of date. These changes never reach the file: they are taken back before it is locked for an edit, and can be made
// again after the edit.
#pragma once

#include <functional>

class XoDbDatabase;

// Takes back the former changes of this kind and then calls `change`, which can change any object of the reference.
// Undo doesn't record that. Does nothing while the file is edited in place.
void xodbChangeForShowing(XoDbDatabase& reference, const std::function<void()>& change);
void xodbTakeBackShownChanges(XoDbDatabase& reference);
// Returns whether xodbChangeForShowing must be called again: an edit has ended since the changes were taken back, or
// undo has resumed one.
bool xodbMustRenewShownChanges(const XoDbDatabase& reference);
