/*
 * Moves the editor from the sheet into a viewport and sets the world UCS on construction, and
 * takes both back on destruction. The members record only what was really changed, so the
 * destructor undoes no more than that. The database is noted once and must outlive the object.
 */
#include "export/ModelSpaceSwitcher.h"

#include "base/app/VariableNames.h"
#include "base/data/Dictionaries.h"
#include "export/ExportOptions.h"
#include "host/db/Opened.h"
#include "host/db/objects/Layout.h"
#include "host/ed/Ucs.h"
#include "host/ed/input/CommandInput.h"
#include "util/documents/SysVarStack.h"

namespace {

// Returns whether the editor is inside a viewport afterwards.
bool enterViewport(const XoDbDatabase& database) {
    // A layout's viewports include the sheet itself, so with fewer than two there is none to
    // enter.
    if (const XoDbOpened<XoDbLayout> layout(xodbLayoutManager().currentLayout(&database));
        !layout || layout->viewports().length() < 2)
        return false;
    xoedCommandS(XoRb::Text, L"_MSPACE", 0);
    // The mode is read again because the command may have had no effect.
    return ZelExport::spaceMode(&database) != ZelExport::kPaperSpace;
}

}  // namespace

ZelModelSpaceSwitcher::ZelModelSpaceSwitcher() : m_database(xodbWorkingDatabase()) {
    if (!m_database)
        return;
    const Zel::Unrecorded unrecorded(m_database);
    if (ZelExport::spaceMode(m_database) == ZelExport::kPaperSpace) {
        m_hasLeftSheet = enterViewport(*m_database);
        if (!m_hasLeftSheet)
            return;
    }
    int keepsUcs = 0;
    XoGeMatrix3d ucs;
    // The UCS is saved only once the switch has worked. With the variable at 1 it is left alone.
    if (Zelu::getSysVar(Zel::Variable::kUcsKeep, keepsUcs) == Volo::ErrorStatus::Ok && keepsUcs != 1 &&
        xoedGetCurrentUCS(ucs) == XoResult::Normal && xoedSetCurrentUCS(XoGeMatrix3d::kIdentity) == XoResult::Normal)
        m_savedUcs = ucs;
}

ZelModelSpaceSwitcher::~ZelModelSpaceSwitcher() {
    if (!m_database)
        return;
    const Zel::Unrecorded unrecorded(m_database);
    // The UCS was saved inside the viewport, so it is restored before the editor goes back to the
    // sheet.
    if (m_savedUcs)
        xoedSetCurrentUCS(*m_savedUcs);
    if (m_hasLeftSheet)
        xoedCommandS(XoRb::Text, L"_PSPACE", 0);
}
