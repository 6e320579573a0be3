/*
 * Collects the rows that static objects add to a common list, and enters or removes them all in
 * the style register on request. Rows must exist before registerAll runs.
 */
#include "companion/StyleKindRow.h"

#include "base/app/ClassGroups.h"
#include "base/profiles/ProfileDef.h"
#include "ui/styles/StyleRegister.h"

namespace {

// The order in which static objects of different files are constructed is not fixed. A local
// static is made on first use, so the list exists for the first row and outlives the rows.
std::vector<const ZelStyleKindRow*>& rows() {
    static std::vector<const ZelStyleKindRow*> all;
    return all;
}

}  // namespace

ZelStyleKindRow::ZelStyleKindRow(const wchar_t* key, ClassOf objects, ClassOf styles, ClassOf dictionary)
    : m_key(key), m_objects(objects), m_styles(styles), m_dictionary(dictionary) {
    rows().push_back(this);
}

ZelStyleKindRow::~ZelStyleKindRow() {
    std::erase(rows(), this);
}

void ZelStyleKindRow::registerAll() {
    // The same group as the definitions that the core module registers.
    const ZelRmCString group = ZelClassGroups::instance().categoryOf(ZelDbProfileDef::desc());
    // The classes are asked for only now, because they need not exist yet while the static rows
    // are constructed.
    for (const ZelStyleKindRow* row : rows())
        ZelStyleRegister::theRegister().addStyle(group.c_str(), row->m_key, row->m_objects(), row->m_styles(),
                                                 row->m_dictionary(), false, false);
}

void ZelStyleKindRow::unregisterAll() {
    for (const ZelStyleKindRow* row : rows())
        ZelStyleRegister::theRegister().removeStyle(row->m_key);
}
