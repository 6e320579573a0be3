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

// The kind of style that a context, source, file or style belongs to. Its record and classes are looked up by name each
// time, since the module that defines them can be unloaded and loaded again.
struct ZelDiStyleData {
    ZelRmCString dictionaryKey;
    ZelRmCString objectClassName;  // may be empty

    XoRxClass* objectClass() const {
        return objectClassName.isEmpty() ? nullptr : xorxFindClass(objectClassName.c_str());
    }
    // Without the module, this is the base class of all styles.
    XoRxClass* styleClass() const { return record() ? record()->styleClass() : ZelDbDictRecord::desc(); }
    XoRxClass* dictionaryClass() const { return record() ? record()->dictionaryClass() : ZelDict::desc(); }
    ZelDict dictionaryIn(XoDbDatabase* db) const {
        ZelDict dictionary;
        dictionary.set(dictionaryKey.c_str(), styleClass(), objectClass(), record() && record()->flag(), db);
        return dictionary;
    }

private:
    const ZelStyleRegisterData* record() const { return ZelStyleRegister::theRegister().find(dictionaryKey.c_str()); }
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
