/*
 * Keeps a one-line text and works out where, how large and in which direction it appears. The
 * setters store raw values, while giText() turns these, together with the scales, into the text
 * that is measured and drawn. position(), textBox() and subWorldDraw() build on that result.
 * Mirroring is not part of it: mirror() supplies it as a separate matrix, which has to be applied
 * after the text is placed.
 */
#include "host/db/entities/Text.h"

#include "host/db/ObjectAccess.h"
#include "host/db/entities/PlaneMove.h"
#include "host/db/tables/Styles.h"
#include "host/gi/DrawContext.h"
#include "host/gi/StrokeFont.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbText, XoDbEntity, xorxMake<XoDbText>, L"TEXT")

XoDbText::XoDbText(const XoGePoint3d& position, const wchar_t* text, XoDbObjectId style, double height, double rotation)
    : m_text(text), m_position(position), m_height(height > 0 ? height : 1), m_rotation(rotation), m_style(style) {}

ErrorStatus XoDbText::setTextString(const wchar_t* text) {
    return assign(m_text, XoString(text));
}
// With other alignments m_position is not necessarily where the text begins, so the start comes
// from giText().
XoGePoint3d XoDbText::position() const {
    return isDefaultAlignment() ? m_position : giText().position;
}
ErrorStatus XoDbText::setPosition(const XoGePoint3d& position) {
    return assign(m_position, position);
}
ErrorStatus XoDbText::setAlignmentPoint(const XoGePoint3d& point) {
    return assign(m_alignmentPoint, point);
}
// The range is checked on the int, before the cast to int8_t could wrap a large value into a valid
// mode.
ErrorStatus XoDbText::setHorizontalMode(int mode) {
    return mode < kLeft || mode > kFit ? ErrorStatus::InvalidInput
                                       : assign(m_horizontalMode, static_cast<int8_t>(mode));
}
ErrorStatus XoDbText::setVerticalMode(int mode) {
    return mode < kBaseline || mode > kTop ? ErrorStatus::InvalidInput
                                           : assign(m_verticalMode, static_cast<int8_t>(mode));
}
// The comparison also turns away NaN, because NaN > 0 is false.
ErrorStatus XoDbText::setHeight(double height) {
    return height > 0 ? assign(m_height, height) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbText::setWidthFactor(double factor) {
    return factor > 0 ? assign(m_widthFactor, factor) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbText::setRotation(double rotation) {
    return assign(m_rotation, rotation);
}
ErrorStatus XoDbText::setOblique(double angle) {
    return assign(m_oblique, angle);
}
// Stored with unit length, since giText() and subTransformBy() use its cross products as unit
// directions.
ErrorStatus XoDbText::setNormal(const XoGeVector3d& normal) {
    return normal.isZeroLength() ? ErrorStatus::InvalidInput : assign(m_normal, normal.normal());
}
ErrorStatus XoDbText::setThickness(double thickness) {
    return assign(m_thickness, thickness);
}
ErrorStatus XoDbText::setTextStyle(XoDbObjectId style) {
    return assign(m_style, style);
}
ErrorStatus XoDbText::setMirroredInX(bool isMirrored) {
    return assign(m_isMirroredInX, isMirrored);
}
ErrorStatus XoDbText::setMirroredInY(bool isMirrored) {
    return assign(m_isMirroredInY, isMirrored);
}

// The string goes first and decides: if its assignment fails, none of the other fields change. The
// scales are not copied.
ErrorStatus XoDbText::copyTextOf(const XoDbText& other) {
    const auto status = assign(m_text, other.m_text);
    if (status != ErrorStatus::Ok)
        return status;
    m_position = other.m_position, m_alignmentPoint = other.m_alignmentPoint, m_normal = other.m_normal;
    m_height = other.m_height, m_widthFactor = other.m_widthFactor, m_rotation = other.m_rotation;
    m_oblique = other.m_oblique, m_thickness = other.m_thickness, m_style = other.m_style;
    m_horizontalMode = other.m_horizontalMode, m_verticalMode = other.m_verticalMode;
    m_isMirroredInX = other.m_isMirroredInX, m_isMirroredInY = other.m_isMirroredInY;
    return status;
}

// The scales change the height and shift both points. The width factor is relative to the height
// and needs no scaling.
XoGiText XoDbText::giText() const {
    const double factor = m_scales.sizeFactor(*this), height = m_height * factor;
    const XoGeVector3d offset = m_scales.offset(*this);
    const XoGePoint3d start = m_position + offset, alignment = m_alignmentPoint + offset;
    XoGiText text;
    text.string = m_text;
    text.normal = m_normal;
    text.height = height, text.widthFactor = m_widthFactor, text.oblique = m_oblique;
    text.direction = XoGeContext::gOrthoVector(m_normal).rotateBy(m_rotation, m_normal);
    text.position = start;
    if (isDefaultAlignment())
        return text;

    const XoGiTextBox box = XoGiStrokeFont::textBox(m_text, height, m_widthFactor);
    // These two modes stretch the text between both points and ignore the rotation and the
    // vertical mode. With a box 4 wide and a span of 6 the quotient is 1.5: kFit raises a width
    // factor of 1 to 1.5, kAligned raises a height of 2 to 3.
    if (m_horizontalMode == kAligned || m_horizontalMode == kFit) {
        // Only the part of the span within the text plane counts, so the direction stays
        // perpendicular to the normal.
        const XoGeVector3d span = (alignment - start).orthoProject(m_normal);
        // Without a span there is no direction, and without a width no quotient. The text then
        // keeps its rotation, height and width factor and begins at the first point.
        if (span.isZeroLength() || box.width() <= 0)
            return text;
        text.direction = span.normal();
        (m_horizontalMode == kFit ? text.widthFactor : text.height) *= span.length() / box.width();
        return text;
    }
    // The part of the width that lies before the alignment point. For kRight, a text 10 wide
    // starts 10 before it; the centred modes start it 5 before.
    const double share = m_horizontalMode == kLeft ? 0 : m_horizontalMode == kRight ? 1 : 0.5;
    const bool isMiddle = m_verticalMode == kTextMiddle || (m_horizontalMode == kMiddle && m_verticalMode == kBaseline);
    // The distance from the alignment point down to the base line. For kBottom, a box.min.y of
    // -0.5 gives a negative distance, which lifts the base line by 0.5 so that the bottom of the
    // box meets the point.
    const double down = isMiddle                    ? height / 2
                        : m_verticalMode == kTop    ? height
                        : m_verticalMode == kBottom ? box.min.y
                                                    : 0;
    text.position = alignment - text.direction * (box.width() * share) - m_normal.crossProduct(text.direction) * down;
    return text;
}

// Returns the matrix that mirrors the text at its position; the identity for most texts.
XoGeMatrix3d XoDbText::mirror(const XoGiText& text) const {
    if (!m_isMirroredInX && !m_isMirroredInY)
        return {};
    // The base point stays fixed under the mirroring, so it must include the same scale offset as
    // in giText().
    const XoGePoint3d base = (isDefaultAlignment() ? m_position : m_alignmentPoint) + m_scales.offset(*this);
    const XoGeMatrix3d frame =
        XoGeMatrix3d().setCoordSystem(base, text.direction, text.normal.crossProduct(text.direction), text.normal);
    // Read from right to left: into the coordinates of the text, flip there, and back to the
    // world.
    return frame * XoGeMatrix3d::scaling(XoGeScale3d(m_isMirroredInX ? -1 : 1, m_isMirroredInY ? -1 : 1, 1)) *
           frame.inverse();
}

// Returns false for an empty text and leaves the corners untouched.
bool XoDbText::textBox(XoGePoint3d (&corners)[4]) const {
    if (m_text.empty())
        return false;
    const XoGiText text = giText();
    // Height and width factor are those after scaling and stretching. Unlike the measurement in
    // giText(), this one includes the oblique angle.
    const XoGiTextBox box = XoGiStrokeFont::textBox(text.string, text.height, text.widthFactor, text.oblique);
    std::ranges::copy(box.corners(mirror(text) * xogiTextToWorld(text)), corners);
    return true;
}

void XoDbText::setDatabaseDefaults(XoDbDatabase* database) {
    XoDbEntity::setDatabaseDefaults(database);
    database = database ? database : xodbWorkingDatabase();
    // The fields below are written directly, so an object that is not writable has to be left
    // here.
    if (!database || !isWritable())
        return;
    if (m_style.isNull())
        m_style = database->header().id(XoDbSetting::CurrentTextStyle);
    // A style with a text size above 0 replaces the current height; with a size of 0 the height
    // stays.
    if (const auto* style = XoDbObjectAccess::peek<XoDbTextStyleTableRecord>(m_style); style && style->textSize() > 0)
        m_height = style->textSize();
}

ErrorStatus XoDbText::subTransformBy(const XoGeMatrix3d& matrix) {
    const XoDbPlaneMove move(matrix, m_normal);
    if (!move.isValid())
        return ErrorStatus::InvalidInput;
    // Must come before the first change, so that a failure leaves the text as it was.
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // Transforms the direction of the base line and the upright stroke of a character, which the oblique angle slants.
    const XoGeVector3d direction = XoGeContext::gOrthoVector(m_normal).rotateBy(m_rotation, m_normal);
    // The flags are included so that the stroke is the one seen on screen, already flipped.
    const double backwards = m_isMirroredInX ? -1 : 1, upsideDown = m_isMirroredInY ? -1 : 1;
    const XoGeVector3d upright =
        m_normal.crossProduct(direction) * upsideDown + direction * (backwards * std::tan(m_oblique));
    const XoGeVector3d along = matrix * direction, newUpright = matrix * upright, unit = along.normal();
    // The part of the new stroke at right angles to the new base line. Its sign is dropped below,
    // as the mirroring is kept in a flag and the height stays positive.
    const double height = newUpright.dotProduct(move.normal().crossProduct(unit));
    m_rotation = move.angle(m_rotation);
    m_oblique = std::atan(backwards * newUpright.dotProduct(unit) / std::abs(height));
    // Scaling everything by 2 gives 2 / 2, so the factor stays and only the height doubles.
    // Stretching by 3 along the base line gives 3 / 1: the factor triples, the height stays, and
    // the tangent of the oblique angle triples too.
    m_widthFactor *= along.length() / std::abs(height);
    m_height *= std::abs(height);
    // Toggled, not set, so a second mirroring cancels the first.
    m_isMirroredInY ^= move.isMirrored();
    m_position.transformBy(matrix);
    m_alignmentPoint.transformBy(matrix);
    m_thickness *= move.heightScale();
    m_normal = move.normal();
    return ErrorStatus::Ok;
}
ErrorStatus XoDbText::explode(XoArray<XoDbEntity*>&) const {
    return ErrorStatus::NotApplicable;
}
ErrorStatus XoDbText::plane(XoGePlane& plane, int& planarity) const {
    plane = XoGePlane(m_position, m_normal);
    planarity = kPlanar;
    return ErrorStatus::Ok;
}
XoGeMatrix3d XoDbText::getEcs() const {
    return XoGeMatrix3d::planeToWorld(m_normal);
}
// subMoveGripPoints() relies on this order: index 0 is the start, index 1 the alignment point.
ErrorStatus XoDbText::gripPoints(XoArray<XoGePoint3d>& points) const {
    points.append(position());
    if (!isDefaultAlignment())
        points.append(m_alignmentPoint);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbText::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    if (indices.isEmpty())
        return ErrorStatus::Ok;
    // Only the stretched modes let one end move alone. In the others any grip moves both points,
    // which shifts the text as a whole, so dragging never changes their distance.
    const bool isSpanned = m_horizontalMode == kAligned || m_horizontalMode == kFit;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {
        if (!isSpanned || indices.contains(0))
            m_position += offset;
        if (!isSpanned || indices.contains(1))
            m_alignmentPoint += offset;
    }
    return status;
}

bool XoDbText::subWorldDraw(XoGiWorldDraw* context) {
    if (m_text.empty())
        return true;
    const XoGiText text = giText();
    context->traits().thickness = m_thickness;
    // The text itself is passed unmirrored, and the pushed matrix flips it. The pop must follow,
    // or later drawing would be mirrored too.
    context->geometry().pushModelTransform(mirror(text));
    context->geometry().text(text);
    context->geometry().popModelTransform();
    return true;
}
// The order and types of the values must match fileIn() exactly.
ErrorStatus XoDbText::fileOut(XoDbDwgFiler* filer) const {
    XoDbEntity::fileOut(filer);
    m_scales.fileOut(*filer);
    filer->writeHardPointerId(m_style);
    filer->writeString(m_text);
    filer->writePoint3d(m_position);
    filer->writePoint3d(m_alignmentPoint);
    filer->writeVector3d(m_normal);
    for (const double value : {m_height, m_widthFactor, m_rotation, m_oblique, m_thickness})
        filer->writeDouble(value);
    filer->writeInt8(m_horizontalMode);
    filer->writeInt8(m_verticalMode);
    // Bit 0 is the mirroring in X and bit 1 the one in Y, so a text mirrored in both writes 3.
    return filer->writeInt8(static_cast<int8_t>(m_isMirroredInX | m_isMirroredInY << 1));
}
ErrorStatus XoDbText::fileIn(XoDbDwgFiler* filer) {
    XoDbEntity::fileIn(filer);
    m_scales.fileIn(*filer);
    int8_t mirrored = 0;
    filer->readHardPointerId(m_style);
    filer->readString(m_text);
    filer->readPoint3d(m_position);
    filer->readPoint3d(m_alignmentPoint);
    filer->readVector3d(m_normal);
    // The same five fields in the same order as in fileOut().
    for (double* value : {&m_height, &m_widthFactor, &m_rotation, &m_oblique, &m_thickness})
        filer->readDouble(*value);
    filer->readInt8(m_horizontalMode);
    filer->readInt8(m_verticalMode);
    filer->readInt8(mirrored);
    m_isMirroredInX = mirrored & 1, m_isMirroredInY = mirrored & 2;
    return filer->status();
}
