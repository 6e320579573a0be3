/*
 * Keeps the screen in step with the record of an edit in a view, whose state holds the stored view
 * and UCS, the layout and two viewports. A message object on the record follows undo and redo,
 * while the free functions show the edit's window and restore or erase a viewport. The restoring
 * and erasing functions that take an id open the record first, do nothing if that fails, and then
 * share the helpers that work on the viewport itself. Commands that would end the edit are
 * recognised by name.
 */
#include "profiles/inplace/EditInViewSupport.h"

#include "app/documents/CoreDocumentData.h"
#include "app/subsystems/Profiles.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/objects/Layout.h"
#include "host/gs/GraphicsManager.h"
#include "profiles/inplace/InplaceTexts.h"
#include "util/text/CoreTexts.h"

using XoDb::OpenMode;

namespace {

// Commands that would close the drawing during the edit, or write it with the temporary view.
constexpr std::wstring_view kEndingCommands[] = {
    L"BODYOUT", L"CLOSE", L"CLOSEALL", L"DXFOUT", L"DVBOUT", L"DWFOUT", L"DWFOUTD", L"IGESOUT", L"IMAGE", L"PSOUT",
    L"QUIT",    L"QSAVE", L"RENAME",   L"SAVE",   L"SAVEAS", L"STLOUT", L"WBLOCK",  L"-WBLOCK", L"WMFOUT"};

XoDbObjectId viewportOf(const ZelDbEditInView& record, ZelEditInViewViewport which) {
    return which == ZelEditInViewViewport::Original ? record.state().originalViewport
                                                    : record.state().temporaryViewport;
}

// The graphics view is released first, while the viewport is still open and can give its id. A
// viewport that cannot be opened is skipped without a report.
void eraseViewport(XoDbObjectId id) {
    if (const XoDbOpened<XoDbViewportTableRecord> viewport(id, OpenMode::ForWrite); viewport) {
        releaseViewportGsView(*viewport);
        zelBaseReportStatus(viewport->erase());
    }
}

}  // namespace

void ZelMsgObjEditInViewEditor::onMessage(XoDbObjectId id, Message message) {
    auto* const data = ZelDocumentDataZelCore::ofDatabase(id.database());
    // Opened even when erased, because the Erased message concerns a record that already is, and
    // its state is still needed below.
    const XoDbOpened<ZelDbEditInView> record(id, OpenMode::ForRead, {.erased = true});
    // An ordinary erase or unerase is ignored; only one that comes from undoing is acted on.
    if (!data || !data->isUndoing() || !record)
        return;
    if (message == Message::Erased) {
        restoreEditInViewView(*record, ZelEditInViewViewport::Original, false);
        // If the layout cannot be opened, spaceOf gets a null block id and the stored UCS is still
        // set.
        const XoDbOpened<XoDbLayout> layout(record->state().layout);
        XoDbSpaces& spaces = id.database()->spaces();
        spaces.setUcs(spaces.spaceOf(layout ? layout->blockId() : XoDbObjectId()), record->state().ucs);
        data->hideEditInViewModelessDialog();
    } else if (message == Message::Unerased) {
        data->showEditInViewModelessDialog();
    }
}

void attachEditInViewMessage(XoDbObjectId id) {
    if (const XoDbOpened<ZelDbEditInView> record(id); record)
        ZelMessages::attachOnce<ZelMsgObjEditInViewEditor>(*record, kZelCoreName);
}

void attachEditInViewMessage(XoDbDatabase* db) {
    attachEditInViewMessage(ZelDbEditInView::of(db));
}

void removeEditInViewMessage(XoDbObjectId record) {
    ZelMessages::detach(record, &ZelMessages::isA<ZelMsgObjEditInViewEditor>);
}

void showEditInView(XoDbDatabase* db, ZelDocumentDataZelCore& data) {
    if (ZelDbEditInView::of(db).isNull())
        return;
    attachEditInViewMessage(db);
    data.showEditInViewModelessDialog();
}

bool isEditInViewEndingCommand(const wchar_t* command) {
    const std::wstring_view name = command;
    // The comparison is exact, so the name must arrive in capitals: QSAVE matches and qsave does
    // not. REFCLOSE counts only while the record says that the edit runs inside a reference edit;
    // without a record the answer is false.
    if (name != L"REFCLOSE" && name != L"_REFCLOSE")
        return std::ranges::count(kEndingCommands, name) > 0;
    const XoDbOpened<ZelDbEditInView> record(ZelDbEditInView::of(xodbWorkingDatabase()));
    return record && record->state().isInReferenceEdit;
}

// --- Views and layouts ---

void restoreEditInViewView(const ZelDbEditInView& record, ZelEditInViewViewport which, bool erase) {
    const XoDbObjectId id = viewportOf(record, which);
    // The viewport is held open only for this if statement, so eraseViewport can open it for write
    // again below.
    if (const XoDbOpened<XoDbViewportTableRecord> viewport(id, OpenMode::ForWrite); viewport)
        zelBaseReportStatus(viewport->setView(record.state().view));
    if (erase)
        eraseViewport(id);
}

void restoreEditInViewById(XoDbObjectId id, ZelEditInViewViewport which, bool erase) {
    if (const XoDbOpened<ZelDbEditInView> record(id); record)
        restoreEditInViewView(*record, which, erase);
}

void eraseEditInViewViewport(XoDbObjectId id, ZelEditInViewViewport which) {
    if (const XoDbOpened<ZelDbEditInView> record(id); record)
        eraseViewport(viewportOf(*record, which));
}

void releaseViewportGsView(const XoDbViewportTableRecord& viewport) {
    xogsGetManager()->releaseViewOf(viewport.id());
}

bool warnEditInViewOnOtherLayout(XoDbDatabase* db) {
    // Without a record the layout id is null, the layout does not open and the result is false, so
    // a drawing with no edit gives no warning.
    const XoDbOpened<ZelDbEditInView> record(ZelDbEditInView::of(db));
    const XoDbOpened<XoDbLayout> layout(record ? record->state().layout : XoDbObjectId());
    if (!layout || layout->id() == xodbLayoutManager().currentLayout(db))
        return false;
    zelPrintFailure(ZelInplace::Text::EditInViewOnOtherLayout, layout->layoutName());
    return true;
}

XoDbObjectId getCurrentLayoutId() {
    return xodbLayoutManager().currentLayout();
}
