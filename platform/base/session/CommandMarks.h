// Flags that the editor module sets around commands.
#pragma once

class XoDbDatabase;
class ZelBaseSession;
class ZelGripManager;

struct ZelCommandMarks {
    bool quickSelect = false, refEdit = false, pickfirstSettled = true;
    int anchorSelectionHooks = 0, pickfirstUpdates = 0, stretchesEnded = 0, dynamicInputRefreshes = 0;
};
const ZelCommandMarks& zelBaseCommandMarks();
void zelBaseQuickSelectMark(bool on);
void zelBaseRefEditMark(ZelBaseSession* session, bool on);
void zelBaseAnchorSelectionHook();
bool zelBasePickfirstSettled();
void zelBasePickfirstUpdate();
void zelBaseStretchEnded(XoDbDatabase* db);

class ZelDynamicInput {
public:
    void refresh();
};
ZelDynamicInput* zelBaseDynamicInput(ZelBaseSession* session);
ZelGripManager* zelBaseGripSettings(ZelBaseSession* session);
