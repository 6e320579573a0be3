// What prompts that ask for objects share.
#pragma once

#include "host/db/ObjectId.h"
#include "ui/prompts/Question.h"

// What a host's pick of one entity answered, for the question's loop: the host tells Enter from a miss only by its
// error number. A miss is told to the user and asked again.
int zelPickAnswer(int hostResult);

// Whether the object may be picked while a long transaction has checked objects out: true without one.
bool zelIsInWorkSet(XoDbObjectId id);

// What the user selected before the command. False without a document that keeps it.
bool zelGetSelectedBefore(XoDbObjectIdArray& ids);
