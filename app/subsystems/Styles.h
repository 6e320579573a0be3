// What the application needs of the style registry, the style browser and materials. The subsystem defines these
// functions.
#pragma once

#include <memory>

class XoApDocument;
class ZelUiCmd;

void registerDefinitionDictionaries(const wchar_t* category);
void unregisterDefinitionDictionaries();
bool isStyledObjectBeingMade();

// The browser is refreshed while the host is idle.
void startStyleBrowser();
void stopStyleBrowser();
void releaseStyleSources();
void registerStyleFacets();
void refreshDisplayTabHighlight(XoApDocument* document, const wchar_t* commandOrContext);
std::unique_ptr<ZelUiCmd> newMaterialDefCommands();
