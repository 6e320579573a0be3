// What the application needs of the drafting tools, constraint support and isolation. The subsystem defines these
// functions.
#pragma once

#include <memory>

class XoApDocument;
class XoEdCommandStackReactor;
class XoEdSubSelectFilter;
class ZelUiCmd;

std::shared_ptr<XoEdSubSelectFilter> newDynamicUcsFilter(XoApDocument* document);
std::shared_ptr<XoEdCommandStackReactor> newConstraintCommandStackReactor();
void detachConstraintCommandReactors();
void addTemporaryConstraintRemover();
void removeTemporaryConstraintRemover();
void addConstraintBarExtension();
void removeConstraintBarExtension();
ZelUiCmd* newDraftingToolCommands();
ZelUiCmd* newEntRefCommands();
ZelUiCmd* newConnectionGraphCommands();
ZelUiCmd* newPlineExtCommands();
ZelUiCmd* newIsolateObjectsCommands();
