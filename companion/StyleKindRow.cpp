#include "companion/StyleKindRow.h"

#include "base/app/ClassGroups.h"
#include "base/profiles/ProfileDef.h"
#include "ui/styles/StyleRegister.h"

namespace {

std::vector<const ZelStyleKindRow*>& rows() {
    static std::vector<const ZelStyleKindRow*> all;
    return all;
}

}  // namespace

ZelStyleKindRow::ZelStyleKindRow(const wchar_t* key, const wchar_t* objectClass, const wchar_t* styleClass,
                                 const wchar_t* dictionaryClass)
    : m_key(key), m_objectClass(objectClass), m_styleClass(styleClass), m_dictionaryClass(dictionaryClass) {
    rows().push_back(this);
}

ZelStyleKindRow::~ZelStyleKindRow() {
    std::erase(rows(), this);
}

void ZelStyleKindRow::registerAll() {
    // The same group as the definitions that the core module registers.
    const ZelRmCString group = ZelClassGroups::instance().categoryOf(ZelDbProfileDef::desc());
    for (const ZelStyleKindRow* row : rows())
        ZelStyleRegister::theRegister().addStyle(group.c_str(), row->m_key, xorxFindClass(row->m_objectClass),
                                                 xorxFindClass(row->m_styleClass),
                                                 xorxFindClass(row->m_dictionaryClass), false, false);
}

void ZelStyleKindRow::unregisterAll() {
    for (const ZelStyleKindRow* row : rows())
        ZelStyleRegister::theRegister().removeStyle(row->m_key);
}
