/*
 * Manages windows on a layout's sheet that show the model through a stored view. The view data and
 * the frame's centre and size together give the matrices from the model to the sheet. Changes are
 * checked before they are stored, and those that affect the current viewport or the annotation
 * scale are passed on to the database or to listeners. Adding a viewport to a layout settles its
 * number, on which drawing and erasing depend, because the sheet's own viewport is treated
 * differently.
 */
#include "host/db/entities/Viewport.h"

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/filing/DxfCodes.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockAccess.h"
#include "host/gi/DrawContext.h"
#include "host/rx/ResultBuffer.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbViewport, XoDbEntity, &xorxMake<XoDbViewport>, L"VIEWPORT")

ErrorStatus XoDbViewport::setView(const XoDbViewData& view) {
    // Soundness is tested before the lock, so a bad view gives InvalidInput even for a locked
    // viewport.
    if (!view.isSound())
        return ErrorStatus::InvalidInput;
    if (m_isLocked)
        return ErrorStatus::ViewLocked;
    const auto status = assertWritable(false);
    if (status == ErrorStatus::Ok)
        m_view = view;
    return status;
}

ErrorStatus XoDbViewport::scaleView(double factor) {
    // The lock is not consulted here, unlike in setView. A factor of 0 or below is refused before
    // write access is requested.
    const auto status = factor > 0 ? assertWritable() : ErrorStatus::InvalidInput;
    if (status == ErrorStatus::Ok)
        m_viewScale.scale(m_view, factor);
    return status;
}

XoGeMatrix3d XoDbViewport::modelToDisplay() const {
    // The right factor acts first: it turns the viewing direction onto the Z axis, then the twist
    // turns the picture about that axis.
    const XoGeMatrix3d turned = XoGeMatrix3d::rotation(m_view.twist, XoGeVector3d::kZAxis) *
                                XoGeMatrix3d::planeToWorld(m_view.direction.normal()).inverse();
    // Shifts by the opposite of the turned target, so that the target ends up at the origin.
    return XoGeMatrix3d::translation(XoGePoint3d::kOrigin - turned * m_view.target) * turned;
}

XoGeMatrix3d XoDbViewport::modelToSheet() const {
    const double scale = customScale();
    // Places the scaled centre of the view on the centre of the frame. With a frame height of 100
    // and a view height of 200 the scale is 0.5. A view centre of (40, 20) becomes (20, 10), so a
    // frame centre of (150, 100) needs a shift of (130, 90).
    const XoGeVector3d shift(m_centre.x - m_view.centre.x * scale, m_centre.y - m_view.centre.y * scale, 0);
    return XoGeMatrix3d::translation(shift) * XoGeMatrix3d::scaling(scale) * modelToDisplay();
}

ErrorStatus XoDbViewport::setCenterPoint(const XoGePoint3d& centre) {
    return assign(m_centre, centre);
}
ErrorStatus XoDbViewport::setWidth(double width) {
    return width > 0 ? assign(m_width, width) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbViewport::setHeight(double height) {
    return height > 0 ? assign(m_height, height) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbViewport::setOn(bool isOn) {
    const auto status = assign(m_isOn, isOn);
    // Called after the flag is stored, so that the database sees the new state. A viewport outside
    // a drawing has nothing to inform.
    if (database())
        database()->spaces().leaveLostViewport();
    return status;
}
ErrorStatus XoDbViewport::setLocked(bool isLocked) {
    return assign(m_isLocked, isLocked);
}

ErrorStatus XoDbViewport::setAnnotationScaleId(XoDbObjectId scale) {
    const auto* known = XoDbObjectAccess::peek<XoDbAnnotationScale>(scale);
    // A null id is allowed and clears the scale, but another id must lead to an annotation scale.
    if (!known && !scale.isNull())
        return ErrorStatus::InvalidInput;
    const auto status = assign(m_annotationScale, scale);
    // Listeners are told after the assignment, so they find the new scale in the viewport.
    // Clearing the scale notifies nobody, as there is no scale object to pass.
    if (status == ErrorStatus::Ok && database() && known)
        xodbAnnotationScaleReactors().notify([&](XoDbAnnotationScaleReactor& reactor) {
            reactor.annotationScaleChanged(database(), this, known, false);
        });
    return status;
}

ErrorStatus XoDbViewport::freezeLayersInViewport(const XoDbObjectIdArray& layers) {
    // The whole list is checked before the first change, so one bad id leaves the frozen layers as
    // they were.
    for (const XoDbObjectId layer : layers)
        if (!XoDbObjectAccess::peek<XoDbLayerTableRecord>(layer))
            return ErrorStatus::InvalidInput;
    const auto status = assertWritable();
    std::unordered_set<XoDbObjectId> frozen(m_frozenLayers.begin(), m_frozenLayers.end());
    // The set skips layers that are already frozen and repeats within the list: A, B, B added to A
    // gives A, B.
    for (const XoDbObjectId layer : layers)
        if (status == ErrorStatus::Ok && frozen.insert(layer).second)
            m_frozenLayers.append(layer);
    return status;
}
ErrorStatus XoDbViewport::thawLayersInViewport(const XoDbObjectIdArray& layers) {
    const auto status = assertWritable();
    const std::unordered_set<XoDbObjectId> thawed(layers.begin(), layers.end());
    // Ids that are not frozen are ignored, and unlike freezing, thawing doesn't check that they
    // are layers.
    if (status == ErrorStatus::Ok)
        std::erase_if(m_frozenLayers, [&](XoDbObjectId layer) { return thawed.contains(layer); });
    return status;
}

resbuf* XoDbViewport::extendedData(const wchar_t* application) const {
    namespace Code = XoDbDxfCode::ExtendedData;
    XoResbufPtr others(XoDbEntity::extendedData(application));
    // Another application's data is returned as it is. For a null name, the viewport's own list
    // comes first and the rest follows.
    if (application && !xoEqualNoCase(application, L"VOLO"))
        return others.release();
    const XoGePoint3d target = m_view.target;
    const XoGeVector3d direction = m_view.direction;
    resbuf* own =
        xoutBuildList(Code::Application, L"VOLO", Code::Bracket, L"{", Code::Point, target, Code::Point, direction,
                      Code::Real, m_view.twist, Code::Real, m_view.height, Code::Real, m_view.centre.x, Code::Real,
                      m_view.centre.y, Code::Real, m_view.lensLength, Code::Bracket, L"{", 0);
    resbuf* last = own;
    // xoutBuildList returns the head of the list, so the end has to be found before layers can be
    // added.
    while (last->next)
        last = last->next;
    for (const XoDbObjectId id : m_frozenLayers)
        if (const auto* layer = XoDbObjectAccess::peek<XoDbLayerTableRecord>(id); layer && !layer->isErased())
            last = last->next = xoutBuildList(Code::Layer, layer->name(), 0);
    last = last->next = xoutBuildList(Code::Bracket, L"}", Code::Bracket, L"}", 0);
    // last is the first of the two closing brackets, so the other data goes behind the second. The
    // released chain now belongs to the returned list.
    last->next->next = others.release();
    return own;
}

ErrorStatus XoDbViewport::subTransformBy(const XoGeMatrix3d& matrix) {
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {
        // Only the frame changes, not the view. Doubling a frame height of 100 over a view height
        // of 200 thus raises the scale from 0.5 to 1.
        m_centre.transformBy(matrix);
        m_width *= matrix.scale();
        m_height *= matrix.scale();
    }
    return status == ErrorStatus::Ok ? setFrame(matrix * frame()) : status;
}

ErrorStatus XoDbViewport::gripPoints(XoArray<XoGePoint3d>& points) const {
    points.append(m_centre);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbViewport::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    // The centre is the only grip, so a non-empty list moves the whole viewport.
    return indices.isEmpty() ? ErrorStatus::Ok : transformBy(XoGeMatrix3d::translation(offset));
}

bool XoDbViewport::subWorldDraw(XoGiWorldDraw* context) {
    if (m_number == XoDbViewportNumber::Sheet)
        return true;
    // The frame stays parallel to the sheet's axes, as only a centre, a width and a height are
    // stored.
    const XoGeVector3d right(m_width / 2, 0, 0), up(0, m_height / 2, 0);
    const XoGePoint3d corners[] = {m_centre - right - up, m_centre + right - up, m_centre + right + up,
                                   m_centre - right + up};
    context->geometry().polyline(corners, 4, true);
    return true;
}

// Assigns the number. The first viewport of a layout gets 1, which makes it the overall one. Numbers of erased
// viewports are not reused.
void XoDbViewport::subAppended() {
    const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(ownerId());
    if (!block || !block->isLayout())
        return;
    int32_t highest = 0;
    // A number that the viewport brings along is kept unless another viewport of the layout has
    // it. If 3 is taken and 5 is the highest, it becomes 6.
    bool isTaken = m_number == 0;
    // The class is compared by id first, so other entities of the block needn't be accessed.
    for (const XoDbObjectId id : XoDbBlockAccess::entities(const_cast<XoDbBlockTableRecord&>(*block)))
        if (id != this->id() && id.runtimeClass() == desc())
            if (const auto* other = XoDbObjectAccess::peek<XoDbViewport>(id)) {
                highest = std::max(highest, other->m_number);
                isTaken |= other->m_number == m_number;
            }
    if (isTaken)
        m_number = highest + 1;
}

ErrorStatus XoDbViewport::subErase(bool erasing) {
    const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(ownerId());
    // The sheet's viewport is protected only while its layout exists, so that it can go together
    // with an erased layout.
    const bool isSheet = m_number == XoDbViewportNumber::Sheet && block && !block->layoutId().isErased();
    if (!erasing)
        return ErrorStatus::Ok;
    if (isSheet)
        return ErrorStatus::NotApplicable;
    // The sheet becomes current first, so that the current viewport is never an erased one.
    if (database()->spaces().currentViewport() == id())
        makeViewportCurrent(XoDbViewportNumber::Sheet, database());
    return ErrorStatus::Ok;
}

void XoDbViewport::subRestored() {
    // The restored data may hold another on state, so the database gets the same call as in setOn.
    database()->spaces().leaveLostViewport();
}

ErrorStatus XoDbViewport::fileOut(XoDbDwgFiler* filer) const {
    XoDbEntity::fileOut(filer);
    m_view.fileOut(*filer);
    m_viewScale.fileOut(*filer);
    filer->writePoint3d(m_centre);
    filer->writeDouble(m_width);
    filer->writeDouble(m_height);
    filer->writeInt32(m_number);
    filer->writeBool(m_isOn);
    filer->writeBool(m_isLocked);
    filer->writeHardPointerId(m_annotationScale);
    return filer->writeIds(XoDbReferenceKind::HardPointer, m_frozenLayers);
}
ErrorStatus XoDbViewport::fileIn(XoDbDwgFiler* filer) {
    XoDbEntity::fileIn(filer);
    m_view.fileIn(*filer);
    // Takes the view as an argument, so m_view must have been read before.
    m_viewScale.fileIn(*filer, m_view);
    filer->readPoint3d(m_centre);
    filer->readDouble(m_width);
    filer->readDouble(m_height);
    filer->readInt32(m_number);
    filer->readBool(m_isOn);
    filer->readBool(m_isLocked);
    filer->readHardPointerId(m_annotationScale);
    return filer->readIds(XoDbReferenceKind::HardPointer, m_frozenLayers);
}

ErrorStatus xoedVPLayer(XoDbObjectId viewport, const XoDbObjectIdArray& layers, XoVpLayerOperation operation) {
    // The null id is resolved before opening, as the scope needs an actual object.
    if (viewport.isNull())
        viewport = xoedGetCurViewportObjectId();
    XoDbWriteScope<XoDbViewport> opened(viewport);
    if (!opened)
        return opened.status();
    return operation == XoVpLayerOperation::Freeze ? opened->freezeLayersInViewport(layers)
                                                   : opened->thawLayersInViewport(layers);
}
