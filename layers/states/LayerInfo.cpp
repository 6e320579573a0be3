/*
 * Carries the pending edits of one layer into the drawing. name() holds the wanted name and
 * m_nameInDrawing the one that the drawing still uses, so a rename stays pending until the commit.
 * A commit goes through writeInto, either for the layer found under its old name or for one that
 * addToLayerTable has just added; it renames, applies the state and then annotates. Where entries
 * exchange names, moveLayerAside has to run before the commits.
 */
#include "layers/states/LayerInfo.h"

#include "base/layerkeys/LayerDefaults.h"
#include "host/db/Opened.h"
#include "host/db/tables/SymbolNames.h"
#include "host/db/tables/SymbolTables.h"
#include "host/rx/ResultBuffer.h"
#include "layers/LayerTexts.h"
#include "layers/standards/NameParse.h"
#include "layers/standards/StandardsList.h"
#include "layers/states/LayerAnnotations.h"
#include "layers/states/ScopedUpgrade.h"

using Volo::ErrorStatus;
using Layer = XoDbLayerTableRecord;

XO_SERIAL_BODY(CLayerInfo, CLayerStateInfo, 1)

CLayerInfo::CLayerInfo(XoDbDatabase* database, const Layer& layer, ZelLayerShadowLayerTable* table)
    : CLayerStateInfo(database, layer, table), m_nameInDrawing(name()), m_layerId(layer.id()) {}

void CLayerInfo::recapture(const Layer& layer) {
    captureFrom(layer);
    m_nameInDrawing = name();
    m_layerId = layer.id();
    m_isNew = false;
}

// While a rename is pending, a layer of the new name is another layer. The commit annotates the right one.
XoDbObjectId CLayerInfo::layerToAnnotate() const {
    // The null id makes setStandardName change the entry alone and leave the drawing untouched.
    return isRenamed() || m_isNew ? XoDbObjectId() : CLayerStateInfo::layerToAnnotate();
}

bool CLayerInfo::canBeRenamed() const {
    // A vertical bar joins the names of an external reference and its layer, as in "Plan|Wall".
    return m_nameInDrawing != L"0" && m_nameInDrawing.find(L'|') == std::wstring::npos;
}

bool CLayerInfo::rename(const ZelRmCString& newName) {
    const bool isValid = xodbSNValid(newName.c_str(), 0, database()) == XoResult::Normal;
    if (!isValid || !canBeRenamed()) {
        Zel::showFailure(zelText(!isValid                  ? ZelLayerText::kInvalidLayerName
                                 : m_nameInDrawing == L"0" ? ZelLayerText::kCannotRenameLayerZero
                                                           : ZelLayerText::kCannotRenameReferenceLayer));
        return false;
    }
    setName(newName);
    const XoZelUkLayerStandardsList list(database());
    const XoZelUkLayerNameParse parse(&list, name(), standardName());
    if (!parse.isMatched()) {
        ZelRmCString fitting;
        findLayerStandardForName(database(), name(), fitting, &list);
        setStandardName(fitting);
    } else if (parse.isDelimiterOnly() && name().size() > 1) {
        // The size check keeps a name of one single delimiter from becoming empty.
        setName(name().substr(0, name().size() - 1));
    }
    return true;
}

void CLayerInfo::assignState(const CLayerStateInfo& state) {
    // Each flag is checked by itself. If the state is frozen and this entry is the current layer,
    // that flag is refused with a message and the others are still taken.
    for (const ZelLayerFlag kind : {ZelLayerFlag::On, ZelLayerFlag::Frozen, ZelLayerFlag::VpDefault,
                                    ZelLayerFlag::Locked, ZelLayerFlag::VpFrozen, ZelLayerFlag::Plot})
        setStateChecked(kind, state.flags().state(kind));
    setColor(state.color());
    setLinetype(state.linetype());
    setLinetypeFile(state.linetypeFile());
}

// A layer without an annotation gets none as long as its name already implies the entry's standard.
ErrorStatus CLayerInfo::annotate(Layer& layer, const XoZelUkLayerStandardsList* list) const {
    ZelRmCString implied;
    // Only the status matters here; the name put into `implied` is not used. The search below
    // fills it again with the standard that the layer name fits.
    if (!isDescriptionSet() && getLayerStandardName(database(), layer, implied, list) != ErrorStatus::Ok) {
        findLayerStandardForName(database(), name(), implied, list);
        if (implied.equalsNoCase(standardName()))
            return ErrorStatus::Ok;
    }
    return setLayerStandardXData(&layer, standardName(), isDescriptionSet() ? description().c_str() : nullptr, list);
}

ZelLayerCommit CLayerInfo::writeInto(Layer& layer, const XoZelUkLayerStandardsList* list, ZelThawedLayers* thawed) {
    const ZelScopedUpgrade writable(layer);
    if (!writable || (isRenamed() && layer.setName(name().c_str()) != ErrorStatus::Ok))
        return ZelLayerCommit::Failed;
    // Updated as soon as the rename has succeeded. If the annotation fails afterwards, the next
    // commit still finds the layer under its new name.
    m_nameInDrawing = name();
    m_layerId = layer.id();
    const bool needsRegeneration = applyTo(layer, thawed);
    if (annotate(layer, list) != ErrorStatus::Ok)
        return ZelLayerCommit::Failed;
    // Read back because an override equal to the composed description may have been dropped, and
    // the entry must then stop treating it as one.
    captureAnnotation(layer, list);
    return needsRegeneration ? ZelLayerCommit::NeedsRegeneration : ZelLayerCommit::Done;
}

ZelLayerCommit CLayerInfo::commitToLayerTable(XoDbSymbolTable& layers, const XoZelUkLayerStandardsList* list,
                                              ZelThawedLayers* thawed) {
    XoDbObjectId id;
    // Looks for the old name, since name() may be a rename that the drawing does not know yet.
    if (m_isNew || layers.find(m_nameInDrawing.c_str(), id) != ErrorStatus::Ok)
        return addToLayerTable(layers, list);
    const XoDbOpened<Layer> layer(id);
    return layer ? writeInto(*layer, list, thawed) : ZelLayerCommit::Failed;
}

ZelLayerCommit CLayerInfo::addToLayerTable(XoDbSymbolTable& layers, const XoZelUkLayerStandardsList* list) {
    auto made = std::make_unique<Layer>();
    made->setLinetypeId(Zel::findOrLoadLinetype(*layers.database(), Zel::kDefaultLinetype));
    XoDbObjectId id;
    // `writable` lives until the end of this statement, so the table's upgrade is over before the
    // layer is opened below. On failure `made` still owns the record and deletes it.
    if (const ZelScopedUpgrade writable(layers);
        !writable || made->setName(name().c_str()) != ErrorStatus::Ok || layers.add(made.get(), id) != ErrorStatus::Ok)
        return ZelLayerCommit::Failed;
    // The table owns the record from here on, so it is released and closed, not deleted. It has to
    // be closed before it can be opened again for writeInto.
    made.release()->close();
    // Cleared before the contents are written. If that fails, the layer exists all the same, and
    // the next commit must edit it and not add it again.
    m_isNew = false;
    m_nameInDrawing = name();
    const XoDbOpened<Layer> layer(id);
    const bool isWritten = layer && writeInto(*layer, list, nullptr) != ZelLayerCommit::Failed;
    return isWritten ? ZelLayerCommit::NeedsRegeneration : ZelLayerCommit::Failed;
}

// Needed when two entries swap the names "A" and "B": layer "A" first gets an unused name, "B" can
// then become "A", and the layer set aside becomes "B". m_nameInDrawing follows the temporary
// name, so the commit finds the layer and still sees a pending rename.
bool CLayerInfo::moveLayerAside() {
    const std::wstring unused = xodbFreeRecordName(*database(), XoDbTable::Layers, L"ZEL_RENAMING");
    const XoDbOpened<Layer> layer(xodbLayerId(*database(), m_nameInDrawing.c_str()), XoDb::OpenMode::ForWrite);
    if (!layer || layer->setName(unused.c_str()) != ErrorStatus::Ok)
        return false;
    m_nameInDrawing = unused;
    return true;
}
