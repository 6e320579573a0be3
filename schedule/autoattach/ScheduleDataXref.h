// Adds, removes and finds property sets on a chosen level of an object's block path (see LocatedPropertySets.h). A
// drawing that lacks the definition imports it from another drawing of the path.
//
//   NotApplicable   there is no object, or no level qualifies
//   InvalidInput    an empty name, a null id, a level outside the path, or no document
//   KeyNotFound     there is no such definition or set
//   OtherDocument   the level's drawing belongs to another document
//   LockFailed      the level's drawing is an external reference that cannot be written
#pragma once

#include "base/properties/LocatedPropertySets.h"
#include "host/rx/ErrorStatus.h"

class XoApDocument;
class ZelScheduleDataEditContext;
class ZelXrefWriteLockSet;
struct ZelObjectEntry;

namespace ZelScheduleDataXref {

using Context = ZelScheduleDataEditContext;
using Status = Volo::ErrorStatus;

void locatePropertySets(XoDbObjectId object, ZelLocatedPropertySetMap& located);
void locatePropertySets(XoDbObjectId object, const XoDbObjectIdArray& path, ZelLocatedPropertySetMap& located);
void releaseLocatedPropertySets(ZelLocatedPropertySetMap& located);

// A holder, given without a path, stands for level 0 of its object. A set that is there already counts as success. With
// `copyValues` a new set takes the values that the object has on the levels further in.
Status attachPropertySet(Context& context, const ZelRmCString& name, XoDbObjectId object, const XoDbObjectIdArray& path,
                         int level, bool copyValues);
Status removePropertySet(Context& context, const ZelRmCString& name, XoDbObjectId object, const XoDbObjectIdArray& path,
                         int level);
// The same two, which also keep the map up to date. The record of a failed attach stays in it, without sets.
Status attachPropertySet(Context& context, const ZelRmCString& name, XoDbObjectId object, const XoDbObjectIdArray& path,
                         int level, ZelLocatedPropertySetMap& located, bool copyValues);
Status removePropertySet(Context& context, const ZelRmCString& name, XoDbObjectId object, const XoDbObjectIdArray& path,
                         int level, ZelLocatedPropertySetMap& located);
// The work of those four. The record names the definition, and gains or loses the set.
Status addPropertySet(Context& context, XoDbObjectId object, const XoDbObjectIdArray& path, int level,
                      ZelLocatedPropertySets& record, bool copyValues);
Status deletePropertySet(Context& context, XoDbObjectId object, const XoDbObjectIdArray& path, int level,
                         ZelLocatedPropertySets& record);

// Attaches a set to the target itself, which can be a style and can belong to an external reference.
Status attachPropertySetToTarget(Context& context, XoDbObjectId definition, XoDbObjectId target);

// Both return NoDatabase if there is no drawing to look in.
Status findPropertySetDefinition(const ZelRmCString& name, XoDbDatabase* db, XoDbObjectId& id);
Status findPropertySet(const ZelRmCString& name, XoDbObjectId object, const XoDbObjectIdArray& path, int level,
                       XoDbObjectId& set);

// Finds the outermost level on which the document may change the object's data.
Status findEligibleLevel(const XoApDocument* document, int mode, XoDbObjectId object, const XoDbObjectIdArray& path,
                         int& level);
Status getDrawingAtLevel(const XoApDocument* document, XoDbObjectId object, const XoDbObjectIdArray& path, int level,
                         ZelRmCString& fileName, bool& isInProject);
XoDbDatabase* databaseAtLevel(XoDbObjectId object, const XoDbObjectIdArray& path, int level);  // null outside the path
XoArray<XoDbDatabase*> collectPathDatabases(XoDbObjectId object, const XoDbObjectIdArray& path);  // outermost first

// These take a place whose path is empty if the set is stored on the object itself, and a definition of the drawing
// that stores the set. Without `locks` an external reference is changed without locking its file.
XoDbObjectId findPropertySetAt(const ZelObjectEntry& place, XoDbObjectId definition);  // null if there is none
Status addPropertySetAt(ZelXrefWriteLockSet* locks, const ZelObjectEntry& place, XoDbObjectId definition,
                        bool copyValues, XoDbObjectId& set);

}  // namespace ZelScheduleDataXref
