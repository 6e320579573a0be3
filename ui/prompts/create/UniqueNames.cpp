/*
 * Decides whether a name is free, and keeps the set of used names apart from the object's own
 * name. A check sees only the used and reserved names, so the own name passes as long as it is not
 * in either set. The methods that change names move them between the set and the own name to keep
 * that true.
 */
#include "ui/prompts/create/UniqueNames.h"

#include "base/app/Messages.h"
#include "util/text/CoreTexts.h"

namespace {

enum NameMessage : int32_t { kName = 14122, kEmpty = 23567, kInUse = 23648, kReserved = 23660 };

// Returns false in every case, so that a check can report and fail in one expression.
template <class... Args>
bool refuse(bool showsMessage, NameMessage message, const Args&... arguments) {
    if (showsMessage)
        Zel::showFailure(kZelCoreName, message, arguments...);
    return false;
}

}  // namespace

// The copy is trimmed, so a name of blanks counts as empty. The first failed test decides the
// message.
bool ZelUniqueNameValidator::checkName(ZelRmCString name, const Names& used, const Names& reserved, bool showsMessage) {
    name.trim();
    if (name.isEmpty())
        return refuse(showsMessage, kEmpty, zelText(kName));
    if (reserved.contains(name))
        return refuse(showsMessage, kReserved, name);
    return !used.contains(name) || refuse(showsMessage, kInUse);
}

bool ZelUniqueNameValidator::contains(const ZelRmCString& name) const {
    return (!m_ownName.isEmpty() && m_ownName.equalsNoCase(name)) || m_used.contains(name);
}

bool ZelUniqueNameValidator::addName(const ZelRmCString& name) {
    if (!name.isEmpty())
        m_used.insert(name);
    return !name.isEmpty();
}

void ZelUniqueNameValidator::removeName(const ZelRmCString& name) {
    // The own name is cleared only if the set did not contain the name.
    if (m_used.erase(name) == 0 && m_ownName.equalsNoCase(name))
        m_ownName.clear();
}

void ZelUniqueNameValidator::renameName(const ZelRmCString& oldName, const ZelRmCString& newName) {
    if (oldName == m_ownName) {
        m_ownName = newName;
    } else {
        removeName(oldName);
        addName(newName);
    }
}

void ZelUniqueNameValidator::setOwnName(const ZelRmCString& name) {
    if (name == m_ownName)
        return;
    // With own name A and used name B, setting B leaves A as used and B as own. An empty previous
    // name is not added.
    addName(m_ownName);
    m_used.erase(name);
    m_ownName = name;
}
