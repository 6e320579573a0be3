// A mask of a 100 by 100 square at the origin, whose profile the tests edit in place.
#pragma once

#include "app/documents/CoreDocumentData.h"
#include "base/grip/GripManager.h"
#include "base/inplace/EditInPlaceProfile.h"
#include "base/inplace/InplaceEdits.h"
#include "base/units/Ucs.h"
#include "host/ap/LongTransactionManager.h"
#include "system/windows/Window.h"
#include "tests/support/MaskTest.h"
#include "util/documents/SysVarStack.h"
#include "util/selection/Pickfirst.h"

// The constructor draws one mask, start() opens its edit, and the tests read the outcome through
// component(), edited() and state(). The helpers ask for the current document and database each
// time, so after startInNewDrawing() they speak of the new drawing.
class InplaceTest : public MaskTest {
protected:
    InplaceTest() { setUpDrawing(); }

    void setUpDrawing(const std::string& shape = kSquare) {
        m_definition = define(L"M", shape);
        m_mask = place(m_definition);
        // The window starts out hidden, so state() reports it only once an edit has shown it.
        data().inPlaceEditDialog = std::make_unique<CWnd>();
        data().inPlaceEditDialog->isShown = false;
    }
    void startInNewDrawing(const std::string& shape = kSquare) {
        session().newDocument();
        setUpDrawing(shape);
        start();
    }
    void start() { runOn({m_mask}, L"ZelMaskProfileEdit "); }

    ZelDocumentDataZelCore& data() const { return *ZelDocumentDataZelCore::of(document()); }
    // Needs a running edit, since the list of components must not be empty.
    XoDbObjectId component() const { return ZelInplaceEdits::components(database()).at(0); }
    ZelGeProfile edited() const { return *XoDbOpened<ZelDbEditInPlaceProfile>(component())->profile(); }
    static XoDbObjectIdArray selection() {
        XoDbObjectIdArray ids;
        Zelu::getPickfirstIds(ids);
        return ids;
    }

    // Returns the names of those parts of a running edit that are present; kRunning lists all of them.
    static constexpr const char* kRunning = "registry component grips transaction variable window ";
    // Looks up each part on its own, so an edit that ended halfway gives a text between "" and
    // kRunning. Each name ends in a space and the order is that of kRunning, because tests compare
    // the whole text.
    std::string state() const {
        const XoDbObjectIdArray components = Zel::objectsOfClass(database(), ZelDbEditInPlaceProfile::desc());
        int variable = 0;
        Zelu::getSysVar(L"ZELEIPINPROGRESS", variable);
        const std::pair<const char*, bool> parts[] = {
            {"registry ", ZelInplaceEdits::isEdited(m_mask)},
            {"component ", !components.isEmpty()},
            {"grips ", !components.isEmpty() && !ZelGripManager::instance().grips(components[0]).empty()},
            {"transaction ", !xoapLongTransactionManagerPtr()->current(database()).isNull()},
            {"variable ", variable != 0},
            {"window ", data().inPlaceEditDialog->isShown},
        };
        std::string text;
        for (const auto& [name, isThere] : parts)
            text += isThere ? name : "";
        return text;
    }

    // start() edits whatever m_mask holds, so a test assigns another mask to it to edit that one.
    XoDbObjectId m_definition, m_mask;
};
