// What the application needs of property data and tags. The subsystem defines these functions.
#pragma once

#include <memory>

#include "host/db/ObjectId.h"

class XoApDocument;
class XoDbDatabase;
class XoDbIdMapping;
class XoDbObject;
class ZelPsdAutoAttachObjectsRecorder;
class ZelUiCmd;

// The recorder lists new and changed objects. It attaches itself to the drawing, if there is one.
std::shared_ptr<ZelPsdAutoAttachObjectsRecorder> newAutoAttachRecorder(XoDbDatabase* db);

enum class ZelRecorded { Entities, Definitions };
XoDbObjectIdArray recordedIds(const ZelPsdAutoAttachObjectsRecorder& recorder, ZelRecorded kind);
void clearRecordedIds(ZelPsdAutoAttachObjectsRecorder& recorder, ZelRecorded kind);
void suspendRecorder(ZelPsdAutoAttachObjectsRecorder& recorder, bool suspended);
// Definitions that were copied because copied objects use them are not for objects that the drawing already had.
void forgetDefinitionsThatCameAlong(ZelPsdAutoAttachObjectsRecorder& recorder, const XoDbIdMapping& copies);

// Called when the system variable has changed.
void readAutoAttachVariable(ZelPsdAutoAttachObjectsRecorder& recorder);

// Makes one pass over what was recorded; with `force`, over every definition of the drawing.
void autoAttachPropertySets(XoApDocument* document, const XoDbObjectIdArray& objects,
                            const XoDbObjectIdArray& definitions, bool force);

// Resizes the tags for the current scale.
void updateTagsOfAnchors(XoDbDatabase* db);

bool isScheduleTag(const XoDbObject& object, bool anchorSuffices);
void addScheduleDataGrips();
std::unique_ptr<ZelUiCmd> newScheduleDataCommands();
