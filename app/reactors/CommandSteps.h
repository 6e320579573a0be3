// Steps that the editor reactor's handling of command starts, command ends and drawing comparisons share.
#pragma once

#include <string_view>

class XoDbDatabase;
class ZelDatabaseDataZelBase;
class ZelUpdateController;

namespace ZelCommandSteps {

template <class... Names>
bool isOneOf(std::wstring_view name, const Names&... names) {
    return ((name == names) || ...);
}

// These two return null without a working drawing.
ZelDatabaseDataZelBase* workingData();
ZelUpdateController* workingUpdates();

void forgetChanges(ZelDatabaseDataZelBase& data);
// Updates the objects that depend on those that were changed since the last update. The end of a command does this for
// its drawing; before an external reference is saved, it must be done there.
void updateDependentObjects(XoDbDatabase& db);
int currentStyleKind();  // Returns the Zel::visualStyleKind of the current view.

// While two drawings are compared, commands that would change or export them are refused.
void startComparing();
void stopComparing();
// Notifies the applications when an undo, or the end of a reference edit, passes through a comparison.
void notifyCompareUndo(XoDbDatabase* db, std::wstring_view command);
// Sends the updates that must follow a comparison command. Does nothing for other commands.
void finishComparing(std::wstring_view command);

}  // namespace ZelCommandSteps
