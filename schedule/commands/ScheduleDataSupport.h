// Helpers for the editors of property data, in this module and in others.
#pragma once

#include <map>

#include "base/data/ObjectContainer.h"
#include "host/rx/Class.h"
#include "system/text/Text.h"

// The classes that a definition can apply to, as display names by class name.
class ZelCoreUiScheduleData {
public:
    ZelCoreUiScheduleData();
    virtual ~ZelCoreUiScheduleData() = default;

    std::map<ZelRmCString, ZelRmCString> entityClasses;
    std::map<ZelRmCString, ZelRmCString> relatedClasses;  // for style-based definitions
};

XoArray<XoRxClass*> classesFromNames(const ZelRmCStringArray& names);  // skips unknown names

// --- Related objects, such as the style of an entity, carry the sets of style-based definitions ---
// Both functions take the first related object that has a name and is of one of the classes; no classes means any. They
// return InvalidInput without objects, or if no provider of related objects is installed.

// Returns NotApplicable if the object has none.
Volo::ErrorStatus findRelatedObject(XoDbObjectId object, const XoArray<XoRxClass*>& classes, XoDbObjectId& related,
                                    ZelRmCString& name);
// Appends one for each object. Returns InvalidInput if an object has none; the others are still listed.
Volo::ErrorStatus collectRelatedObjects(const ZelObjectContainer& objects, const XoArray<XoRxClass*>& classes,
                                        XoDbObjectIdArray& related, ZelRmCStringArray& names, bool& namesDiffer);

// --- Where the data of a definition is read for an object ---

struct ZelScheduleDataSource {
    enum Kind : int32_t {
        kObject = 0,        // the object itself, with its whole path
        kRelated = 1,       // a related object, without a path
        kProjectLevel = 2,  // the object, with the path from the level that the project has chosen
    };
    XoDbObjectId object;
    XoDbObjectIdArray path;
    Kind kind = kObject;

    bool operator==(const ZelScheduleDataSource&) const = default;
};

Volo::ErrorStatus resolveScheduleDataSource(XoDbObjectId object, const XoDbObjectIdArray& path, XoDbObjectId definition,
                                            ZelScheduleDataSource& source);
// Leaves out the objects that have no related object for a style-based definition.
Volo::ErrorStatus resolveScheduleDataSources(const ZelObjectContainer& objects, XoDbObjectId definition,
                                             std::vector<ZelScheduleDataSource>& sources);

// Returns the level of the path on which the project keeps the object's data; 0 without a project.
int projectDataLevel(XoDbObjectId object, const XoDbObjectIdArray& path);
