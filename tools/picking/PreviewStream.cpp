/*
 * Draws cursor previews in the look of the drawing's construction layer. useConstructionLayer
 * finds the layer's name through the layer key style and pushes the layer and its colour for what
 * is drawn afterwards, so it has to be called before drawing.
 */
#include "tools/picking/PreviewStream.h"

#include "base/data/Access.h"
#include "base/layerkeys/LayerKeys.h"
#include "base/units/DwgSetup.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"

namespace {

ZelRmCString constructionLayerName(XoDbDatabase* database) {
    const ZelDict styles(ZelDbLayerKeyStyle::kDictionary, ZelDbLayerKeyStyle::desc(), database);
    const XoDbOpened<ZelDbLayerKeyStyle> style(styles.idOf(Zel::setupValues(database).layerKeyStyle.c_str()));
    const ZelLayerKeyRecord* const record = style ? style->find(kZelConstructionLayerKey) : nullptr;
    // The key itself serves as the layer name when the style is not found or has no record for the
    // key.
    return record ? record->layer : ZelRmCString(kZelConstructionLayerKey);
}

}  // namespace

ZelPreviewStream::ZelPreviewStream(XoGiCommonDraw* context) : ZelStreamXoGi(xodbWorkingDatabase(), context) {}

// A missing layer is not created and nothing is pushed, so the caller can choose its own colour.
bool ZelPreviewStream::useConstructionLayer() {
    XoDbObjectId layer;
    if (Zel::findRecord(XoDbLayerTableRecord::desc(), constructionLayerName(database()).c_str(), database(), layer) !=
        Volo::ErrorStatus::Ok)
        return false;
    pushLayer(layer);
    pushColor(XoCmColor::byLayer());
    pushLinetype({});
    return true;
}
