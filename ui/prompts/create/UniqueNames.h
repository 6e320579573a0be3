// Called only by other modules.
#pragma once

#include <set>

#include "system/text/Text.h"

// Checks whether an object can get a name. The object's own name is allowed. Names are compared without regard to case.
class ZelUniqueNameValidator {
public:
    using Names = std::set<ZelRmCString, XoLessNoCase>;

    virtual ~ZelUniqueNameValidator() = default;

    bool isValidName(const ZelRmCString& name, bool showsMessage) const {
        return checkName(name, m_used, reservedNames, showsMessage);
    }
    // Ignores blanks at both ends.
    static bool checkName(ZelRmCString name, const Names& used, const Names& reserved, bool showsMessage);

    bool contains(const ZelRmCString& name) const;  // including the object's own name
    bool addName(const ZelRmCString& name);         // false for an empty name
    void removeName(const ZelRmCString& name);
    void renameName(const ZelRmCString& oldName, const ZelRmCString& newName);
    void setOwnName(const ZelRmCString& name);  // the previous one then counts as used
    void clearOwnName() { m_ownName.clear(); }

    Names reservedNames;

private:
    Names m_used;
    ZelRmCString m_ownName;
};
