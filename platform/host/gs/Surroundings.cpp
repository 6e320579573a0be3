// Provides the layers, linetypes and views of drawings to drawing passes.
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/tables/SymbolTables.h"
#include "host/gs/ViewState.h"

namespace {

class DrawingSurroundings : public XoGiSurroundings {
public:
    XoGiLayerLook layerLook(XoDbObjectId layer, XoDbObjectId viewport) const override {
        const XoDbOpened<XoDbLayerTableRecord> record(layer);
        if (!record)
            return {};
        // For a layer of a reference, the record has another id: that of "Ref|Name", which the viewport knows.
        return {std::wstring_view(record->name()) == L"0", record->isOff(),
                record->isFrozen() || isFrozenInViewport(record->id(), viewport)};
    }

    bool isByBlockLinetype(XoDbObjectId linetype) const override {
        const XoDbDatabase* database = linetype.database();
        return database && linetype == xodbFindRecord(*database, XoDbTable::Linetypes, xodbReservedName(1));
    }

    XoGiViewInfo viewInfo(int viewportNumber) const override {
        XoGsViewState state;
        XoGsViewState::readNumber(xodbWorkingDatabase(), viewportNumber, state);
        return state.viewInfo();
    }

    XoDbDatabase* currentDatabase() const override { return xodbWorkingDatabase(); }

private:
    static bool isFrozenInViewport(XoDbObjectId layer, XoDbObjectId id) {
        const XoDbOpened<XoDbViewport> viewport(
            id);  // viewports of the Model tab are records, which can't freeze layers
        return viewport && viewport->isLayerFrozen(layer);
    }
};

// Never destroyed, because drawables can still be drawn while the process ends.
const auto* const installed = XoGiSurroundings::install(new DrawingSurroundings);

}  // namespace
