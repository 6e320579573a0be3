#include "ui/styles/StyleRegister.h"

#include "app/CoreApp.h"
#include "app/Entry.h"
#include "app/subsystems/Styles.h"
#include "base/app/ClassGroups.h"
#include "base/blocks/MaskBlockDef.h"
#include "base/blocks/MaskBlockRef.h"
#include "base/blocks/MvBlockDef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/entity/DbEntity.h"
#include "base/profiles/ProfileDef.h"
#include "host/db/Opened.h"
#include "host/rx/LibraryRange.h"

namespace {

// The kinds of definitions that this library registers.
constexpr struct {
    const wchar_t* key;
    XoRxClass* (*objectClass)();  // null for profiles, which no object uses as its style
    XoRxClass* (*styleClass)();
    XoRxClass* (*dictionaryClass)();
} kDefinitions[] = {
    {ZelDbMaskBlockDef::kDictionary, &ZelDbMaskBlockRef::desc, &ZelDbMaskBlockDef::desc,
     &ZelDbMaskBlockDefDictionary::desc},
    {ZelDbMvBlockDef::kDictionary, &ZelDbMvBlockRef::desc, &ZelDbMvBlockDef::desc, &ZelDbMvBlockDefDictionary::desc},
    {ZelDbProfileDef::kDictionary, nullptr, &ZelDbProfileDef::desc, &ZelDbProfileDefDictionary::desc},
};

}  // namespace

void registerDefinitionDictionaries(const wchar_t* category) {
    for (const auto& kind : kDefinitions)
        ZelStyleRegister::theRegister().addStyle(category, kind.key, kind.objectClass ? kind.objectClass() : nullptr,
                                                 kind.styleClass(), kind.dictionaryClass(), /*flag=*/false,
                                                 /*skipObjectClass=*/false);
}

void unregisterDefinitionDictionaries() {
    for (const auto& kind : kDefinitions)
        ZelStyleRegister::theRegister().removeStyle(kind.key);
}

ZelStyleRegisterData::ZelStyleRegisterData(const wchar_t* key, XoRxClass* objectClass, XoRxClass* styleClass,
                                           XoRxClass* dictionaryClass, bool flag) {
    if (!styleClass || !dictionaryClass || !styleClass->isDerivedFrom(ZelDbDictRecord::desc()) ||
        !dictionaryClass->isDerivedFrom(ZelDict::desc()))
        return;
    m_key = ZelRmCString(key);
    m_objectClass = objectClass;
    m_styleClass = styleClass;
    m_dictionaryClass = dictionaryClass;
    m_flag = flag;
}

XoDbObjectId ZelStyleRegisterData::styleIdOf(const ZelDbEntity& object) const {
    return object.styleId();
}

static const XoRxLeftoverCheck kForgetsStyles(nullptr, [](const XoRxLibraryRange& library) {
    ZelStyleRegister::theRegister().removeThoseOf(library);
    return size_t{0};
});

ZelStyleRegister& ZelStyleRegister::theRegister() {
    static ZelStyleRegister theOne;
    return theOne;
}

bool ZelStyleRegister::addStyle(const wchar_t* group, const wchar_t* key, XoRxClass* objectClass, XoRxClass* styleClass,
                                XoRxClass* dictionaryClass, bool flag, bool skipObjectClass) {
    return addStyleData(new ZelStyleRegisterData(key, objectClass, styleClass, dictionaryClass, flag), group,
                        skipObjectClass);
}

bool ZelStyleRegister::addStyleData(ZelStyleRegisterData* made, const wchar_t* group, bool skipObjectClass) {
    std::unique_ptr<ZelStyleRegisterData> record(made);
    if (!record || !record->isValid())
        return false;
    removeStyle(record->getKey().c_str());
    ZelClassGroups& groups = ZelClassGroups::instance();
    if (record->objectClass() && !skipObjectClass)
        groups.add(group, record->objectClass()->name());
    groups.add(group, record->dictionaryClass()->name());
    m_records.push_back(std::move(record));
    return true;
}

const ZelStyleRegisterData* ZelStyleRegister::find(const wchar_t* key) const {
    for (const Records* records : {&m_records, &m_removed}) {
        const auto at = std::find_if(records->rbegin(), records->rend(),
                                     [&](const auto& record) { return record->getKey().equalsNoCase(key); });
        if (at != records->rend())
            return at->get();
    }
    return nullptr;
}

void ZelStyleRegister::removeStyle(const wchar_t* key) {
    const auto at = std::find_if(m_records.begin(), m_records.end(),
                                 [&](const auto& record) { return record->getKey().equalsNoCase(key); });
    if (at == m_records.end())
        return;
    m_removed.push_back(std::move(*at));
    m_records.erase(at);
}

void ZelStyleRegister::removeThoseOf(const XoRxLibraryRange& library) {
    for (Records* records : {&m_records, &m_removed}) {
        library.eraseFrom(*records);
        for (XoRxClass* (ZelStyleRegisterData::*classOf)() const :
             {&ZelStyleRegisterData::objectClass, &ZelStyleRegisterData::styleClass,
              &ZelStyleRegisterData::dictionaryClass})
            library.eraseFrom(*records, [&](const auto& record) { return ((*record).*classOf)(); });
    }
}

bool ZelStyleRegister::getStyle(int index, ZelRmCString& key, XoRxClass*& objectClass, XoRxClass*& styleClass,
                                XoRxClass*& dictionaryClass, bool& flag) const {
    ZelStyleRegisterData* record = nullptr;
    if (!getStyleData(index, record))
        return false;
    key = record->getKey();
    objectClass = record->objectClass();
    styleClass = record->styleClass();
    dictionaryClass = record->dictionaryClass();
    flag = record->flag();
    return true;
}

bool ZelStyleRegister::getStyleData(int index, ZelStyleRegisterData*& record) const {
    record = index >= 0 && index < numStyles() ? m_records[static_cast<size_t>(index)].get() : nullptr;
    return record != nullptr;
}

bool ZelStyleRegister::markStyle(XoDbObjectId id, bool unmark) {
    if (unmark)
        return m_marked.remove(id);
    if (m_marked.contains(id) || !XoDbOpened<ZelDbDictRecord>(id))
        return false;
    m_marked.append(id);
    return true;
}

ZelRegDefsUiBase::ZelRegDefsUiBase(XoDbDatabase* db, const wchar_t* key) : ZelRegDefsUi(db, zelCoreApp(), key) {}
