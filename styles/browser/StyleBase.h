// The bases of the implementation objects of the style browser.
#pragma once

#include <utility>

#include "ui/styles/AddTable.h"
#include "ui/styles/StyleRegister.h"

// Holds the notifications that wait until the host is idle. Each subclass defines its own flags.
class ZelDiImpNotifiyBase {
public:
    ZelDiImpNotifiyBase() = default;
    virtual ~ZelDiImpNotifiyBase() = default;
    ZelDiImpNotifiyBase(const ZelDiImpNotifiyBase&) = delete;
    ZelDiImpNotifiyBase& operator=(const ZelDiImpNotifiyBase&) = delete;

    void setFlag(uint32_t flag) { m_flags |= flag; }

protected:
    // Clears the flag and returns whether it was set.
    bool takeFlag(uint32_t flag) { return std::exchange(m_flags, m_flags & ~flag) & flag; }

private:
    uint32_t m_flags = 0;
};

// The kind of style that a context, source, file or style belongs to.
struct ZelDiStyleData {
    const ZelStyleRegisterData* record;
    XoRxClass* objectClass;  // may be null
    ZelRmCString dictionaryKey;

    XoRxClass* styleClass() const { return record->styleClass(); }
    ZelDict dictionaryIn(XoDbDatabase* db) const {
        ZelDict dictionary;
        dictionary.set(dictionaryKey.c_str(), styleClass(), objectClass, record->flag(), db);
        return dictionary;
    }
};

class ZelDiImpStyleBase : public ZelDiImpNotifiyBase {
public:
    explicit ZelDiImpStyleBase(ZelDiStyleData data) : m_data(std::move(data)) {}
    const ZelDiStyleData& data() const { return m_data; }

private:
    ZelDiStyleData m_data;
};

// What sources and files need of their context.
class IZelDiStyleSourceHost {
public:
    virtual const ZelDiStyleData& styleData() const = 0;
    virtual const ZelDiAddTableRow* addTableRow() const = 0;  // null if the context has none
    virtual const ZelRmCString& contextKey() const = 0;
    virtual Volo::ErrorStatus validateStyle(XoDbObjectId style, const wchar_t* name) const = 0;
    virtual Volo::ErrorStatus contentLibraryFolders(ZelRmCStringArray& paths) const = 0;

protected:
    ~IZelDiStyleSourceHost() = default;
};
