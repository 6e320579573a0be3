// The extended data of one application on drawing objects, as items by key: integers (an item "1070 key, 1071 value")
// and texts ("1070 key, 1000 text").
#pragma once

#include <map>
#include <optional>
#include <variant>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

class XoDbObject;

class ZelXDataAccess {
public:
    enum class Mode { Read, Write };  // writing needs a registered application: it is registered now
    ZelXDataAccess(const wchar_t* application, XoDbDatabase* db, Mode mode);

    void setInteger(int16_t key, int32_t value) { m_items[key] = value; }
    void setText(int16_t key, const ZelRmCString& text) { m_items[key] = text; }
    std::optional<int32_t> integer(int16_t key) const;  // none also for a text
    std::optional<ZelRmCString> text(int16_t key) const;
    bool isEmpty() const { return m_items.empty(); }
    void clear() { m_items.clear(); }

    bool read(const XoDbObject& object);                // false when it has no data of the application
    Volo::ErrorStatus write(XoDbObject& object) const;  // without items the application's data goes

private:
    ZelRmCString m_application;
    std::map<int16_t, std::variant<int32_t, ZelRmCString>> m_items;
};

namespace Zel {

// Every object of the drawing that carries extended data of the application, of any for null; not open.
XoDbObjectIdArray objectsWithXData(XoDbDatabase* db, const wchar_t* application);

}  // namespace Zel
