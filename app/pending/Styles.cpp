// Empty stand-ins for what is not built yet. The subsystem removes each function that it defines.
#include "app/subsystems/Styles.h"

void startStyleBrowser() {}
void stopStyleBrowser() {}
void releaseStyleSources() {}
void registerStyleFacets() {}
void refreshDisplayTabHighlight(XoApDocument*, const wchar_t*) {}
ZelUiCmd* newMaterialDefCommands() {
    return nullptr;
}
