// Keeps the property data of an external reference intact while it is edited in place.
//
// The copies use the host drawing's property set definition of the same name, if there is one. It can lack properties
// that the file has, and it counts its own sets.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "base/data/ObjectContainer.h"

class XoDbIdMapping;
class XoDbLongTransaction;
class ZelDbPropertySet;

// The values of the originals that their copies can't hold.
class ZelUnsharedValues {
public:
    explicit ZelUnsharedValues(const XoDbLongTransaction& edit);
    ~ZelUnsharedValues();

    void restore() const;  // call this after a check-in has changed the originals

private:
    void remember(XoDbObjectId carrier, XoDbDatabase* drawing);

    struct Former {
        ZelObjectEntry place;
        XoDbObjectId otherDefinition;
        std::unique_ptr<ZelDbPropertySet> set;
    };
    std::vector<Former> m_sets;
    // For a definition of the file, the one of the drawing that lacks some of its properties, or null.
    std::map<XoDbObjectId, XoDbObjectId> m_insufficient;
};

// Lets the definitions of the file go on after the numbers that the edit has given, so that none is given twice.
void countAddedPropertySets(const XoDbLongTransaction& edit, const XoDbIdMapping& copies);
