// Display properties define how the components of an object look in one representation. Up to four levels can have
// them; those of the highest level that has any are used.
#pragma once

#include "base/data/DbObject.h"
#include "base/display/DisplayItems.h"

class ZelDbDispRep;

class ZelDbDispProps : public ZelDbObject {
    XO_CLASS(ZelDbDispProps)

public:
    virtual void initFromDatabase(XoDbDatabase* db);  // sets the defaults that depend on the drawing

    XoDbObjectId representationId() const { return m_representation; }
    Volo::ErrorStatus setRepresentationId(XoDbObjectId id) { return assign(m_representation, id); }

    // Components are identified by their markers. A component without a look here keeps the one set by its object.
    ZelDispItem::Look look(int64_t component) const;
    Volo::ErrorStatus setLook(int64_t component, const ZelDispItem::Look& look);
    void applyTo(ZelDispItem& item) const;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectId m_representation;
    std::map<int64_t, ZelDispItem::Look> m_looks;
};

struct ZelDisplayLevel {
    enum Number : uint32_t {
        kDefaults = 1,    // the representation's defaults
        kStyle = 2,       // the object's style
        kDefinition = 3,  // a definition that takes precedence over the style
        kObject = 4,
    };

    uint32_t level = kDefaults;
    XoDbObjectId owner;
    XoDbObjectId properties;  // null if the owner has none for the representation

    // Describes a level whose owner is a style or a definition. The entity must also have a Style relation to that
    // owner, so that it is redrawn when the properties change.
    static ZelDisplayLevel ofStyle(Number level, XoDbObjectId style, XoDbObjectId representation);

    bool isActive() const { return level != kDefaults && !properties.isNull(); }
    ZelRmCString displayName() const;  // empty if the owner cannot be read
};

namespace Zel {
// Returns the levels of an entity, lowest first. A style has the defaults and itself; other objects have no levels.
XoArray<ZelDisplayLevel> displayLevels(const XoDbObject& object, const ZelDbDispRep& representation);
// Returns the display properties of the highest level that has any.
XoDbObjectId effectiveDisplayProps(const XoDbObject& object, const ZelDbDispRep& representation);
}  // namespace Zel
