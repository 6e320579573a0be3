/*
 * Builds dimensions from their defining points and draws, edits and files them. The base class
 * does the shared work, and the derived classes supply the measured value, the list of points and
 * a Picture of lines, arcs, arrows and text place. Drawing first merges the style with the
 * dimension's own values in data(), passes the result to picture(), and then adds the text from
 * shownText(). Grips, transformation and filing go through definingPoints(), so the order of that
 * list is shared by the three. A derived class with an angle or length of its own also files it
 * after the base's data and adapts it in transformDirections().
 */
#include "host/db/entities/Dimension.h"

#include <numbers>

#include "host/db/Database.h"
#include "host/db/ObjectAccess.h"
#include "host/db/entities/PlaneMove.h"
#include "host/gi/DrawContext.h"
#include "host/gi/StrokeFont.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbDimension, XoDbEntity, nullptr, L"DIMENSION")
XO_HOST_CLASS_BODY(XoDbAlignedDimension, XoDbDimension, xorxMake<XoDbAlignedDimension>, L"ALIGNEDDIMENSION")
XO_HOST_CLASS_BODY(XoDbRotatedDimension, XoDbDimension, xorxMake<XoDbRotatedDimension>, L"ROTATEDDIMENSION")
XO_HOST_CLASS_BODY(XoDb3PointAngularDimension, XoDbDimension, xorxMake<XoDb3PointAngularDimension>, L"ANGULARDIMENSION")
XO_HOST_CLASS_BODY(XoDb2LineAngularDimension, XoDbDimension, xorxMake<XoDb2LineAngularDimension>,
                   L"LINEANGULARDIMENSION")
XO_HOST_CLASS_BODY(XoDbRadialDimension, XoDbDimension, xorxMake<XoDbRadialDimension>, L"RADIALDIMENSION")
XO_HOST_CLASS_BODY(XoDbDiametricDimension, XoDbDimension, xorxMake<XoDbDiametricDimension>, L"DIAMETRICDIMENSION")

namespace {

constexpr double kDegrees = 180 / std::numbers::pi;

// Formats a number without trailing zeros after the decimal point.
std::wstring formatted(double value, int digits) {
    // The clamp keeps the format valid for a negative number of digits. With value 4.5 and digits
    // 2, the format is "%.2f" and gives "4.50", which is shortened to "4.5" below.
    const std::wstring format = L"%." + std::to_wstring(std::clamp(digits, 0, 8)) + L"f";
    std::wstring number = xoFormat(format.c_str(), value);
    // Without a decimal point the zeros at the end count: 100 with 0 digits must stay "100".
    if (number.find(L'.') == std::wstring::npos)
        return number;
    // "4.00" becomes "4." here, and the point left over is removed next.
    number.erase(number.find_last_not_of(L'0') + 1);
    if (number.back() == L'.')
        number.pop_back();
    return number;
}

}  // namespace

ErrorStatus XoDbDimension::setDimensionText(const wchar_t* text) {
    return assign(m_text, XoString(text));
}
XoString XoDbDimension::formattedMeasurement() const {
    // Angles are measured in radians and shown in degrees, so a quarter turn gives 90 and the
    // degree sign. The length factor applies to lengths only: 2.5 with a factor of 10 shows 25.
    const XoDbDimensionData own = data();
    if (isAngular())
        return formatted(measurement() * kDegrees, own.anglePrecision) + L'\u00B0';
    return formatted(measurement() * m_lengthFactor, own.distancePrecision);
}
XoString XoDbDimension::shownText() const {
    if (m_text == L".")
        return {};
    if (m_text.empty())
        return formattedMeasurement();
    // Only the first "<>" is replaced. With a measured 4.5, "2x <>" becomes "2x 4.5", and a text
    // without the mark is shown as it stands.
    std::wstring text = m_text;
    if (const size_t at = text.find(L"<>"); at != std::wstring::npos)
        text.replace(at, 2, formattedMeasurement());
    return text;
}

ErrorStatus XoDbDimension::setTextPosition(const XoGePoint3d& position) {
    // The flag changes only if the position was stored. From then on the text stays at this place
    // instead of following the picture.
    const auto status = assign(m_textPosition, position);
    if (status == ErrorStatus::Ok)
        m_hasDefaultTextPosition = false;
    return status;
}
XoGePoint3d XoDbDimension::textPosition() const {
    Picture shown;
    // The default place is computed anew from the defining points at each call, so it follows
    // them. If they give no picture, for example because they coincide, the stored position is
    // returned.
    return m_hasDefaultTextPosition && picture(data(), shown) ? shown.textPlace : m_textPosition;
}
ErrorStatus XoDbDimension::setTextRotation(double rotation) {
    return assign(m_textRotation, rotation);
}
ErrorStatus XoDbDimension::setNormal(const XoGeVector3d& normal) {
    // The normal is kept at unit length, because the elevation is multiplied by it and the cross
    // products with it must not change sizes.
    return normal.isZeroLength() ? ErrorStatus::InvalidInput : assign(m_normal, normal.normal());
}
ErrorStatus XoDbDimension::setElevation(double elevation) {
    return assign(m_elevation, elevation);
}
ErrorStatus XoDbDimension::setDimensionStyle(XoDbObjectId style) {
    return assign(m_style, style);
}
ErrorStatus XoDbDimension::setDimscale(double scale) {
    // 0 is accepted, since data() reads it as "use the scale of the style".
    return scale >= 0 ? assign(m_scale, scale) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbDimension::setDimlfac(double factor) {
    // 0 is refused here, as it would turn the text of each length into 0.
    return factor > 0 ? assign(m_lengthFactor, factor) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbDimension::setDimdec(int digits) {
    // Values below -1 become -1, which leaves the choice to the style, and 12 becomes 8. The
    // clamped range also fits into int8_t.
    return assign(m_lengthPrecision, static_cast<int8_t>(std::clamp(digits, -1, 8)));
}
ErrorStatus XoDbDimension::setDimadec(int digits) {
    return assign(m_anglePrecision, static_cast<int8_t>(std::clamp(digits, -1, 8)));
}
ErrorStatus XoDbDimension::setDimse1(bool suppress) {
    return assign(m_suppressesFirst, suppress);
}
ErrorStatus XoDbDimension::setDimse2(bool suppress) {
    return assign(m_suppressesSecond, suppress);
}

ErrorStatus XoDbDimension::setDimensionStyleData(const XoDbDimensionStyleTableRecord& record) {
    // The dimension holds its own constant copy of the values, so later changes to the record
    // don't reach it.
    const auto status = assign(m_ownData, std::make_shared<const XoDbDimensionData>(record.data()));
    // A record without a text style leaves the present one in place.
    if (status == ErrorStatus::Ok && record.textStyleId().isValid())
        m_textStyle = record.textStyleId();
    return status;
}
ErrorStatus XoDbDimension::useStyleData() {
    // Without own values there is nothing to remove, and the object isn't touched.
    return m_ownData ? assign(m_ownData, std::shared_ptr<const XoDbDimensionData>()) : ErrorStatus::Ok;
}
// Values are settled from the general to the single. A copied set replaces the style as a whole,
// otherwise the style's values for this kind of dimension are used, and without either the
// defaults of the structure stay. The single scale and precisions are applied last and so win over
// both.
XoDbDimensionData XoDbDimension::data() const {
    XoDbDimensionData data;
    if (m_ownData)
        data = *m_ownData;
    else if (const auto* style = XoDbObjectAccess::peek<XoDbDimensionStyleTableRecord>(m_style))
        data = style->childData(styleKind());
    if (m_scale > 0)
        data.scale = m_scale;
    // Sizes in the drawing are multiplied by the scale, so 0 would make arrows and text vanish. If
    // both the dimension and its style have 0, the result is 1.
    if (data.scale <= 0)
        data.scale = 1;
    if (m_lengthPrecision >= 0)
        data.distancePrecision = m_lengthPrecision;
    if (m_anglePrecision >= 0)
        data.anglePrecision = m_anglePrecision;
    return data;
}
void XoDbDimension::setDatabaseDefaults(XoDbDatabase* database) {
    XoDbEntity::setDatabaseDefaults(database);
    // There may be no working database either, hence the second test before the header is read.
    database = database ? database : xodbWorkingDatabase();
    if (database && isWritable())
        m_style = database->header().id(XoDbSetting::CurrentDimensionStyle);
}

std::vector<XoGePoint3d> XoDbDimension::pointValues() const {
    std::vector<XoGePoint3d> points;
    // definingPoints() hands out pointers for writing and is therefore not const. The cast is
    // sound as long as the points are only read here.
    for (const XoGePoint3d* point : const_cast<XoDbDimension*>(this)->definingPoints())
        points.push_back(*point);
    return points;
}
ErrorStatus XoDbDimension::setPoint(XoGePoint3d& member, const XoGePoint3d& value) {
    return assign(member, value);
}

ErrorStatus XoDbDimension::subTransformBy(const XoGeMatrix3d& matrix) {
    // The move is built from the present normal, so this must come before the normal is replaced.
    // A matrix that it can't handle is refused before anything has changed.
    const XoDbPlaneMove move(matrix, m_normal);
    if (!move.isValid())
        return ErrorStatus::InvalidInput;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {
        for (XoGePoint3d* point : definingPoints())
            point->transformBy(matrix);
        // Points can be transformed by the matrix, but a rotation angle or leader length needs the
        // derived class to convert it.
        transformDirections(move);
        m_textPosition.transformBy(matrix);
        // The elevation is the height of the plane's origin, so that point is moved and its new z
        // is taken.
        m_elevation = (move * XoGePoint3d(0, 0, m_elevation)).z;
        m_normal = move.normal();
    }
    return status;
}
ErrorStatus XoDbDimension::plane(XoGePlane& plane, int& planarity) const {
    plane = XoGePlane(XoGePoint3d() + m_normal * m_elevation, m_normal);
    planarity = kPlanar;
    return ErrorStatus::Ok;
}
XoGeMatrix3d XoDbDimension::getEcs() const {
    return XoGeMatrix3d::planeToWorld(m_normal);
}
ErrorStatus XoDbDimension::gripPoints(XoArray<XoGePoint3d>& points) const {
    for (const XoGePoint3d& point : pointValues())
        points.append(point);
    // The text comes last, so its index equals the number of defining points. subMoveGripPoints()
    // relies on this.
    points.append(textPosition());
    return ErrorStatus::Ok;
}
ErrorStatus XoDbDimension::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    const std::vector<XoGePoint3d*> points = definingPoints();
    const int count = static_cast<int>(points.size());
    // The set drops repeated indices. A point named twice moves once, and the size can be compared
    // with the number of grips.
    const std::set<int> moved(indices.begin(), indices.end());
    // A linear dimension has three points and the text as index 3, so four different indices mean
    // that the whole dimension moves. The text then keeps its default placement, and only the
    // stored position is shifted along. Moving the text without all the points fixes it at its new
    // place.
    const bool movesAll = static_cast<int>(moved.size()) > count;
    // This must run before the points move. A default text position is computed from them, so
    // afterwards it could already contain the offset, which would then be added twice.
    if (moved.count(count) && !movesAll)
        setTextPosition(textPosition() + offset);
    else if (movesAll)
        m_textPosition += offset;
    for (int i = 0; i < count; ++i)
        if (moved.count(i))
            *points[i] += offset;
    return ErrorStatus::Ok;
}

bool XoDbDimension::subWorldDraw(XoGiWorldDraw* context) {
    const XoDbDimensionData look = data();
    Picture shown;
    // Points that give no picture draw nothing, not even the text.
    if (!picture(look, shown))
        return true;
    XoGiGeometry& geometry = context->geometry();
    for (const auto& [start, end] : shown.lines)
        geometry.lineSegment(start, end);
    for (const XoGeCircArc3d& arc : shown.arcs)
        geometry.circularArc(arc);
    for (const auto& [tip, direction] : shown.arrows) {
        // The arrow is a triangle behind its tip, a third as wide as it is long. Arrow size 2.5 at
        // scale 2 gives length 5 and about 0.83 to either side. The direction is normalized here,
        // so pictures may pass vectors of differing length.
        const XoGeVector3d back = direction.normal() * (-look.arrowSize * look.scale),
                           side = m_normal.crossProduct(back) / 6;
        const XoGePoint3d corners[] = {tip, tip + back + side, tip + back - side};
        context->traits().fillType = XoGiFillType::Filled;
        geometry.polygon(corners, nullptr, 3);
    }
    XoGiText text;
    text.string = shownText();
    if (text.string.empty())
        return true;
    // The text is parallel to the dimension line, but never upside down.
    const XoGeVector3d xAxis = XoGeContext::gOrthoVector(m_normal), yAxis = m_normal.crossProduct(xAxis);
    // A text rotation other than 0 is measured from the plane's X axis and replaces the direction
    // of the picture. It is used as given, without the turn below.
    XoGeVector3d direction = m_textRotation != 0 ? xAxis.rotateBy(m_textRotation, m_normal) : shown.textDirection;
    // Text that runs left, or straight down, is turned by half a circle: (-1, 0) becomes (1, 0)
    // and (0, -1) becomes (0, 1). The tolerance keeps rounding errors from deciding about vertical
    // text.
    const double x = direction.dotProduct(xAxis);
    if (m_textRotation == 0 && (x < -1e-9 || (x < 1e-9 && direction.dotProduct(yAxis) < 0)))
        direction = -direction;
    text.normal = m_normal;
    text.direction = direction;
    text.height = look.textHeight * look.scale;
    const XoGiTextBox box = XoGiStrokeFont::textBox(text.string, text.height);
    const XoGePoint3d middle = m_hasDefaultTextPosition ? shown.textPlace : m_textPosition;
    // Goes from the centre of the text to its lower left corner. For centre (10, 5), width 4,
    // height 2 and a direction along X, this is (8, 4).
    text.position = middle - direction * (box.width() / 2) - m_normal.crossProduct(direction) * (text.height / 2);
    geometry.text(text);
    return true;
}

// fileIn() reads the same values in the same order and with the same types, so a change here needs
// its counterpart there.
ErrorStatus XoDbDimension::fileOut(XoDbDwgFiler* filer) const {
    XoDbEntity::fileOut(filer);
    filer->writeHardPointerId(m_style);
    filer->writeHardPointerId(m_textStyle);
    filer->writeVector3d(m_normal);
    filer->writeString(m_text);
    filer->writePoint3d(m_textPosition);
    for (const double value : {m_elevation, m_textRotation, m_scale, m_lengthFactor})
        filer->writeDouble(value);
    filer->writeInt8(m_lengthPrecision);
    filer->writeInt8(m_anglePrecision);
    // Bit 0 is the default text position, bits 1 and 2 the hidden extension lines. A default
    // position with the second line hidden gives 1 + 4 = 5.
    filer->writeInt8(static_cast<int8_t>(m_hasDefaultTextPosition | m_suppressesFirst << 1 | m_suppressesSecond << 2));
    // Tells the reader whether a block of own style values follows.
    filer->writeBool(m_ownData != nullptr);
    if (m_ownData)
        m_ownData->fileOut(*filer);
    // The number of points isn't written, as the reader takes it from its own definingPoints().
    // Adding or reordering points in a derived class therefore changes the file format.
    for (const XoGePoint3d& point : pointValues())
        filer->writePoint3d(point);
    return filer->status();
}
ErrorStatus XoDbDimension::fileIn(XoDbDwgFiler* filer) {
    XoDbEntity::fileIn(filer);
    int8_t flags = 0;
    bool hasOwnData = false;
    filer->readHardPointerId(m_style);
    filer->readHardPointerId(m_textStyle);
    filer->readVector3d(m_normal);
    filer->readString(m_text);
    filer->readPoint3d(m_textPosition);
    for (double* value : {&m_elevation, &m_textRotation, &m_scale, &m_lengthFactor})
        filer->readDouble(*value);
    filer->readInt8(m_lengthPrecision);
    filer->readInt8(m_anglePrecision);
    filer->readInt8(flags);
    m_hasDefaultTextPosition = flags & 1, m_suppressesFirst = flags & 2, m_suppressesSecond = flags & 4;
    filer->readBool(hasOwnData);
    // Clears values from before the reading, which would otherwise remain when the file has none.
    m_ownData = nullptr;
    if (hasOwnData) {
        XoDbDimensionData data;
        data.fileIn(*filer);
        m_ownData = std::make_shared<const XoDbDimensionData>(data);
    }
    for (XoGePoint3d* point : definingPoints())
        filer->readPoint3d(*point);
    return filer->status();
}

double XoDbLinearDimension::measurement() const {
    // Only the part along the dimension line counts. From (0, 0) to (3, 4) an aligned dimension
    // measures 5, a rotated one at angle 0 measures 3. The sign depends on the order of the points
    // and is dropped.
    return std::abs((m_second - m_first).dotProduct(lineDirection()));
}

//   first      second       the extension lines start near the measured points
//     |          |
//     |   4.5    |
//     |<-------->|            the dimension line passes through m_linePoint
//     |          |
bool XoDbLinearDimension::picture(const XoDbDimensionData& data, Picture& picture) const {
    const XoGeVector3d along = lineDirection();
    if (along.isZeroLength())
        return false;
    // Drops a perpendicular onto the dimension line. With a line through (0, 5) along X, the point
    // (3, 1) lands on (3, 5).
    const auto onLine = [&](const XoGePoint3d& point) {
        return m_linePoint + along * (point - m_linePoint).dotProduct(along);
    };
    const XoGePoint3d ends[2] = {onLine(m_first), onLine(m_second)};
    const XoGePoint3d measured[2] = {m_first, m_second};
    for (int i = 0; i < 2; ++i) {
        // A measured point that already lies on the dimension line gives no direction, and its
        // extension line is left out.
        const XoGeVector3d outwards = (ends[i] - measured[i]).normal();
        // The line starts a little away from the measured point and runs past the dimension line.
        // From (3, 1) to (3, 5) with offset 0.5, beyond 1 and scale 1, it is drawn from (3, 1.5)
        // to (3, 6).
        if (!(i == 0 ? dimse1() : dimse2()) && outwards.lengthSqrd() > 0)
            picture.lines.emplace_back(measured[i] + outwards * (data.extensionOffset * data.scale),
                                       ends[i] + outwards * (data.extensionBeyond * data.scale));
    }
    picture.lines.emplace_back(ends[0], ends[1]);
    const XoGeVector3d inner = ends[1] - ends[0];
    // Two arrows and a space of the same length between them must fit. With arrow size 2.5 and
    // scale 1 that takes 7.5. On a shorter line the arrows sit outside and point at each other.
    const bool hasRoom = inner.length() >= 3 * data.arrowSize * data.scale;
    picture.arrows = {{ends[0], hasRoom ? -inner : inner}, {ends[1], hasRoom ? inner : -inner}};
    picture.textDirection = along;
    // For a line that points left, the direction is reversed as it is for the text in
    // subWorldDraw(), so the text stands above the line as it is read.
    const XoGeVector3d up =
        m_normal.crossProduct(along.dotProduct(XoGeContext::gOrthoVector(m_normal)) < -1e-9 ? -along : along);
    // The gap lies between the line and the lower edge of the text. Gap 0.6 and height 2.5 put the
    // centre 1.85 above the middle of the line.
    picture.textPlace = ends[0] + inner * 0.5 + up * ((data.gap + data.textHeight / 2) * data.scale);
    return true;
}

XoGeVector3d XoDbAlignedDimension::lineDirection() const {
    // Differences in height along the normal don't count: from (0, 0, 0) to (3, 4, 12) in the XY
    // plane the length is 5, not 13.
    return (m_second - m_first).orthoProject(m_normal).normal();
}
ErrorStatus XoDbRotatedDimension::setRotation(double rotation) {
    return assign(m_rotation, rotation);
}
XoGeVector3d XoDbRotatedDimension::lineDirection() const {
    return XoGeContext::gOrthoVector(m_normal).rotateBy(m_rotation, m_normal);
}
void XoDbRotatedDimension::transformDirections(const XoDbPlaneMove& move) {
    // The angle is relative to the X axis of the plane, which may itself change with the
    // transformation.
    m_rotation = move.angle(m_rotation);
}
ErrorStatus XoDbRotatedDimension::fileOut(XoDbDwgFiler* filer) const {
    // The base's data, including the defining points, comes first. fileIn() depends on the
    // rotation following it.
    XoDbLinearDimension::fileOut(filer);
    return filer->writeDouble(m_rotation);
}
ErrorStatus XoDbRotatedDimension::fileIn(XoDbDwgFiler* filer) {
    XoDbLinearDimension::fileIn(filer);
    return filer->readDouble(m_rotation);
}

double XoDbAngularDimension::measurement() const {
    Sector shown;
    // The angle runs counter-clockwise about the normal, so the order of the sector's two points
    // decides between an angle and the rest of the full circle. Without a sector the result is 0.
    return sector(shown) ? (shown.first - shown.center).angleTo(shown.second - shown.center, m_normal) : 0;
}
bool XoDbAngularDimension::picture(const XoDbDimensionData& data, Picture& picture) const {
    Sector shown;
    if (!sector(shown))
        return false;
    const double radius = (m_arcPoint - shown.center).orthoProject(m_normal).length();
    const XoGeVector3d first = (shown.first - shown.center).normal(), second = (shown.second - shown.center).normal();
    const double angle = first.angleTo(second, m_normal);
    if (radius <= 0 || angle <= 0)
        return false;
    // Angles on this arc count from the first ray, so it runs from 0 to the measured angle, and
    // the derivative at that angle is the tangent at its end.
    const XoGeCircArc3d arc(shown.center, m_normal, first, radius, 0, angle);
    picture.arcs.push_back(arc);
    const auto addExtension = [&](const XoGePoint3d& point, const XoGeVector3d& direction, bool isSuppressed) {
        // Only a point inside the arc needs an extension line. At distance 2 from the centre, with
        // radius 5, offset 0.5, beyond 1 and scale 1, the line runs from 2.5 to 6. A point at
        // distance 7 gets none.
        const double from = (point - shown.center).length();
        if (!isSuppressed && from < radius)
            picture.lines.emplace_back(shown.center + direction * (from + data.extensionOffset * data.scale),
                                       shown.center + direction * (radius + data.extensionBeyond * data.scale));
    };
    addExtension(shown.first, first, dimse1());
    addExtension(shown.second, second, dimse2());
    // The tangent at the start leads into the arc, so it is reversed to make both arrows point out
    // of the sector.
    picture.arrows = {{arc.startPoint(), -arc.derivative(0)}, {arc.endPoint(), arc.derivative(angle)}};
    // The text lies on the ray that halves the angle, outside the arc, and runs along the tangent
    // there.
    const XoGeVector3d middle = first.rotateBy(angle / 2, m_normal);
    picture.textPlace = shown.center + middle * (radius + (data.gap + data.textHeight / 2) * data.scale);
    picture.textDirection = m_normal.crossProduct(middle);
    return true;
}

// Returns that one of the two sectors between the rays which contains the arc point.
bool XoDb3PointAngularDimension::sector(Sector& sector) const {
    const XoGeVector3d first = (m_first - m_center).orthoProject(m_normal),
                       second = (m_second - m_center).orthoProject(m_normal);
    // A point above or at the centre gives no ray in the plane, and so no angle.
    if (first.isZeroLength() || second.isZeroLength())
        return false;
    const double whole = first.angleTo(second, m_normal);
    // With rays at 0 and 90 degrees, an arc point at 45 keeps the order and 90 degrees are
    // measured. An arc point at 200 lies outside that sector, so the rays are exchanged and 270
    // degrees are measured.
    const bool holdsArc = first.angleTo(m_arcPoint - m_center, m_normal) <= whole;
    sector = {m_center, m_center + (holdsArc ? first : second), m_center + (holdsArc ? second : first)};
    return true;
}

ErrorStatus XoDb2LineAngularDimension::setLines(const XoGePoint3d& start1, const XoGePoint3d& end1,
                                                const XoGePoint3d& start2, const XoGePoint3d& end2) {
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {
        // The first two points belong to one line and the last two to the other. sector() and the
        // filing rely on this order.
        m_points[0] = start1;
        m_points[1] = end1;
        m_points[2] = start2;
        m_points[3] = end2;
    }
    return status;
}
// The lines form four sectors around their intersection. Returns the one that contains the arc point.
bool XoDb2LineAngularDimension::sector(Sector& sector) const {
    const XoGeLine3d first(m_points[0], m_points[1]), second(m_points[2], m_points[3]);
    XoGePoint3d center;
    // Parallel lines have no centre, so there is nothing to measure or draw.
    if (!first.intersectWith(second, center, {1e-6, 1e-10}))
        return false;
    const XoGeVector3d toArc = m_arcPoint - center;
    const XoGeVector3d rays[4] = {first.direction(), second.direction(), -first.direction(), -second.direction()};
    // Both start above a full turn of about 6.28, so the first ray replaces them.
    double before = 10, after = 10;  // angles from the arc point to the nearest lines clockwise and counter-clockwise
    // Finds the nearest ray on either side of the arc point. With lines at 0 and 60 degrees the
    // rays lie at 0, 60, 180 and 240. For an arc point at 90, the nearest one clockwise is 60 and
    // counter-clockwise 180, so the sector measures 120 degrees.
    for (const XoGeVector3d& ray : rays) {
        const double turn = toArc.angleTo(ray, m_normal);
        if (turn < after) {
            after = turn;
            sector.second = center + ray;
        }
        if (2 * std::numbers::pi - turn < before) {
            before = 2 * std::numbers::pi - turn;
            sector.first = center + ray;
        }
    }
    sector.center = center;
    // An arc point on the intersection lies in no particular sector.
    return !toArc.isZeroLength();
}

ErrorStatus XoDbRadialDimension::setLeaderLength(double length) {
    return assign(m_leaderLength, length);
}
double XoDbRadialDimension::measurement() const {
    return m_center.distanceTo(m_chordPoint);
}
bool XoDbRadialDimension::picture(const XoDbDimensionData& data, Picture& picture) const {
    const XoGeVector3d outwards = (m_chordPoint - m_center).normal();
    if (outwards.lengthSqrd() == 0)
        return false;
    // The leader goes on in the direction of the radius, from the chord point by its own length.
    const XoGePoint3d end = m_chordPoint + outwards * m_leaderLength;
    picture.lines.emplace_back(m_center, end);
    picture.arrows = {{m_chordPoint, outwards}};
    picture.textDirection = outwards;
    // The text follows the leader in the same direction instead of standing above it. With gap
    // 0.6, height 2.5 and scale 1, its centre is 3.1 beyond the end.
    picture.textPlace = end + outwards * ((data.gap + data.textHeight) * data.scale);
    return true;
}
void XoDbRadialDimension::transformDirections(const XoDbPlaneMove& move) {
    // The length isn't a point that the matrix could move, so it is scaled along with the drawing.
    m_leaderLength *= move.scale();
}
ErrorStatus XoDbRadialDimension::fileOut(XoDbDwgFiler* filer) const {
    XoDbDimension::fileOut(filer);
    return filer->writeDouble(m_leaderLength);
}
ErrorStatus XoDbRadialDimension::fileIn(XoDbDwgFiler* filer) {
    // The base reads the centre and chord point first, and the leader length comes after them, as
    // fileOut() wrote it.
    XoDbDimension::fileIn(filer);
    return filer->readDouble(m_leaderLength);
}

double XoDbDiametricDimension::measurement() const {
    return m_chordPoint.distanceTo(m_farPoint);
}
bool XoDbDiametricDimension::picture(const XoDbDimensionData& data, Picture& picture) const {
    // This vector keeps its full length, so that half of it leads to the middle of the line. It is
    // normalized where only its direction matters.
    const XoGeVector3d along = m_chordPoint - m_farPoint;
    if (along.isZeroLength())
        return false;
    picture.lines.emplace_back(m_farPoint, m_chordPoint);
    // Both arrows point outwards whatever the length, without the check for room that linear
    // dimensions make.
    picture.arrows = {{m_chordPoint, along}, {m_farPoint, -along}};
    picture.textDirection = along.normal();
    // From (0, 0) to (10, 0) in the XY plane, with gap 0.6, height 2.5 and scale 1, the centre of
    // the text is (5, 1.85).
    picture.textPlace = m_farPoint + along * 0.5 +
                        m_normal.crossProduct(along.normal()) * ((data.gap + data.textHeight / 2) * data.scale);
    return true;
}
