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
std::unique_ptr<ZelUiCmd> newDraftingToolCommands();
std::unique_ptr<ZelUiCmd> newEntRefCommands();
std::unique_ptr<ZelUiCmd> newConnectionGraphCommands();
std::unique_ptr<ZelUiCmd> newPlineExtCommands();
std::unique_ptr<ZelUiCmd> newIsolateObjectsCommands();
