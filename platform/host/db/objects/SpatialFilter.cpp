/*
 * Stores clip boundaries as database objects and attaches filters to block references. The path to
 * a filter has two steps: the reference's extension dictionary holds a dictionary under kFilters,
 * and that one holds the filters by class name, so each class has one place. addFilter() makes
 * what is missing on this path and removes the former filter first, while removeFilter() uses
 * getFilter() to open the one that it erases.
 */
#include "host/db/objects/SpatialFilter.h"

#include "host/db/ObjectAccess.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/Dictionary.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbSpatialFilter, XoDbObject, &xorxMake<XoDbSpatialFilter>, L"SPATIAL_FILTER")

namespace {

constexpr wchar_t kFilters[] = L"VOLO_FILTER";  // dictionary of filters; the keys are class names

// Returns a null id if the reference has no extension dictionary or if that has no entry for
// filters.
XoDbObjectId filtersOf(const XoDbBlockReference& reference) {
    XoDbObjectId id;
    if (const auto* dictionary = XoDbObjectAccess::peek<XoDbDictionary>(reference.extensionDictionaryId()))
        dictionary->find(kFilters, id);
    return id;
}

}  // namespace

ErrorStatus XoDbSpatialFilter::setDefinition(const Definition& definition) {
    return definition.points.size() < 2 ? ErrorStatus::InvalidInput : assign(m_definition, definition);
}

// The values are written without names, so fileIn() must read them in exactly this order. The
// count comes first because the number of points varies.
ErrorStatus XoDbSpatialFilter::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    filer->writeCount(m_definition.points.size());
    for (const XoGePoint2d& point : m_definition.points)
        filer->writePoint2d(point);
    filer->writeVector3d(m_definition.normal);
    filer->writeDouble(m_definition.elevation);
    filer->writeDouble(m_definition.frontClip);
    filer->writeDouble(m_definition.backClip);
    return filer->writeBool(m_definition.isEnabled);
}
ErrorStatus XoDbSpatialFilter::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    size_t count = 0;
    filer->readCount(count);
    m_definition.points.assign(count, {});
    for (XoGePoint2d& point : m_definition.points)
        filer->readPoint2d(point);
    filer->readVector3d(m_definition.normal);
    filer->readDouble(m_definition.elevation);
    filer->readDouble(m_definition.frontClip);
    filer->readDouble(m_definition.backClip);
    return filer->readBool(m_definition.isEnabled);
}

ErrorStatus XoDbIndexFilterManager::getFilter(const XoDbBlockReference* reference, const XoRxClass* filterClass,
                                              XoDb::OpenMode mode, XoDbObject*& filter) {
    if (!reference || !filterClass)
        return ErrorStatus::MissingArgument;
    const auto* filters = XoDbObjectAccess::peek<XoDbDictionary>(filtersOf(*reference));
    XoDbObjectId id;
    // The key is the exact class name. Asking for a base class doesn't find a filter of a derived
    // class.
    const auto status = filters ? filters->find(filterClass->name(), id) : ErrorStatus::KeyNotFound;
    return status != ErrorStatus::Ok ? status : xodbOpenObject(filter, id, mode);
}

ErrorStatus XoDbIndexFilterManager::addFilter(XoDbBlockReference* reference, XoDbObject* filter) {
    if (!reference || !filter || !filter->isA())
        return ErrorStatus::MissingArgument;
    if (const auto status = reference->makeExtensionDictionary(); status != ErrorStatus::Ok)
        return status;
    // The status is ignored, since KeyNotFound is the normal result when the reference gets its
    // first filter of this class.
    removeFilter(reference, filter->isA());
    if (filtersOf(*reference).isNull()) {
        XoDbWriteScope<XoDbDictionary> dictionary(reference->extensionDictionaryId());
        auto filters = std::make_unique<XoDbDictionary>();
        filters->setHardOwner(true);
        XoDbObjectId id;
        const auto status = dictionary ? dictionary->add(kFilters, filters.get(), id) : dictionary.status();
        if (status != ErrorStatus::Ok)
            return status;
        // After add() has succeeded, the drawing owns the dictionary, so the unique_ptr must let
        // go of it. It is closed here because the write scope below opens it again.
        filters.release()->close();
    }
    XoDbWriteScope<XoDbDictionary> filters(filtersOf(*reference));
    XoDbObjectId id;
    return filters ? filters->add(filter->isA()->name(), filter, id) : filters.status();
}

ErrorStatus XoDbIndexFilterManager::removeFilter(XoDbBlockReference* reference, const XoRxClass* filterClass) {
    XoDbObject* filter = nullptr;
    if (const auto status = getFilter(reference, filterClass, XoDb::OpenMode::ForWrite, filter);
        status != ErrorStatus::Ok)
        return status;
    const auto status = filter->erase();
    filter->close();
    return status;
}
