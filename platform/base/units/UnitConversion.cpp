/*
 * Rescales a whole drawing, or just the objects copied into one, by the factor between two units.
 * run() goes through the blocks, the product's definitions, their anchors and finally the
 * settings. runOnCopies() works through the pairs of an id mapping instead and leaves the settings
 * alone; convertCopies() decides whether that happens and between which units. A failure doesn't
 * stop the work: note() keeps the first one for the result. ZelUnitValueRecorder stands apart and
 * converts styles from lengths that it stored earlier.
 */
#include "base/units/UnitConversion.h"

#include <optional>

#include "base/anchors/ObjectAnchor.h"
#include "base/app/Messages.h"
#include "base/data/Access.h"
#include "base/entity/AnchorableEntity.h"
#include "base/entity/DbEntity.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Dimension.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockTableRecord.h"
#include "system/objects/FlagScope.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// A block that cannot be opened counts as part of this drawing.
bool showsOtherDrawing(const XoDbBlockReference& reference) {
    const XoDbOpened<XoDbBlockTableRecord> block(reference.blockTableRecord());
    return block && block->isFromExternalReference();
}

bool isBinding(const XoDbIdMapping& copies) {
    return copies.context() == XoDbIdMapping::kXrefBind || copies.context() == XoDbIdMapping::kXrefInsert;
}

// Returns the block that shows the whole drawing if one was inserted or bound, and otherwise null.
XoDbObjectId blockOfDrawing(const XoDbIdMapping& copies) {
    const bool isInserting =
        copies.context() == XoDbIdMapping::kInsert || copies.context() == XoDbIdMapping::kInsertCopy;
    // The first primary copy is enough to find the block, because its owner is the block into
    // which the drawing was written. If that owner is a layout, the objects went straight into the
    // model or a sheet, and there is no such block.
    const auto copy = std::ranges::find_if(copies, &XoDbIdPair::isPrimary);
    if (!(isInserting || isBinding(copies)) || copy == copies.end())
        return {};
    const XoDbOpened<XoDbEntity> entity(copy->value);
    const XoDbOpened<XoDbBlockTableRecord> block(entity ? entity->ownerId() : XoDbObjectId());
    return block && !block->isLayout() ? block->id() : XoDbObjectId();
}

}  // namespace

// The factor is 1 if either unit is unknown. From metres to millimetres it is 1000. m_scaling is
// built from m_factor, so m_factor must stay declared before it in the class.
ZelUnitConversion::ZelUnitConversion(int from, int to, XoDbDatabase* db)
    : m_from(from),
      m_to(to),
      m_factor(Zel::unitFactor(from, to)),
      m_scaling(XoGeMatrix3d::scaling(m_factor)),
      m_database(db) {}

// Called with successes too, since each call also moves the progress on by one step.
void ZelUnitConversion::note(ErrorStatus status) {
    m_progress->step();
    if (m_firstFailure == ErrorStatus::Ok)
        m_firstFailure = status;
}

// The ids are collected before anything is changed. Anchors are settled in a pass of their own,
// when both the entities in the blocks and the definitions have their new sizes.
ErrorStatus ZelUnitConversion::run(const ZelRmCString& text) {
    const XoDbObjectIdArray blocks = Zel::objectsOfClass(m_database, XoDbBlockTableRecord::desc());
    const XoDbObjectIdArray definitions = Zel::objectsOfClass(m_database, ZelDbObject::desc());
    m_progress->start(text.c_str());
    for (const XoDbObjectId id : blocks)
        scaleBlock(id);
    for (const XoDbObjectId id : definitions)
        scaleDefinition(id);
    for (const XoDbObjectId id : definitions)
        Zel::settleAnchor(id);
    scaleSettings();
    return m_firstFailure;
}

ErrorStatus ZelUnitConversion::runOnCopies(const XoDbIdMapping& copies) {
    for (const XoDbIdPair& pair : copies) {
        const XoDbObjectId copy = pair.value;
        // A pair that was not cloned refers to an object that is not a new copy, so its lengths
        // must not be scaled.
        if (!pair.isCloned || copy.isErased())
            continue;
        if (copy.isKindOf(XoDbBlockTableRecord::desc())) {
            scaleBlock(copy);
        } else if (copy.isKindOf(ZelDbObject::desc())) {
            scaleDefinition(copy);
        } else if (copy.isKindOf(XoDbEntity::desc()) && pair.isPrimary) {  // the others belong to copied blocks
            note(scaleEntity(copy));
        } else if (copy.isKindOf(XoDbTextStyleTableRecord::desc()) ||
                   copy.isKindOf(XoDbDimensionStyleTableRecord::desc())) {
            scaleStyle(copy);
        }
    }
    // The contents of this block were scaled above as primary entities. Only its origin, its unit
    // and its references are left to do.
    if (const XoDbObjectId block = blockOfDrawing(copies); !block.isNull())
        changeBlockUnit(block, m_factor, m_to);
    for (const XoDbIdPair& pair : copies)
        if (pair.isCloned)
            Zel::settleAnchor(pair.value);
    return m_firstFailure;
}

// Changes no lengths, so m_factor plays no part. The list can start with a null id if no drawing
// was inserted as a block; opening it fails, and the loop passes over it.
void ZelUnitConversion::relabelCopies(const XoDbIdMapping& copies) {
    XoDbObjectIdArray blocks{blockOfDrawing(copies)};
    for (const XoDbIdPair& pair : copies)
        if (pair.isCloned && pair.value.isKindOf(XoDbBlockTableRecord::desc()))
            blocks.append(pair.value);
    for (const XoDbObjectId id : blocks)
        if (const XoDbOpened<XoDbBlockTableRecord> block(id, OpenMode::ForWrite); block)
            block->setInsertionUnits(m_to);
}

// Completes the conversion of a block whose contents were scaled by the factor, so that its references look the same.
void ZelUnitConversion::changeBlockUnit(XoDbObjectId id, double factor, int unit) {
    XoDbObjectIdArray references;
    {
        const XoDbOpened<XoDbBlockTableRecord> block(id, OpenMode::ForWrite);
        if (!block)
            return note(block.status());
        // With a factor of 1000, an origin at x = 2 moves to 2000 and a reference of scale 1 gets
        // 0.001, so contents that became 1000 times larger look as before. Calling this without
        // scaling the contents by the same factor would change what the references show.
        block->setOrigin(XoGeMatrix3d::scaling(factor) * block->origin());
        block->setInsertionUnits(unit);
        block->referenceIds(references);
    }
    for (const XoDbObjectId referenceId : references) {
        // References on locked layers must be changed too, or they would show the scaled contents
        // at the wrong size.
        const XoDbOpened<XoDbBlockReference> reference(referenceId, OpenMode::ForWrite, {.onLockedLayer = true});
        note(reference ? reference->setScaleFactors(reference->scaleFactors() * XoGeScale3d(1 / factor))
                       : reference.status());
    }
}

// Earlier versions left the contents of an inserted drawing in its own unit, and scaled the reference to it.
void ZelUnitConversion::convertToDrawingUnit(XoDbObjectId blockId) {
    XoDbObjectIdArray entities;
    double factor = 1;
    if (const XoDbOpened<XoDbBlockTableRecord> block(blockId); block && !block->isFromExternalReference()) {
        // In a millimetre drawing, a block in metres gives 1000. A block without a known unit of
        // length gives 1 and is left as it is.
        factor = Zel::unitFactor(block->insertionUnits(), m_from);
        if (factor != 1)
            entities = block->entityIds();
    }
    if (factor == 1)
        return;
    const XoGeMatrix3d scaling = XoGeMatrix3d::scaling(factor);
    for (const XoDbObjectId id : entities) {
        const XoDbOpened<XoDbEntity> entity(id, OpenMode::ForWrite, {.onLockedLayer = true});
        auto* const own = xoCast<ZelDbEntity>(entity.get());
        // A nested reference keeps the scale that transformBy gives it, unlike in scaleEntity,
        // because this factor applies to the outer block alone and the contents of the nested one
        // don't change with it.
        note(!entity ? entity.status() : own ? own->transformWithoutDefinition(scaling) : entity->transformBy(scaling));
    }
    // From here on the block counts as one in the old unit of the drawing, so scaleBlock can treat
    // it like the others.
    changeBlockUnit(blockId, factor, m_from);
}

void ZelUnitConversion::scaleDefinition(XoDbObjectId id) {
    const XoDbOpened<ZelDbObject> definition(id, OpenMode::ForWrite);
    note(definition ? definition->transformWithSizes(m_scaling) : definition.status());
}

// Needed for copies only; run() doesn't call it. The id can belong to either kind of style, so the
// second is tried when it does not open as the first. A text size of 0 stays 0.
void ZelUnitConversion::scaleStyle(XoDbObjectId id) {
    if (const XoDbOpened<XoDbTextStyleTableRecord> style(id, OpenMode::ForWrite); style)
        style->setTextSize(style->textSize() * m_factor);
    else if (const XoDbOpened<XoDbDimensionStyleTableRecord> dimensions(id, OpenMode::ForWrite); dimensions)
        dimensions->setData(Zel::scaledSizes(dimensions->data(), m_factor));
}

void ZelUnitConversion::scaleBlock(XoDbObjectId id) {
    // Must come first: it brings the contents to m_from, which the factor and the comparison of
    // units below rely on.
    convertToDrawingUnit(id);
    XoDbObjectIdArray entities;
    bool isLayout = false;
    XoDbObjectId sheetView;  // which shows the sheet itself
    {
        const XoDbOpened<XoDbBlockTableRecord> block(id, OpenMode::ForWrite);
        if (!block)
            return note(block.status());
        if (block->isFromExternalReference())
            return;
        isLayout = block->isLayout();
        if (const XoDbOpened<XoDbLayout> layout(block->layoutId()); layout)
            sheetView = layout->overallViewportId();
        block->setOrigin(m_scaling * block->origin());
        // A block whose unit is still another one, such as none at all, keeps it.
        if (block->insertionUnits() == m_from)
            block->setInsertionUnits(m_to);
        entities = block->entityIds();
    }
    for (const XoDbObjectId entity : entities) {
        const ErrorStatus status = scaleEntity(entity);
        note(status);
        // Only objects placed directly in the model or on a sheet count for finish(). Contents of
        // other blocks and the sheet's own viewport are scaled but not counted.
        if (isLayout && entity != sheetView && status == ErrorStatus::Ok)
            ++m_count;
    }
}

ErrorStatus ZelUnitConversion::scaleEntity(XoDbObjectId id) {
    const XoDbOpened<XoDbEntity> entity(id, OpenMode::ForWrite, {.onLockedLayer = true});
    if (!entity)
        return entity.status();
    // The product's entities scale their own sizes along with their position, so none of the
    // corrections below apply to them.
    if (auto* const own = xoCast<ZelDbEntity>(entity.get()))
        return own->transformWithSizes(m_scaling);

    auto* const reference = xoCast<XoDbBlockReference>(entity.get());
    // transformBy changes the scale of a reference as well as its position, so the old scale is
    // saved first. With a factor of 1000, a reference at x = 2 with scale 1 ends at 2000 with
    // scale 1, as its block is scaled separately. One to an external drawing keeps the new scale
    // of 1000.
    const XoGeScale3d factors = reference ? reference->scaleFactors() : XoGeScale3d();
    const ErrorStatus status = entity->transformBy(m_scaling);
    if (reference && !showsOtherDrawing(*reference))
        reference->setScaleFactors(factors);
    if (auto* const viewport = xoCast<XoDbViewport>(entity.get()))
        viewport->scaleView(m_factor);
    else if (auto* const dimension = xoCast<XoDbDimension>(entity.get()))
        Zel::scaleOwnSizes(*dimension, m_factor);
    return status;
}

void ZelUnitConversion::scaleSettings() {
    // The old unit is passed on before the lengths in the header change. Without a session there
    // is no such data, and the header is still scaled.
    if (ZelDatabaseDataZelBase* const data = zelBaseSession() ? zelBaseSession()->databaseData(m_database) : nullptr)
        data->keepSettingsUnit(m_from);
    m_database->header().scaleLengths(m_factor);
    for (const XoDbObjectId id : Zel::objectsOfClass(m_database, XoDbUcsTableRecord::desc()))
        if (const XoDbOpened<XoDbUcsTableRecord> ucs(id, OpenMode::ForWrite); ucs)
            ucs->set(m_scaling * ucs->origin(), ucs->xAxis(), ucs->yAxis());
}

void ZelUnitConversion::finish(const ZelRmCString& text) const {
    xoutPrint(xoFormat(text, m_count));
}

bool ZelUnitConversion::keepViews(const ZelRmCString& text) {
    bool areKept = true;
    m_progress->start(text.c_str());
    for (const XoDbObjectId id : Zel::objectsOfClass(m_database, XoDbAbstractViewTableRecord::desc())) {
        const XoDbOpened<XoDbAbstractViewTableRecord> record(id, OpenMode::ForWrite);
        // The operator &= has no short circuit, so the remaining views are still scaled after one
        // has failed.
        areKept &= record && record->scaleView(m_factor) == ErrorStatus::Ok;
    }
    return areKept;
}

void ZelUnitConversion::refresh() const {
    if (Zel::setupValues(m_database).insertionUnitsFollow)
        m_database->header().set(XoDbSetting::InsertionUnits, m_to);
    // The tolerances are global, so a drawing in the background must not change them. They follow
    // the unit code of the drawing rather than m_to, so the new unit must be stored before this
    // call.
    if (m_database == xodbWorkingDatabase())
        Zel::setGlobalTolerancesBasedOnDatabaseUnits(m_database);
}

XoDbDimensionData Zel::scaledSizes(XoDbDimensionData data, double factor) {
    // The data is a copy, so the caller's values stay as they were. Only these six lengths are
    // scaled.
    for (double* length : {&data.rowIncrement, &data.textHeight, &data.gap, &data.arrowSize, &data.extensionOffset,
                           &data.extensionBeyond})
        *length *= factor;
    return data;
}

void Zel::scaleOwnSizes(XoDbDimension& dimension, double factor) {
    // Without data of its own, the dimension takes its sizes from its style.
    if (!dimension.ownStyleData())
        return;
    // This record is only a carrier for the data and is never added to the drawing.
    XoDbDimensionStyleTableRecord record;
    record.setData(Zel::scaledSizes(*dimension.ownStyleData(), factor));
    dimension.setDimensionStyleData(record);
}

// --- Copies ---

void Zel::convertCopies(const XoDbIdMapping& copies) {
    const XoDbDatabase* const origin = copies.originDatabase();
    XoDbDatabase* const destination = copies.destinationDatabase();
    if (!origin || !destination || origin == destination || copies.context() == XoDbIdMapping::kReferenceEdit)
        return;
    // The user decides whether the insertion unit is that of the drawing, but only for drawings that are inserted.
    const bool isInserting = isBinding(copies) || !blockOfDrawing(copies).isNull();
    const auto unitOf = [isInserting](const XoDbDatabase* db) {
        // An inserted drawing is compared by insertion units, other copies by the unit codes of
        // the product.
        return isInserting ? db->header().integer(XoDbSetting::InsertionUnits) : zelBaseUnitCode(db);
    };
    const int from = unitOf(origin), to = unitOf(destination);
    // Also ends here if a unit is unknown, because the factor is then 1.
    if (unitFactor(from, to) == 1)
        return;
    ZelUnitConversion conversion(from, to, destination);
    // The setting has no say when an external reference is bound; those copies are always scaled.
    if (!isBinding(copies) && !setupValues(destination).scaleObjects)
        return conversion.relabelCopies(copies);
    ZelDatabaseDataZelBase* const data = zelBaseSession() ? zelBaseSession()->databaseData(destination) : nullptr;
    // Lives until the function returns, so it covers all of runOnCopies.
    std::optional<XoFlagScope> underConversion;
    if (data)
        underConversion.emplace(data->underConversion);
    zelBaseReportStatus(conversion.runOnCopies(copies));
}

// --- Styles ---

ZelUnitValueRecorder::ZelUnitValueRecorder(XoDbDatabase* db)
    : m_database(db), m_rowIncrement(db->header().real(XoDbSetting::DimensionRowIncrement)) {
    // Styles with a text size of 0 hold no length to convert and are left out.
    for (const XoDbObjectId id : Zel::objectsOfClass(db, XoDbTextStyleTableRecord::desc()))
        if (const XoDbOpened<XoDbTextStyleTableRecord> style(id); style && style->textSize() > 0)
            m_textSizes.emplace_back(id, style->textSize());
    for (const XoDbObjectId id : Zel::objectsOfClass(db, XoDbDimensionStyleTableRecord::desc()))
        if (const XoDbOpened<XoDbDimensionStyleTableRecord> style(id); style)
            m_dimensions.emplace_back(id, style->data());
}

// Starts from the recorded values, not the current ones, so repeated calls don't add up. A
// recorded 2.5 becomes 0.0025 for millimetres to metres, and a later call for centimetres writes
// 0.25. Styles that can no longer be opened are skipped.
void ZelUnitValueRecorder::convert(int from, int to) const {
    const double factor = Zel::unitFactor(from, to);
    m_database->header().set(XoDbSetting::DimensionRowIncrement, m_rowIncrement * factor);
    for (const auto& [id, size] : m_textSizes)
        if (const XoDbOpened<XoDbTextStyleTableRecord> style(id, OpenMode::ForWrite); style)
            style->setTextSize(size * factor);
    for (const auto& [id, data] : m_dimensions)
        if (const XoDbOpened<XoDbDimensionStyleTableRecord> style(id, OpenMode::ForWrite); style)
            style->setData(Zel::scaledSizes(data, factor));
}
