/*
 * Keeps the generated section in the drawing: a link to its source and, for the 3D result, the
 * items with a scale. The items are held in a shared vector that is replaced as a whole and not
 * changed once filled, so a display item can keep using the one it was given. When filing, each
 * class first calls its base class and then handles its own version number and fields.
 */
#include "base/sections/SectionResult.h"

#include "base/display/DisplayObjects.h"
#include "base/display/TraitsScope.h"
#include "base/sections/SectionFiling.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbSectionResult, ZelDbEntity, nullptr, nullptr)
ZEL_DB_CLASS_BODY(ZelDbSection3dResult, ZelDbSectionResult, xorxMake<ZelDbSection3dResult>, L"ZEL_3D_SECTION")

namespace {

const ZelStandardRepresentation kModel(L"Section3d",
                                       ZelStandardRepresentation::kPlanSet | ZelStandardRepresentation::kModelSet,
                                       []() { return new ZelDbDispRep(L"ZelDbSection3dResult"); });

}  // namespace

void ZelDbSectionResult::relations(ZelRelations& out) const {
    ZelDbEntity::relations(out);
    out.append({m_source, ZelRelationKind::ResultSource});
}

ErrorStatus ZelDbSectionResult::fileOut(XoDbDwgFiler* filer) const {
    ZelDbEntity::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    return filer->writeSoftPointerId(m_source);
}

ErrorStatus ZelDbSectionResult::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbEntity::fileIn(filer);
    // If the version is not accepted, the source id is left unread and the error is returned.
    const ErrorStatus status = ZelClassVersion::read(filer, version, 1);
    return status == ErrorStatus::Ok ? filer->readSoftPointerId(m_source) : status;
}

ZelDbSection3dResult::ZelDbSection3dResult() = default;

ErrorStatus ZelDbSection3dResult::setItems(ZelSectionItems items) {
    // Moves the items out of their pointers into a new vector and skips null pointers. The old
    // vector stays intact for display items that still share it.
    auto taken = std::make_shared<std::vector<ZelSectionItem>>();
    for (auto& item : items)
        if (item)
            taken->push_back(std::move(*item));
    return assign(m_items, taken);
}

void ZelDbSection3dResult::displayItems(const ZelDbDispRep&, ZelDispItems& items) const {
    // The lambda holds a share of the vector instead of a pointer to this entity, so it doesn't
    // depend on later changes to `m_items`.
    items.push_back(std::make_unique<ZelDispItem>(id(), L"Section", 1, [shown = m_items](ZelStreamVolo& stream) {
        for (const ZelSectionItem& item : *shown) {
            // ZelSectionItem::draw relies on the caller for the traits. The scopes last for one
            // item, so its traits don't carry over to the next.
            const ZelLineTraitsScope lineTraits(stream, item.traits);
            const ZelSurfaceTraitsScope surfaceTraits(stream, item.traits);
            item.draw(stream);
        }
    }));
}

ErrorStatus ZelDbSection3dResult::fileOut(XoDbDwgFiler* filer) const {
    ZelDbSectionResult::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    filer->writeDouble(m_scale);
    return Zel::writeList(*filer, *m_items, [&](const ZelSectionItem& item) { item.fileOut(*filer); });
}

ErrorStatus ZelDbSection3dResult::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbSectionResult::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 1); status != ErrorStatus::Ok)
        return status;
    filer->readDouble(m_scale);
    const auto items = std::make_shared<std::vector<ZelSectionItem>>();
    // `m_items` gives only const access, so the new vector is filled through `items`, which points
    // to the same one. If reading fails, the items read until then remain.
    m_items = items;
    return Zel::readList(*filer, *items, [&](ZelSectionItem& item) { item.fileIn(*filer); });
}
