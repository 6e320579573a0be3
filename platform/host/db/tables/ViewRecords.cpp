/*
 * Files, checks and scales the data of a view, and lets other code get and set it in a view record
 * or a viewport. A record files its base class first, then the view, then, for undo, the factor by
 * which the view was scaled, and reads them in the same order. Undo corrects the present view by
 * the ratio of the two factors instead of replacing it. Errors collect in the filer, whose status
 * is returned at the end.
 */
#include "host/db/tables/ViewRecords.h"

#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbAbstractViewTableRecord, XoDbSymbolTableRecord, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoDbViewTableRecord, XoDbAbstractViewTableRecord, &xorxMake<XoDbViewTableRecord>, L"VIEW")
XO_HOST_CLASS_BODY(XoDbViewportTableRecord, XoDbAbstractViewTableRecord, &xorxMake<XoDbViewportTableRecord>, L"VPORT")

bool XoDbViewData::isSound() const {
    // A NaN height or width fails these comparisons too.
    return height > 0 && width > 0 && !direction.isZeroLength();
}

// Scales about the origin of the drawing. The direction is included, since its length is the
// distance of the eye. Twist is an angle and the lens length belongs to the camera, so both stay.
void XoDbViewData::scaleBy(double factor) {
    centre = {centre.x * factor, centre.y * factor};
    target = XoGeMatrix3d::scaling(factor) * target;
    direction *= factor;
    for (double* length : {&height, &width, &frontClip, &backClip})
        *length *= factor;
}

ErrorStatus XoDbViewData::fileOut(XoDbDwgFiler& filer) const {
    filer.writePoint2d(centre);
    filer.writePoint3d(target);
    filer.writeVector3d(direction);
    for (const double value : {height, width, twist, lensLength, frontClip, backClip})
        filer.writeDouble(value);
    for (const bool flag : {isPerspective, isFrontClipOn, isBackClipOn, isFrontClipAtEye})
        filer.writeBool(flag);
    return filer.writeHardPointerId(visualStyleId);
}

ErrorStatus XoDbViewData::fileIn(XoDbDwgFiler& filer) {
    // Reads into a copy, so that a failed read or an unsound view leaves the present one intact.
    // Undo data is read in full as well, though dropped, because the scale factor follows it.
    XoDbViewData read;
    filer.readPoint2d(read.centre);
    filer.readPoint3d(read.target);
    filer.readVector3d(read.direction);
    for (double* value : {&read.height, &read.width, &read.twist, &read.lensLength, &read.frontClip, &read.backClip})
        filer.readDouble(*value);
    for (bool* flag : {&read.isPerspective, &read.isFrontClipOn, &read.isBackClipOn, &read.isFrontClipAtEye})
        filer.readBool(*flag);
    filer.readHardPointerId(read.visualStyleId);
    if (filer.status() == ErrorStatus::Ok && !read.isSound())
        filer.setStatus(ErrorStatus::DamagedDrawing);
    // Undo leaves views as they are.
    if (filer.status() == ErrorStatus::Ok && filer.kind() != XoDbDwgFiler::kUndoFiler)
        *this = read;
    return filer.status();
}

void XoDbViewScale::scale(XoDbViewData& view, double factor) {
    view.scaleBy(factor);
    m_factor *= factor;
}

void XoDbViewScale::fileOut(XoDbDwgFiler& filer) const {
    if (filer.kind() == XoDbDwgFiler::kUndoFiler)
        filer.writeDouble(m_factor);
}

// With a filer that isn't for undo, the factors are equal and nothing is scaled. Example: scaling
// a view of height 100 by 25.4 gives height 2540 and m_factor 25.4. Undo reads the former factor 1
// and scales by 1 / 25.4, back to 100. A view set in between is kept and only rescaled.
void XoDbViewScale::fileIn(XoDbDwgFiler& filer, XoDbViewData& view) {
    double factor = m_factor;
    if (filer.kind() == XoDbDwgFiler::kUndoFiler)
        filer.readDouble(factor);
    if (factor != m_factor)
        view.scaleBy(factor / m_factor);
    m_factor = factor;
}

ErrorStatus XoDbAbstractViewTableRecord::setView(const XoDbViewData& view) {
    if (!view.isSound())
        return ErrorStatus::InvalidInput;
    const auto status = assertWritable(false);
    if (status == ErrorStatus::Ok)
        m_view = view;
    return status;
}
ErrorStatus XoDbAbstractViewTableRecord::scaleView(double factor) {
    // Zero, negative and NaN factors are refused. Zero would also make m_factor 0, by which fileIn
    // divides.
    const auto status = factor > 0 ? assertWritable() : ErrorStatus::InvalidInput;
    if (status == ErrorStatus::Ok)
        m_viewScale.scale(m_view, factor);
    return status;
}
ErrorStatus XoDbAbstractViewTableRecord::fileOut(XoDbDwgFiler* filer) const {
    XoDbSymbolTableRecord::fileOut(filer);
    m_view.fileOut(*filer);
    m_viewScale.fileOut(*filer);
    return filer->status();
}
ErrorStatus XoDbAbstractViewTableRecord::fileIn(XoDbDwgFiler* filer) {
    XoDbSymbolTableRecord::fileIn(filer);
    m_view.fileIn(*filer);
    m_viewScale.fileIn(*filer, m_view);
    return filer->status();
}

ErrorStatus XoDbViewTableRecord::setPaperspaceView(bool isPaperspaceView) {
    return assign(m_isPaperspaceView, isPaperspaceView);
}
ErrorStatus XoDbViewTableRecord::fileOut(XoDbDwgFiler* filer) const {
    XoDbAbstractViewTableRecord::fileOut(filer);
    return filer->writeBool(m_isPaperspaceView);
}
ErrorStatus XoDbViewTableRecord::fileIn(XoDbDwgFiler* filer) {
    XoDbAbstractViewTableRecord::fileIn(filer);
    // Unlike the view, this flag is taken from undo data too.
    return filer->readBool(m_isPaperspaceView);
}

const XoDbViewData* xodbViewData(const XoDbObject* object) {
    // For a record, the pointer leads to its own m_view, so it must not outlive the record.
    if (const auto* record = xoCast<XoDbAbstractViewTableRecord>(object))
        return &record->view();
    const auto* viewport = xoCast<XoDbViewport>(object);
    return viewport ? &viewport->view() : nullptr;
}

ErrorStatus xodbSetViewData(XoDbObject* object, const XoDbViewData& view) {
    if (auto* record = xoCast<XoDbAbstractViewTableRecord>(object))
        return record->setView(view);
    auto* viewport = xoCast<XoDbViewport>(object);
    return viewport ? viewport->setView(view) : ErrorStatus::WrongClass;
}

XoDbObjectId xodbCurrentViewId(const XoDbDatabase* database) {
    const XoDbObjectId viewport = xodbGetCurUserViewportId(database);
    return viewport.isNull() ? xodbGetCurVportTableRecordId(database) : viewport;
}

XoDbObjectId xodbGetCurVportTableRecordId(const XoDbDatabase* database) {
    // A null database stands for the working drawing. If there is none either, the result is a
    // null id.
    const XoDbDatabase* drawing = database ? database : xodbWorkingDatabase();
    return drawing ? xodbFindRecord(*drawing, XoDbTable::Viewports, L"*Active") : XoDbObjectId();
}
XoDbObjectId xoedActiveViewportId() {
    return xodbGetCurVportTableRecordId(nullptr);
}
void xoedVports2VportTableRecords() {}
