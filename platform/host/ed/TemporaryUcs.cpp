/*
 * Brings back the user's own UCS for a scope while a temporary one is current. XoEdTemporaryUcs
 * objects list themselves with their drawing, and XoEdUcsOfUser searches that list, swaps the
 * matrices and swaps them back when destroyed.
 */
#include "host/ed/TemporaryUcs.h"

#include <algorithm>
#include <vector>

#include "host/db/ChangeJournal.h"
#include "host/db/Database.h"
#include "host/ed/Ucs.h"

namespace {

std::vector<const XoEdTemporaryUcs*>& temporaries() {  // the outermost first
    static std::vector<const XoEdTemporaryUcs*> all;
    return all;
}

// Needs a working database. The push and pop of DBMOD must enclose the change.
void setUnrecorded(const XoGeMatrix3d& ucs) {
    XoDbDatabase& drawing = *xodbWorkingDatabase();
    drawing.pushDbmod();
    const XoUnrecorded unrecorded(*drawing.journal());
    xoedSetCurrentUCS(ucs);
    drawing.popDbmod();
}

}  // namespace

XoEdTemporaryUcs::XoEdTemporaryUcs(const XoGeMatrix3d& ofUser) : m_drawing(xodbWorkingDatabase()), m_ofUser(ofUser) {
    temporaries().push_back(this);
}

XoEdTemporaryUcs::~XoEdTemporaryUcs() {
    std::erase(temporaries(), this);
}

XoEdUcsOfUser::XoEdUcsOfUser() {
    // With nested temporaries the outermost counts, since an inner one starts when a temporary UCS
    // is already current.
    const auto outermost =
        std::ranges::find(temporaries(), xodbWorkingDatabase(), [](const auto* each) { return each->m_drawing; });
    if (outermost == temporaries().end())
        return;
    xoedGetCurrentUCS(m_temporary.emplace());
    setUnrecorded((*outermost)->m_ofUser);
}

XoEdUcsOfUser::~XoEdUcsOfUser() {
    if (m_temporary)
        setUnrecorded(*m_temporary);
}
