#include "base/display/NestedView.h"

#include "base/app/Messages.h"
#include "base/display/DisplayManager.h"
#include "base/display/StreamVolo.h"
#include "base/session/RecordImport.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"

namespace {

constexpr wchar_t kStopLooking[] = L"/";

XoDbObjectId displaySetFor(const ZelStreamVolo& stream, XoDbObjectId configuration) {
    if (configuration.isNull())
        return Zel::displaySetId(stream);
    const XoDbOpened<ZelDbDispRepConfig> opened(configuration);
    return opened ? opened->setIdFor(stream.viewDirection()) : XoDbObjectId();
}

}  // namespace

XoDbObjectId Zel::xrefDisplayConfiguration(const XoDbObjectIdArray& path) {
    XoDbObjectId found;
    for (const XoDbObjectId id : path) {
        const XoDbOpened<XoDbBlockReference> reference(id);
        const XoDbOpened<XoDbBlockTableRecord> block(reference ? reference->blockTableRecord() : XoDbObjectId());
        if (!reference || !block)
            continue;
        const ZelRmCString name = ZelDisplayManager::xrefConfiguration(*reference);
        if (name == kStopLooking)
            break;
        if (name.isEmpty() && !block->isFromOverlayReference())
            continue;
        XoDbDatabase* const external = block->referenceDatabase();
        ZelDisplayManager* const display =
            zelBaseDisplayManager(zelBaseSession(), external ? external : block->database());
        if (!display)
            continue;
        display->addMissingRepresentations();
        if (const XoDbObjectId named = display->configurations().idOf(name.c_str()); !named.isNull())
            return named;
        if (external && block->isFromOverlayReference())
            found = display->currentConfigurationId();
    }
    return found;
}

static void keepXrefConfiguration(XoDbObjectId referenceId, XoDbDatabase& drawing) {
    const XoDbObjectId shown = Zel::xrefDisplayConfiguration({referenceId});
    if (shown.isNull() || shown.database() == &drawing)
        return;
    const ZelDisplayManager* const source = zelBaseDisplayManager(zelBaseSession(), shown.database());
    ZelDisplayManager* const target = zelBaseDisplayManager(zelBaseSession(), &drawing);
    if (!source || !target || target->currentConfiguration().isNull())
        return;
    const ZelRmCString name = source->configurations().nameOf(shown);
    if (target->configurations().idOf(name.c_str()).isNull()) {
        zelBaseReportStatus(Zel::importRecords({shown}, &drawing));
        if (const XoDbOpened<ZelDbDispRepConfig> copy(target->configurations().idOf(name.c_str()),
                                                      XoDb::OpenMode::ForWrite);
            copy)
            copy->setCurrent(false);
    }
    // An overlay may not have chosen it by name.
    if (referenceId.database() == &drawing &&
        target->configurations().idOf(name.c_str()) != target->currentConfiguration())
        if (const XoDbOpened<XoDbBlockReference> reference(referenceId, XoDb::OpenMode::ForWrite,
                                                           {.onLockedLayer = true});
            reference)
            zelBaseReportStatus(ZelDisplayManager::setXrefConfiguration(*reference, name));
}

void Zel::keepXrefConfigurations(XoDbObjectId id) {
    XoDbObjectIdArray blocks{id};
    std::unordered_set<const XoDbDatabase*> visited;
    for (size_t i = 0; i < blocks.size(); ++i) {  // grows meanwhile
        const XoDbOpened<XoDbBlockTableRecord> block(blocks[i]);
        if (!block)
            continue;
        XoDbObjectIdArray references;
        block->referenceIds(references);
        for (const XoDbObjectId reference : references)
            keepXrefConfiguration(reference, *id.database());
        if (const XoDbDatabase* const shown = block->referenceDatabase(); shown && visited.insert(shown).second)
            blocks.append(xodbReferenceBlocks(*shown));
    }
}

ZelNestedViewScope::ZelNestedViewScope(ZelStreamVolo& stream, XoDbObjectId configuration,
                                       const XoGeMatrix3d& blockToWorld)
    : m_stream(stream), m_displaySet(displaySetFor(stream, configuration)) {
    stream.pushDisplaySet(m_displaySet);
    stream.pushViewDirection(blockToWorld.inverse() * stream.viewDirection());
}

ZelNestedViewScope::~ZelNestedViewScope() {
    m_stream.popViewDirection();
    m_stream.popDisplaySet();
}
