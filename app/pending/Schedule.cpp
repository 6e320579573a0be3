// Empty stand-ins for what is not built yet. The subsystem removes each function that it defines.
#include "app/subsystems/Schedule.h"

std::shared_ptr<ZelPsdAutoAttachObjectsRecorder> newAutoAttachRecorder(XoDbDatabase*) {
    return nullptr;
}
XoDbObjectIdArray recordedIds(const ZelPsdAutoAttachObjectsRecorder&, ZelRecorded) {
    return {};
}
void clearRecordedIds(ZelPsdAutoAttachObjectsRecorder&, ZelRecorded) {}
void suspendRecorder(ZelPsdAutoAttachObjectsRecorder&, bool) {}
void readAutoAttachVariable(ZelPsdAutoAttachObjectsRecorder&) {}
void autoAttachPropertySets(XoApDocument*, const XoDbObjectIdArray&, const XoDbObjectIdArray&, bool) {}
void updateTagsOfAnchors(XoDbDatabase*) {}
bool isScheduleTag(const XoDbObject&, bool) {
    return false;
}
void addScheduleDataGrips() {}
ZelUiCmd* newScheduleDataCommands() {
    return nullptr;
}
