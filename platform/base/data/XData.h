// Reads and writes the extended data that one application stores on drawing objects. The data consists of integers
// (filed as "1070 key, 1071 value") and texts ("1070 key, 1000 text"), each with a key.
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
    enum class Mode { Read, Write };  // Write registers the application in the drawing
    ZelXDataAccess(const wchar_t* application, XoDbDatabase* db, Mode mode);

    void setInteger(int16_t key, int32_t value) { m_items[key] = value; }
    void setText(int16_t key, const ZelRmCString& text) { m_items[key] = text; }
    std::optional<int32_t> integer(int16_t key) const;  // nullopt also if the item is a text
    std::optional<ZelRmCString> text(int16_t key) const;
    bool isEmpty() const { return m_items.empty(); }
    void clear() { m_items.clear(); }

    bool read(const XoDbObject& object);                // false if the object has no data of the application
    Volo::ErrorStatus write(XoDbObject& object) const;  // without items, removes the application's data

private:
    ZelRmCString m_application;
    std::map<int16_t, std::variant<int32_t, ZelRmCString>> m_items;
};
