/*
 * Checks an edit that runs in a temporary view of the drawing, with a window shown beside it. The
 * fixture's startEditInView() records the edit, turns the active viewport and the UCS, and shows
 * the window; the tests then look at refused commands, at undo and redo, and at the window when
 * the document or layout changes. They share the id of the edit's record and that of the spare
 * viewport, both of which are valid only after a start.
 */
#include <filesystem>

#include "host/db/objects/Layout.h"
#include "host/ed/Ucs.h"
#include "profiles/inplace/EditInViewSupport.h"
#include "tests/profiles/inplace/InplaceTest.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

class EditInView : public InplaceTest {
protected:
    EditInView() { data().editInViewDialog = std::make_unique<CWnd>(); }

    // Starts an edit in the front view, as other modules do.
    void startEditInView(bool isInReferenceEdit = false) {
        // The whole start runs inside one askWith() call, and a single U takes all of it back.
        askWith(
            [&] {
                const XoDbOpened<XoDbViewportTableRecord> viewport(xoedActiveViewportId(), OpenMode::ForWrite);
                auto spare = std::make_unique<XoDbViewportTableRecord>();
                spare->setName(L"Spare");
                XoDbOpened<XoDbSymbolTable>(database()->tableId(XoDbTable::Viewports), OpenMode::ForWrite)
                    ->add(spare.get(), m_spareViewport);
                // add() has put the record into the table, so the pointer gives it up here; it is
                // closed and not deleted.
                spare.release()->close();
                // The record gets the view and UCS as they are now, before the lines below turn
                // both.
                EXPECT_EQ(ZelDbEditInView::start(database(),
                                                 {viewport->id(), m_spareViewport, viewport->view(),
                                                  Zel::ucsToWorldMatrix(), getCurrentLayoutId(), isInReferenceEdit},
                                                 m_record),
                          ErrorStatus::Ok);
                XoDbViewData front = viewport->view();
                front.direction = {0, -1, 0};
                viewport->setView(front);
                xoedSetCurrentUCS(at(5, 5));
                showEditInView(database(), data());
                return 0;
            },
            L"");
    }
    static bool isPlanView() {
        return XoDbOpened<XoDbViewportTableRecord>(xoedActiveViewportId())->view().direction.isEqualTo({0, 0, 1});
    }

    XoDbObjectId m_record, m_spareViewport;
};

}  // namespace

TEST_F(EditInView, RefusesCommandsThatWouldEndIt) {
    // The drawing needs a file before the edit, so that its write time can show later that the
    // refused QSAVE wrote nothing.
    const std::wstring file = session().home() + L"/front.dwg";
    run(L"QSAVE " + file + L"\n");
    const auto savedAt = std::filesystem::last_write_time(xoToUtf8(file));
    startEditInView();
    for (const std::wstring command : {L"QSAVE", L"CLOSE", L"QUIT"}) {
        run(command + L" ");
        EXPECT_TRUE(said(command + L" cannot be used")) << xoToUtf8(command);
    }
    EXPECT_EQ(std::filesystem::last_write_time(xoToUtf8(file)), savedAt);
    // Drawing goes on as usual, and REFCLOSE is refused only when the edit was started within a
    // reference edit, as the second start shows.
    run(L"LINE 0,0 9,9 \nREFCLOSE ");
    EXPECT_FALSE(said(L"cannot be used"));

    // Erasing the record clears the way for a second start, which stores a new id in m_record.
    XoDbOpened<XoDbObject>(m_record, OpenMode::ForWrite)->erase();
    startEditInView(true);
    run(L"REFCLOSE ");
    EXPECT_TRUE(said(L"REFCLOSE cannot be used"));
}

TEST_F(EditInView, UndoRestoresViewAndRedoShowsTheWindowAgain) {
    startEditInView();
    run(L"U ");
    EXPECT_TRUE(isPlanView());
    // An empty matrix is the identity, so the UCS is back at world from the origin 5,5 that the
    // start had set.
    EXPECT_TRUE(Zel::ucsToWorldMatrix().isEqualTo({}));
    EXPECT_FALSE(data().editInViewDialog->isShown);
    run(L"REDO ");
    EXPECT_EQ(ZelDbEditInView::of(database()), m_record);
    EXPECT_TRUE(data().editInViewDialog->isShown);

    restoreEditInViewById(m_record, ZelEditInViewViewport::Temporary, true);
    EXPECT_TRUE(m_spareViewport.isErased());
}

TEST_F(EditInView, HidesItsWindowInOtherDocumentsAndWarnsOnOtherLayouts) {
    startEditInView();
    XoApDocument* const editing = document();
    const CWnd& window = *data().editInViewDialog;
    session().newDocument();
    EXPECT_FALSE(window.isShown);
    xoapDocManager()->activateDocument(editing);
    run();
    EXPECT_TRUE(window.isShown);

    // The edit was started in the Model layout, so the warning comes only after the switch to a
    // sheet, and it names the layout to go back to.
    EXPECT_FALSE(warnEditInViewOnOtherLayout(database()));
    ASSERT_EQ(xodbSwitchTileMode(*database(), false), ErrorStatus::Ok);
    EXPECT_TRUE(warnEditInViewOnOtherLayout(database()));
    EXPECT_TRUE(said(L"layout \"Model\""));
}
