#pragma once

#include <set>

#include "system/text/Text.h"

// Tells whether a name can be given to an object. The object's own name counts as free. Names are compared without
// case.
class ZelUniqueNameValidator {
public:
    using Names = std::set<ZelRmCString, XoLessNoCase>;

    virtual ~ZelUniqueNameValidator() = default;

    bool isValidName(const ZelRmCString& name, bool showsMessage) const {
        return checkName(name, m_used, reservedNames, showsMessage);
    }
    // Blanks at both ends don't count.
    static bool checkName(ZelRmCString name, const Names& used, const Names& reserved, bool showsMessage);

    bool contains(const ZelRmCString& name) const;  // also the own name
    bool addName(const ZelRmCString& name);         // false for an empty one
    void removeName(const ZelRmCString& name);
    void renameName(const ZelRmCString& oldName, const ZelRmCString& newName);
    void setOwnName(const ZelRmCString& name);  // the former one is another object's from now on
    void clearOwnName() { m_ownName.clear(); }

    Names reservedNames;

private:
    Names m_used;
    ZelRmCString m_ownName;
};
