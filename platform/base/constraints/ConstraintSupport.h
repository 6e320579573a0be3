// Support for the host's constraint commands on product entities.
#pragma once

#include "host/db/SubentityPath.h"

class XoDbEntity;
class XoDbObject;
class XoEdCommand;

// ZelSubentityPicker picks an edge only if every filter accepts it.
namespace ZelSubentityFilters {

using Filter = bool (*)(const XoDbEntity& entity, const XoDbSubentId& part);

void add(Filter filter);  // has no effect if the filter was added before
void remove(Filter filter);
bool isEmpty();
bool accept(const XoDbEntity& entity, const XoDbSubentId& part);

}  // namespace ZelSubentityFilters

namespace ZelConstraintSupport {

// Registers and unregisters the extension that lets the host constrain parts of product entities.
void attachToEntities();
void detachFromEntities();

// A flag for the object modules. It is set while the host chooses the constraints automatically.
void beginAutoConstraining();
bool isAutoConstraining();
void endConstraining();
void commandEnded(const XoEdCommand* command);  // ends constraining, unless the command was transparent

bool isConstraintBarVisible(const XoDbObject* object);  // true if the object is a visible entity

}  // namespace ZelConstraintSupport
