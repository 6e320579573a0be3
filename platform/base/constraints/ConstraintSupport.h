// What the base library contributes to the host's constraint commands.
#pragma once

#include "host/db/SubentityPath.h"

class XoDbEntity;
class XoDbObject;
class XoEdCommand;

// ZelSubentityPicker only picks an edge that every filter accepts.
namespace ZelSubentityFilters {

using Filter = bool (*)(const XoDbEntity& entity, const XoDbSubentId& part);

void add(Filter filter);  // A filter that is listed already stays listed once.
void remove(Filter filter);
bool isEmpty();
bool accept(const XoDbEntity& entity, const XoDbSubentId& part);

}  // namespace ZelSubentityFilters

namespace ZelConstraintSupport {

// Tells the host that product entities have parts that can be constrained, and withdraws that.
void attachToEntities();
void detachFromEntities();

// Object modules ask whether the host is choosing the constraints itself.
void beginAutoConstraining();
bool isAutoConstraining();
void endConstraining();
void commandEnded(const XoEdCommand* command);  // Ends constraining, unless the command was a transparent one.

bool isConstraintBarVisible(const XoDbObject* object);  // True for an entity that is shown.

}  // namespace ZelConstraintSupport
