#include "base/display/NestedView.h"

#include "base/display/DisplayManager.h"
#include "base/display/StreamVolo.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"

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
