/*
 * Maintains the tabs of a drawing and the block behind each. A layout and its block refer to each
 * other by id, and both links are set when the layout is created. The block names carry state:
 * "*Paper_Space" marks the sheet that was shown last, so a switch between sheets swaps names, and
 * deletion and undo settle them again. The manager has no data of its own and reads the dictionary
 * of layouts and the header on each call. The functions for viewports find the drawing and leave
 * the switching to its spaces.
 */
#include "host/db/objects/Layout.h"

#include "host/db/DatabaseParts.h"
#include "host/db/EventSink.h"
#include "host/db/ObjectAccess.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/tables/SymbolNames.h"
#include "host/rx/ResultBuffer.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbLayout, XoDbObject, &xorxMake<XoDbLayout>, L"LAYOUT")

namespace {

constexpr wchar_t kModelTab[] = L"Model";
constexpr wchar_t kModelSpace[] = L"*Model_Space";
constexpr wchar_t kPaperSpace[] = L"*Paper_Space";

const XoDbDatabase* orWorking(const XoDbDatabase* database) {
    return database ? database : xodbWorkingDatabase();
}
XoDbDatabase* orWorking(XoDbDatabase* database) {
    return database ? database : xodbWorkingDatabase();
}

// Gives null for an id that isn't a block and for a block without a layout, such as an ordinary
// block definition.
const XoDbLayout* layoutOf(XoDbObjectId block) {
    const auto* record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(block);
    return record ? XoDbObjectAccess::peek<XoDbLayout>(record->layoutId()) : nullptr;
}

// Returns the current layout, or "Model" if the current one was erased.
const XoDbLayout* currentLayoutOf(const XoDbDatabase& drawing) {
    const XoDbObjectId id = drawing.header().id(XoDbSetting::CurrentLayout);
    return id.isErased() ? layoutOf(drawing.modelSpaceId()) : XoDbObjectAccess::peek<XoDbLayout>(id);
}

// Tries the plain name first, then numbers from 2. If "*Paper_Space" and "*Paper_Space2" are
// taken, the result is "*Paper_Space3". A gap left by a deleted sheet is filled again.
std::wstring freePaperSpaceName(const XoDbDatabase& drawing) {
    std::wstring name = kPaperSpace;
    for (int number = 2; !xodbFindRecord(drawing, XoDbTable::Blocks, name.c_str()).isNull(); ++number)
        name = kPaperSpace + std::to_wstring(number);
    return name;
}

// Ensures that exactly one sheet is called "*Paper_Space": the current one, otherwise the one that was shown last,
// otherwise the first.
void nameSheets(XoDbDatabase& drawing) {
    std::vector<XoDbBlockTableRecord*> sheets;
    // The layout needs no null check, since layouts() only returns ids that it could read as
    // layouts. They come in tab order, so the first sheet is the leftmost paper tab.
    for (const XoDbObjectId id : xodbLayoutManager().layouts(&drawing))
        if (const auto* layout = XoDbObjectAccess::peek<XoDbLayout>(id); !layout->isModelType())
            if (auto* sheet = XoDbObjectAccess::peek<XoDbBlockTableRecord>(layout->blockId()))
                sheets.push_back(sheet);
    const auto isShownLast = [](const XoDbBlockTableRecord* sheet) {
        return xoEqualNoCase(sheet->name(), kPaperSpace);
    };
    const XoDbLayout* current = currentLayoutOf(drawing);
    auto chosen = std::find_if(sheets.begin(), sheets.end(), [&](const XoDbBlockTableRecord* sheet) {
        return current && sheet->id() == current->blockId();
    });
    if (chosen == sheets.end())
        chosen = std::find_if(sheets.begin(), sheets.end(), isShownLast);
    // Without any sheets, begin and end are equal, so nothing is chosen and the renaming below is
    // skipped.
    if (chosen == sheets.end())
        chosen = sheets.begin();
    // The other sheet gives up the name before the chosen one takes it. If the current sheet is
    // "*Paper_Space2" and another is "*Paper_Space", the other becomes "*Paper_Space3", as both
    // names are still in use at that moment, and then the current one becomes "*Paper_Space".
    for (XoDbBlockTableRecord* sheet : sheets)
        if (sheet != *chosen && isShownLast(sheet))
            XoDbBlockAccess::setNameUnchecked(*sheet, freePaperSpaceName(drawing));
    if (chosen != sheets.end())
        XoDbBlockAccess::setNameUnchecked(**chosen, kPaperSpace);
}

ErrorStatus makeLayout(XoDbDatabase& drawing, const wchar_t* name, const std::wstring& blockName,
                       XoDbObjectId& layoutId, XoDbObjectId& blockId) {
    // Both containers are opened before anything is created, so a failure here leaves the drawing
    // as it was.
    XoDbWriteScope<XoDbDictionary> layouts(drawing.dictionaryId(XoDbHostDictionary::Layouts));
    XoDbWriteScope<XoDbSymbolTable> blocks(drawing.tableId(XoDbTable::Blocks));
    if (!layouts || !blocks)
        return layouts ? blocks.status() : layouts.status();
    auto block = std::make_unique<XoDbBlockTableRecord>();
    XoDbBlockAccess::setNameUnchecked(*block, blockName);
    if (const auto status = blocks->add(block.get(), blockId); status != ErrorStatus::Ok)
        return status;
    // The table has accepted the block, so the smart pointer must not delete it any more.
    XoDbBlockTableRecord& placedBlock = *block.release();
    auto layout = std::make_unique<XoDbLayout>();
    const auto status = layouts->add(name, layout.get(), layoutId);
    if (status == ErrorStatus::Ok) {
        // Links the block to the layout. The opposite link is set by createLayout, which relies on
        // the layout still being open for write on return.
        XoDbBlockAccess::setLayout(placedBlock, layoutId);
        layout.release();
    } else {
        // The block is already in the table, so it is erased rather than deleted, and no sheet
        // without a layout remains. The layout itself is deleted by its smart pointer.
        placedBlock.erase();
    }
    placedBlock.close();
    return status;
}

}  // namespace

// ---- layouts ----

bool XoDbLayout::isModelType() const {
    // Decided by the block, not by the name or the tab order. A layout outside a drawing is not of
    // the model type.
    return database() && m_block == database()->modelSpaceId();
}

XoDbObjectIdArray XoDbLayout::viewports() const {
    XoDbObjectIdArray ids;
    const auto* block = isModelType() ? nullptr : XoDbObjectAccess::peek<XoDbBlockTableRecord>(m_block);
    if (block)
        for (const XoDbObjectId id : XoDbBlockAccess::entities(const_cast<XoDbBlockTableRecord&>(*block)))
            if (!id.isErased() && id.runtimeClass() == XoDbViewport::desc())
                ids.push_back(id);
    return ids;
}

XoDbObjectId XoDbLayout::viewportId(int number) const {
    for (const XoDbObjectId id : viewports())
        if (const auto* viewport = XoDbObjectAccess::peek<XoDbViewport>(id); viewport && viewport->number() == number)
            return id;
    return {};
}
XoDbObjectId XoDbLayout::overallViewportId() const {
    return viewportId(XoDbViewportNumber::Sheet);
}

ErrorStatus XoDbLayout::setPaperSize(const XoGePoint2d& size) {
    // Written as a positive test, so that NaN is refused as well as zero and negative sizes. The
    // scale below follows the same rule.
    return size.x > 0 && size.y > 0 ? assign(m_paperSize, size) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbLayout::setPlotScale(double scale) {
    return scale > 0 ? assign(m_plotScale, scale) : ErrorStatus::InvalidInput;
}

ErrorStatus XoDbLayout::subErase(bool erasing) {
    // Only erasing is refused, so restoring an erased layout passes for every type.
    return erasing && isModelType() ? ErrorStatus::NotApplicable : ErrorStatus::Ok;
}

// Undo doesn't change which layout is current. This repairs the setting if the current layout was removed, and the
// names of the sheets, which depend on it.
void XoDbLayout::subRestored() {
    XoDbDatabase& drawing = *database();
    // The setting is repaired first, because nameSheets prefers the sheet of the current layout.
    if (isErased() && drawing.header().id(XoDbSetting::CurrentLayout) == id())
        xodbLayoutManager().setCurrentLayout(kModelTab, &drawing);
    nameSheets(drawing);
}

ErrorStatus XoDbLayout::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    // The order is part of the stored format, and fileIn must read the same values in the same
    // sequence.
    filer->writeString(m_name);
    filer->writeSoftPointerId(m_block);
    filer->writePoint2d(m_paperSize);
    filer->writeDouble(m_plotScale);
    return filer->writeInt32(m_tabOrder);
}
ErrorStatus XoDbLayout::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    filer->readString(m_name);
    filer->readSoftPointerId(m_block);
    filer->readPoint2d(m_paperSize);
    filer->readDouble(m_plotScale);
    return filer->readInt32(m_tabOrder);
}

// ---- the manager ----

XoDbLayoutManager& xodbLayoutManager() {
    static XoDbLayoutManager manager;
    return manager;
}

// The two ids are only assigned on success, so the caller's values survive a failure.
ErrorStatus XoDbLayoutManager::createLayout(const wchar_t* name, XoDbObjectId& layout, XoDbObjectId& block,
                                            XoDbDatabase* database) {
    XoDbDatabase* drawing = orWorking(database);
    if (!drawing)
        return ErrorStatus::NoDatabase;
    if (xodbSNValid(name, 0, drawing) != XoResult::Normal)
        return ErrorStatus::InvalidInput;
    if (!findLayout(name, drawing).isNull())
        return ErrorStatus::DuplicateKey;
    const bool isModel = xoEqualNoCase(name, kModelTab);
    XoDbObjectId layoutId, blockId;
    const auto status =
        makeLayout(*drawing, name, isModel ? kModelSpace : freePaperSpaceName(*drawing), layoutId, blockId);
    if (status != ErrorStatus::Ok)
        return status;
    // The layout is still open for write, since it was just added to its dictionary.
    auto* made = XoDbObjectAccess::peek<XoDbLayout>(layoutId);
    // The fields are set directly instead of through assign, so the write access has to be
    // asserted here.
    made->assertWritable();
    made->m_name = name;
    made->m_block = blockId;
    // The new layout is already in the dictionary and is counted. The first paper layout after
    // "Model" gets 2 - 1 = 1, the next one 3 - 1 = 2.
    made->m_tabOrder = isModel ? 0 : layouts(drawing).length() - 1;
    made->close();
    if (!isModel) {
        auto sheet = std::make_unique<XoDbViewport>();
        const XoGePoint2d size = made->paperSize();
        XoDbViewData view;
        // The overall viewport covers the paper and looks at the same area. For the default paper
        // of 420 by 297, both centres are at 210, 148.5 and the sizes are equal, so the sheet
        // appears at a scale of 1.
        view.centre = {size.x / 2, size.y / 2};
        view.width = size.x;
        view.height = size.y;
        sheet->setCenterPoint({view.centre.x, view.centre.y, 0});
        sheet->setWidth(size.x);
        sheet->setHeight(size.y);
        sheet->setView(view);
        XoDbWriteScope<XoDbBlockTableRecord> paper(blockId);
        XoDbObjectId id;
        // The block owns the viewport only after a successful append. Otherwise the smart pointer
        // deletes it.
        if (paper && paper->append(sheet.get(), id) == ErrorStatus::Ok)
            sheet.release()->close();
    }
    layout = layoutId;
    block = blockId;
    return ErrorStatus::Ok;
}

ErrorStatus XoDbLayoutManager::deleteLayout(const wchar_t* name, XoDbDatabase* database) {
    XoDbDatabase* drawing = orWorking(database);
    const XoDbObjectId id = findLayout(name, drawing);
    const auto* layout = XoDbObjectAccess::peek<XoDbLayout>(id);
    // This also covers a missing drawing, for which findLayout returns a null id, so the drawing
    // can be used from here on.
    if (!layout)
        return ErrorStatus::KeyNotFound;
    // The count includes "Model". With "Model" and one paper layout it is 2, and the deletion is
    // refused; with 3 it is allowed.
    if (layout->isModelType() || layouts(drawing).length() <= 2)
        return ErrorStatus::NotApplicable;
    // Has to happen before the erasure, so that the setting doesn't refer to an erased layout.
    if (currentLayout(drawing) == id)
        setCurrentLayout(kModelTab, drawing);
    const XoDbObjectId block = layout->blockId();
    if (XoDbWriteScope<XoDbLayout> opened(id); !opened || opened->erase() != ErrorStatus::Ok)
        return opened ? ErrorStatus::NotDone : opened.status();
    if (const XoDbWriteScope<XoDbBlockTableRecord> sheet(block); sheet)
        sheet->erase();
    // The deleted sheet may have been the one called "*Paper_Space", so the names are settled
    // again.
    nameSheets(*drawing);
    return ErrorStatus::Ok;
}

XoDbObjectId XoDbLayoutManager::findLayout(const wchar_t* name, const XoDbDatabase* database) const {
    const XoDbDatabase* drawing = orWorking(database);
    XoDbObjectId id;
    if (const auto* names =
            drawing ? XoDbObjectAccess::peek<XoDbDictionary>(drawing->dictionaryId(XoDbHostDictionary::Layouts))
                    : nullptr)
        names->find(name, id);
    return id;
}

XoDbObjectIdArray XoDbLayoutManager::layouts(const XoDbDatabase* database) const {
    const XoDbDatabase* drawing = orWorking(database);
    const auto* names =
        drawing ? XoDbObjectAccess::peek<XoDbDictionary>(drawing->dictionaryId(XoDbHostDictionary::Layouts)) : nullptr;
    std::vector<std::pair<int, XoDbObjectId>> ordered;
    if (names)
        for (XoDbDictionaryIterator at(*names); !at.done(); at.next())
            if (const auto* layout = XoDbObjectAccess::peek<XoDbLayout>(at.objectId()))
                ordered.emplace_back(layout->tabOrder(), at.objectId());
    // The sort is stable, so layouts with equal tab orders keep their sequence from the
    // dictionary.
    std::stable_sort(ordered.begin(), ordered.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    XoDbObjectIdArray ids;
    for (const auto& entry : ordered)
        ids.push_back(entry.second);
    return ids;
}

// If the current layout was erased, this returns the id of "Model", while the setting in the
// header still has the old one.
XoDbObjectId XoDbLayoutManager::currentLayout(const XoDbDatabase* database) const {
    const XoDbDatabase* drawing = orWorking(database);
    const XoDbLayout* layout = drawing ? currentLayoutOf(*drawing) : nullptr;
    return layout ? layout->id() : XoDbObjectId();
}

std::wstring XoDbLayoutManager::currentLayoutName(const XoDbDatabase* database) const {
    const auto* layout = XoDbObjectAccess::peek<XoDbLayout>(currentLayout(database));
    return layout ? layout->layoutName() : L"";
}

ErrorStatus XoDbLayoutManager::setCurrentLayout(const wchar_t* name, XoDbDatabase* database) {
    XoDbDatabase* drawing = orWorking(database);
    const auto* next = XoDbObjectAccess::peek<XoDbLayout>(findLayout(name, drawing));
    if (!next)
        return ErrorStatus::KeyNotFound;
    // Compares with the raw setting rather than with currentLayout(). If the current layout was
    // erased, currentLayout() already reports "Model", and a switch to "Model" would return here
    // without repairing the setting.
    if (next->id() == drawing->header().id(XoDbSetting::CurrentLayout))
        return ErrorStatus::Ok;
    const bool isSeen = drawing == xodbWorkingDatabase();  // the editor only shows the working drawing
    if (isSeen)
        xodbEventSink()->layoutToBeSwitched(currentLayoutName(drawing).c_str(), next->layoutName());

    auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(next->blockId());
    auto* shownLast = XoDbObjectAccess::peek<XoDbBlockTableRecord>(drawing->paperSpaceId());
    // Two sheets exchange their names. If A is "*Paper_Space" and B, the next one, is
    // "*Paper_Space2", then B becomes "*Paper_Space" and A "*Paper_Space2". Both have the same
    // name for a moment, which is why the unchecked setter is used. A switch to "Model" changes no
    // names, so the last sheet can still be found.
    if (!next->isModelType() && block && shownLast && block != shownLast) {
        const std::wstring itsName = block->name();
        XoDbBlockAccess::setNameUnchecked(*block, kPaperSpace);
        XoDbBlockAccess::setNameUnchecked(*shownLast, itsName);
    }
    drawing->spaces().switchTo(*next);

    if (isSeen)
        xodbEventSink()->layoutSwitched(next->layoutName());
    return ErrorStatus::Ok;
}

ErrorStatus xodbSwitchTileMode(XoDbDatabase& database, bool isOn) {
    const XoDbLayout* layout = layoutOf(isOn ? database.modelSpaceId() : database.paperSpaceId());
    // Goes through the manager, so that the notifications and the exchange of names happen as for
    // any other switch.
    return layout ? xodbLayoutManager().setCurrentLayout(layout->layoutName(), &database) : ErrorStatus::NotApplicable;
}

void xodbMakeFirstLayouts(XoDbDatabase& database) {
    XoDbObjectId layout, block;
    // In a drawing without layouts, this gives "Model" with tab order 0, "Layout1" with 1 and the
    // block "*Paper_Space", and "Layout2" with 2 and the block "*Paper_Space2".
    for (const wchar_t* name : {kModelTab, L"Layout1", L"Layout2"})
        xodbLayoutManager().createLayout(name, layout, block, &database);
    // The setting is written directly, since setCurrentLayout would also switch the spaces and
    // could notify the editor.
    database.header().setSilently(XoDbSetting::CurrentLayout, xodbLayoutManager().findLayout(kModelTab, &database));
}

// ---- spaces and viewports ----

XoDbObjectId currentSpaceId(const XoDbDatabase* database) {
    const XoDbDatabase* drawing = orWorking(database);
    return drawing ? drawing->spaces().currentBlock() : XoDbObjectId();
}

// Starts from the sheet that was shown last, not from the current layout, so it gives a viewport
// on the Model tab too.
XoDbObjectId paperSpaceViewportId(const XoDbDatabase* database) {
    const XoDbDatabase* drawing = orWorking(database);
    const XoDbLayout* layout = drawing ? layoutOf(drawing->paperSpaceId()) : nullptr;
    return layout ? layout->overallViewportId() : XoDbObjectId();
}

XoDbObjectId xodbGetCurUserViewportId(const XoDbDatabase* database) {
    const XoDbDatabase* drawing = orWorking(database);
    return drawing ? drawing->spaces().currentViewport() : XoDbObjectId();
}
XoDbObjectId xoedGetCurViewportObjectId() {
    return xodbGetCurUserViewportId(nullptr);
}

ErrorStatus makeViewportCurrent(int number, XoDbDatabase* database) {
    XoDbDatabase* drawing = orWorking(database);
    return drawing ? drawing->spaces().switchTo(number) : ErrorStatus::NoDatabase;
}

ErrorStatus makeViewportCurrent(XoDbObjectId viewport) {
    const auto* found = XoDbObjectAccess::peek<XoDbViewport>(viewport);
    // The drawing is that of the viewport, which needn't be the working one.
    const XoDbLayout* layout = found ? currentLayoutOf(*found->database()) : nullptr;
    // Only the number is passed on, and it has to mean a viewport of the current sheet. A viewport
    // on another sheet, for example one with the number 2, is therefore refused here.
    if (!layout || found->isErased() || found->ownerId() != layout->blockId())
        return ErrorStatus::InvalidInput;
    return makeViewportCurrent(found->number(), found->database());
}

ErrorStatus enterModelSpace(XoDbDatabase* database) {
    XoDbDatabase* drawing = orWorking(database);
    return drawing ? drawing->spaces().enterModel() : ErrorStatus::NotApplicable;
}

ErrorStatus enterPaperSpace(XoDbDatabase* database) {
    XoDbDatabase* drawing = orWorking(database);
    // The current space is the model on the Model tab as well, so the tile mode is needed to tell
    // that case from working through a viewport. Someone already on the sheet gets NotApplicable.
    const bool isInViewport = drawing && drawing->header().integer(XoDbSetting::TileMode) == 0 &&
                              drawing->spaces().current() == XoDbSpaces::Model;
    return isInViewport ? makeViewportCurrent(XoDbViewportNumber::Sheet, drawing) : ErrorStatus::NotApplicable;
}
