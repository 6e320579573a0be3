#include "base/units/UnitConversion.h"

#include "base/data/Access.h"
#include "base/entity/DbEntity.h"
#include "base/units/DwgSetup.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Viewport.h"
#include "host/db/tables/BlockTableRecord.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

bool showsOtherDrawing(const XoDbBlockReference& reference) {
    const XoDbOpened<XoDbBlockTableRecord> block(reference.blockTableRecord());
    return block && block->isFromExternalReference();
}

}  // namespace

ZelUnitConversion::ZelUnitConversion(int from, int to, XoDbDatabase* db)
    : m_from(from),
      m_to(to),
      m_factor(Zel::unitFactor(from, to)),
      m_scaling(XoGeMatrix3d::scaling(m_factor)),
      m_database(db) {}

void ZelUnitConversion::note(ErrorStatus status) {
    ++m_count;
    m_progress->step();
    if (m_firstFailure == ErrorStatus::Ok)
        m_firstFailure = status;
}

ErrorStatus ZelUnitConversion::run(const ZelRmCString& text) {
    const XoDbObjectIdArray blocks = Zel::objectsOfClass(m_database, XoDbBlockTableRecord::desc());
    const XoDbObjectIdArray definitions = Zel::objectsOfClass(m_database, ZelDbObject::desc());
    m_progress->start(text.c_str());
    for (const XoDbObjectId id : blocks)
        scaleBlock(id);
    for (const XoDbObjectId id : definitions) {
        const XoDbOpened<ZelDbObject> definition(id, OpenMode::ForWrite);
        note(definition ? definition->transformWithSizes(m_scaling) : definition.status());
    }
    scaleSettings();
    return m_firstFailure;
}

void ZelUnitConversion::scaleBlock(XoDbObjectId id) {
    XoDbObjectIdArray entities;
    {
        const XoDbOpened<XoDbBlockTableRecord> block(id, OpenMode::ForWrite);
        if (!block)
            return note(block.status());
        if (block->isFromExternalReference())
            return;
        block->setOrigin(m_scaling * block->origin());
        if (block->insertionUnits() == m_from)
            block->setInsertionUnits(m_to);
        entities = block->entityIds();
    }
    for (const XoDbObjectId entity : entities)
        scaleEntity(entity);
}

void ZelUnitConversion::scaleEntity(XoDbObjectId id) {
    const XoDbOpened<XoDbEntity> entity(id, OpenMode::ForWrite, {.onLockedLayer = true});
    if (!entity)
        return note(entity.status());
    if (auto* const own = xoCast<ZelDbEntity>(entity.get()))
        return note(own->transformWithSizes(m_scaling));

    auto* const reference = xoCast<XoDbBlockReference>(entity.get());
    const XoGeScale3d factors = reference ? reference->scaleFactors() : XoGeScale3d();
    note(entity->transformBy(m_scaling));
    if (reference && !showsOtherDrawing(*reference))
        reference->setScaleFactors(factors);
    if (auto* const viewport = xoCast<XoDbViewport>(entity.get()))
        viewport->setView(scaled(viewport->view()));
}

XoDbViewData ZelUnitConversion::scaled(XoDbViewData view) const {
    view.centre = {view.centre.x * m_factor, view.centre.y * m_factor};
    view.target = m_scaling * view.target;
    view.direction *= m_factor;
    for (double* length : {&view.height, &view.width, &view.frontClip, &view.backClip})
        *length *= m_factor;
    return view;
}

void ZelUnitConversion::scaleSettings() {
    XoDbDrawingHeader& header = m_database->header();
    for (const XoDbSetting point : {XoDbSetting::InsertionBase, XoDbSetting::UcsOrigin})
        header.set(point, m_scaling * header.point(point));
    for (const XoDbSetting length :
         {XoDbSetting::ModelElevation, XoDbSetting::PaperElevation, XoDbSetting::LinetypeScale})
        header.set(length, header.real(length) * m_factor);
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
        // Changes of views are not recorded for undo by themselves. This one must be, because it belongs to the
        // objects'.
        areKept &= record && record->assertWritable() == ErrorStatus::Ok &&
                   record->setView(scaled(record->view())) == ErrorStatus::Ok;
    }
    return areKept;
}

void ZelUnitConversion::refresh() const {
    if (Zel::setupValues(m_database).insertionUnitsFollow)
        m_database->header().set(XoDbSetting::InsertionUnits, m_to);
    if (m_database == xodbWorkingDatabase())
        Zel::setGlobalTolerancesBasedOnDatabaseUnits(m_database);
}

// --- Styles ---

ZelUnitValueRecorder::ZelUnitValueRecorder(XoDbDatabase* db)
    : m_database(db), m_rowIncrement(db->header().real(XoDbSetting::DimensionRowIncrement)) {
    for (const XoDbObjectId id : Zel::objectsOfClass(db, XoDbTextStyleTableRecord::desc()))
        if (const XoDbOpened<XoDbTextStyleTableRecord> style(id); style && style->textSize() > 0)
            m_textSizes.emplace_back(id, style->textSize());
    for (const XoDbObjectId id : Zel::objectsOfClass(db, XoDbDimensionStyleTableRecord::desc()))
        if (const XoDbOpened<XoDbDimensionStyleTableRecord> style(id); style)
            m_dimensions.emplace_back(id, style->data());
}

void ZelUnitValueRecorder::convert(int from, int to) const {
    const double factor = Zel::unitFactor(from, to);
    m_database->header().set(XoDbSetting::DimensionRowIncrement, m_rowIncrement * factor);
    for (const auto& [id, size] : m_textSizes)
        if (const XoDbOpened<XoDbTextStyleTableRecord> style(id, OpenMode::ForWrite); style)
            style->setTextSize(size * factor);
    for (auto [id, data] : m_dimensions) {
        for (double* length : {&data.rowIncrement, &data.textHeight, &data.gap, &data.arrowSize, &data.extensionOffset,
                               &data.extensionBeyond})
            *length *= factor;
        if (const XoDbOpened<XoDbDimensionStyleTableRecord> style(id, OpenMode::ForWrite); style)
            style->setData(data);
    }
}
