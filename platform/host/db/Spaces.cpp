/*
 * Works out whether the user is in the model or on a sheet, switches between them, and gives
 * access to what each space has. The space itself isn't stored here: current() derives it from
 * TileMode and ViewportNumber in the header, and currentBlock() builds on that. Both switchTo()
 * methods note the current block, change the header and then let notifyIfLeft() compare. Only the
 * last viewport and the last points are kept in the object.
 */
#include "host/db/Spaces.h"

#include "host/db/DatabaseParts.h"
#include "host/db/EventSink.h"
#include "host/db/ObjectAccess.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"

using Volo::ErrorStatus;

namespace {

struct UcsSettings {
    XoDbSetting origin, xAxis, yAxis;
};
// Indexed by XoDbSpaces::Space, so the order must stay Model, Sheet.
constexpr UcsSettings kUcs[] = {{XoDbSetting::UcsOrigin, XoDbSetting::UcsXAxis, XoDbSetting::UcsYAxis},
                                {XoDbSetting::SheetUcsOrigin, XoDbSetting::SheetUcsXAxis, XoDbSetting::SheetUcsYAxis}};

// Returns the current layout, or "Model" if the current one was erased.
const XoDbLayout* currentLayoutOf(const XoDbDatabase& drawing) {
    return XoDbObjectAccess::peek<XoDbLayout>(xodbLayoutManager().currentLayout(&drawing));
}

bool isOnModelTab(const XoDbDatabase& drawing) {
    return drawing.header().integer(XoDbSetting::TileMode) != 0;
}

XoDbObjectId viewportOfNumber(const XoDbDatabase& drawing, int number) {
    const XoDbLayout* layout = currentLayoutOf(drawing);
    return layout ? layout->viewportId(number) : XoDbObjectId();
}

bool isOn(XoDbObjectId viewport) {
    // A viewport that was erased or can't be found counts as off.
    const auto* found = viewport.isErased() ? nullptr : XoDbObjectAccess::peek<XoDbViewport>(viewport);
    return found && found->isOn();
}

}  // namespace

// ---- where the user works ----

XoDbSpaces::Space XoDbSpaces::current() const {
    // Off the Model tab, any viewport number other than that of the sheet means that the user
    // works in the model through a viewport.
    const bool isOnSheet = !isOnModelTab(m_database) &&
                           m_database.header().integer(XoDbSetting::ViewportNumber) == XoDbViewportNumber::Sheet;
    return isOnSheet ? Sheet : Model;
}

XoDbSpaces::Space XoDbSpaces::spaceOf(XoDbObjectId block) const {
    const auto* record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(block);
    // Only the block of a layout other than model space is a sheet. Ordinary block definitions,
    // and ids that aren't blocks, count as Model.
    return record && record->isLayout() && block != m_database.modelSpaceId() ? Sheet : Model;
}

XoDbObjectId XoDbSpaces::currentBlock() const {
    const XoDbLayout* layout = current() == Sheet ? currentLayoutOf(m_database) : nullptr;
    // If no layout is found for the sheet, model space takes its place, so that new objects still
    // have an owner.
    return layout ? layout->blockId() : m_database.modelSpaceId();
}

XoDbObjectId XoDbSpaces::currentViewport() const {
    return isOnModelTab(m_database)
               ? XoDbObjectId()
               : viewportOfNumber(m_database, m_database.header().integer(XoDbSetting::ViewportNumber));
}

// Compares blocks rather than spaces. Going from one sheet to another sends the notice although
// both are Sheet, while going from viewport 2 to viewport 3 of a layout doesn't, because both show
// model space.
void XoDbSpaces::notifyIfLeft(XoDbObjectId formerBlock) const {
    if (currentBlock() != formerBlock)
        xodbEventSink()->spaceSwitched(&m_database);
}

void XoDbSpaces::switchTo(const XoDbLayout& layout) {
    // Must be read before the header changes, since currentBlock() is derived from it.
    const XoDbObjectId formerBlock = currentBlock();
    XoDbDrawingHeader& header = m_database.header();
    header.setSilently(XoDbSetting::CurrentLayout, layout.id());
    // Values that stay the same are not switched again. Going from sheet to sheet leaves TileMode
    // at 0 and changes ViewportNumber only if the user was inside a viewport.
    if (const int tileMode = layout.isModelType(); tileMode != header.integer(XoDbSetting::TileMode))
        header.switchTo(XoDbSetting::TileMode, tileMode);
    if (const int number = layout.isModelType() ? XoDbViewportNumber::ModelTab : XoDbViewportNumber::Sheet;
        number != header.integer(XoDbSetting::ViewportNumber))
        header.switchTo(XoDbSetting::ViewportNumber, number);
    // The remembered viewport belongs to the layout that was shown before, so enterModel() must
    // not go back to it.
    m_lastViewport = {};
    notifyIfLeft(formerBlock);
}

ErrorStatus XoDbSpaces::switchTo(int viewportNumber) {
    const XoDbObjectId formerBlock = currentBlock();
    if (isOnModelTab(m_database)) {
        // The Model tab has no numbered viewports to enter; its own number is accepted and leaves
        // the user where he is.
        if (viewportNumber != XoDbViewportNumber::ModelTab)
            return ErrorStatus::InvalidInput;
    } else {
        const XoDbObjectId viewport = viewportOfNumber(m_database, viewportNumber);
        if (viewport.isNull())
            return ErrorStatus::InvalidInput;
        if (viewportNumber != XoDbViewportNumber::Sheet) {
            if (!isOn(viewport))
                return ErrorStatus::NotApplicable;
            // Returning to the sheet skips this, so enterModel() can later find the viewport that
            // was left.
            m_lastViewport = viewport;
        }
    }
    m_database.header().switchTo(XoDbSetting::ViewportNumber, viewportNumber);
    notifyIfLeft(formerBlock);
    return ErrorStatus::Ok;
}

ErrorStatus XoDbSpaces::enterModel() {
    if (current() != Sheet)
        return ErrorStatus::NotApplicable;
    // The last viewport comes first and so wins if it is still on. Otherwise the first one of the
    // layout that is on is entered, leaving out the overall viewport, which is the sheet itself.
    XoDbObjectIdArray viewports{m_lastViewport};
    viewports.append(currentLayoutOf(m_database)->viewports());
    for (const XoDbObjectId id : viewports)
        if (const auto* viewport = isOn(id) ? XoDbObjectAccess::peek<XoDbViewport>(id) : nullptr;
            viewport && viewport->number() != XoDbViewportNumber::Sheet)
            return switchTo(viewport->number());
    return ErrorStatus::NotApplicable;
}

void XoDbSpaces::leaveLostViewport() {
    XoDbDrawingHeader& header = m_database.header();
    if (isOnModelTab(m_database) || current() == Sheet || isOn(currentViewport()))
        return;
    // While the drawing is being read, only the number is corrected, without the notice that
    // switchTo() can send.
    if (m_database.isReading())
        header.setSilently(XoDbSetting::ViewportNumber, int64_t{XoDbViewportNumber::Sheet});
    else
        switchTo(XoDbViewportNumber::Sheet);
}

// ---- what each space has ----

XoGeMatrix3d XoDbSpaces::ucs(Space space) const {
    const XoDbDrawingHeader& header = m_database.header();
    const XoGeVector3d x = header.point(kUcs[space].xAxis).asVector(), y = header.point(kUcs[space].yAxis).asVector();
    // The z axis isn't stored but follows from the other two: x (1,0,0) and y (0,1,0) give z
    // (0,0,1).
    return XoGeMatrix3d().setCoordSystem(header.point(kUcs[space].origin), x, y, x.crossProduct(y));
}

ErrorStatus XoDbSpaces::setUcs(Space space, const XoGeMatrix3d& ucsToWorld) {
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    ucsToWorld.getCoordSystem(origin, x, y, z);
    const XoGeTol tolerance{1e-6, 1e-6};
    // Since ucs() computes z from x and y, a matrix with another z would not come back as it was
    // given. With x (1,0,0) and y (0,1,0), a z of (0,0,-1) is refused.
    const bool isFrame = std::abs(x.length() - 1) < 1e-6 && std::abs(y.length() - 1) < 1e-6 &&
                         x.isPerpendicularTo(y, tolerance) && x.crossProduct(y).isEqualTo(z, tolerance);
    if (!isFrame)
        return ErrorStatus::InvalidInput;
    for (const auto& [setting, value] :
         {std::pair(kUcs[space].origin, origin), std::pair(kUcs[space].xAxis, XoGePoint3d(x.x, x.y, x.z)),
          std::pair(kUcs[space].yAxis, XoGePoint3d(y.x, y.y, y.z))})
        if (const auto status = m_database.header().set(setting, value); status != ErrorStatus::Ok)
            return status;
    return ErrorStatus::Ok;
}

double XoDbSpaces::elevation() const {
    return m_database.header().real(current() == Model ? XoDbSetting::ModelElevation : XoDbSetting::PaperElevation);
}

XoDbObjectId XoDbSpaces::scaleOfSheets() const {
    // Takes the first scale whose factor is exactly 1, whatever its name; null if the drawing has
    // none.
    for (const XoDbObjectId id : xodbAnnotationScales(&m_database)->scales())
        if (const auto* scale = XoDbObjectAccess::peek<XoDbAnnotationScale>(id); scale && scale->scale() == 1)
            return id;
    return {};
}

XoDbObjectId XoDbSpaces::annotationScale() const {
    const auto* viewport = XoDbObjectAccess::peek<XoDbViewport>(currentViewport());
    // On a sheet, currentViewport() is the overall viewport, but its scale is not asked for.
    const XoDbObjectId own = current() == Sheet ? scaleOfSheets()
                             : viewport         ? viewport->annotationScaleId()
                                                : XoDbObjectId();
    // A scale that has been erased since gives way to that of the drawing.
    return own.isErased() ? m_database.header().id(XoDbSetting::AnnotationScale) : own;
}

ErrorStatus XoDbSpaces::setAnnotationScale(XoDbObjectId scale) {
    if (current() == Sheet)
        return ErrorStatus::NotApplicable;
    if (isOnModelTab(m_database))
        return m_database.setCannoscale(XoDbObjectAccess::peek<XoDbAnnotationScale>(scale));
    XoDbWriteScope<XoDbViewport> viewport(currentViewport());
    if (!viewport)
        return viewport.status();
    // The scale is kept in the viewport and the header stays as it is, but listeners get the
    // notices under the name of the header variable.
    const wchar_t* name = xodbSettingName(XoDbSetting::AnnotationScale);
    xodbEventSink()->variableWillChange(&m_database, name);
    // A null scale is refused only here, after the first notice, so that each variableWillChange
    // is followed by a variableChanged, which then reports failure.
    const auto status = scale.isNull() ? ErrorStatus::MissingArgument : viewport->setAnnotationScaleId(scale);
    xodbEventSink()->variableChanged(&m_database, name, status == ErrorStatus::Ok);
    return status;
}

XoGePoint3d XoDbSpaces::lastPoint() const {
    return XoGeMatrix3d::scaling(m_database.header().lengthScale()) * m_lastPoints[current()];
}
void XoDbSpaces::setLastPoint(const XoGePoint3d& world) {
    // Stored without the length scale, which lastPoint() multiplies back in. At a scale of 10, an
    // x of 50 is stored as 5; if the scale then becomes 2, lastPoint() returns 10.
    m_lastPoints[current()] = XoGeMatrix3d::scaling(1 / m_database.header().lengthScale()) * world;
}
