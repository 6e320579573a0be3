// The properties of an object by name, as the palette and the modify dialogs show and change them. They come from the
// object's automation wrapper, which says of what kind each one is. Points and directions count from the current UCS.
#pragma once

#include <string>
#include <vector>

#include "host/ap/Automation.h"
#include "host/db/ObjectId.h"
#include "system/com/Automation.h"

class ZelObjectProperties {
public:
    explicit ZelObjectProperties(XoDbObjectId entity);
    explicit ZelObjectProperties(IUnknown* wrapper);
    // Takes over an entity that is in no drawing.
    static XoComPtr<IVoloBaseObject2> wrap(XoDbObject* object);

    // For an object whose place its command decides: its location and rotation are neither shown nor changed, nor are
    // the flags for placing it on screen.
    void leaveOutPlace() { m_hasPlace = false; }

    struct Value {
        std::wstring name, text;
    };
    std::vector<Value> values() const;  // each text is one that `set` accepts

    // Sets a property to what the user has typed. Returns an empty text, or else why that is not possible, like "it is
    // not a length".
    std::wstring set(const std::wstring& property, const std::wstring& typed);

private:
    const XoPropertyInfo* find(const std::wstring& property) const;
    bool isOffered(const XoPropertyInfo& property) const;
    std::wstring textOf(const XoPropertyInfo& property, const XoVariant& value) const;
    std::optional<XoVariant> read(const XoPropertyInfo& property, const std::wstring& typed) const;
    double angleOfUcs() const;

    XoComPtr<IDispatch> m_wrapper;  // null if the object can't be opened
    std::vector<XoPropertyInfo> m_properties;
    bool m_hasPlace = true;
};

// Returns a line "NAME=VALUE" for each property that all the entities have. Where they differ, the value is "*varies*".
std::vector<std::wstring> zelSharedProperties(const XoDbObjectIdArray& entities);
