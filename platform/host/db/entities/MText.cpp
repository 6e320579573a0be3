/*
 * Lays out a text of several lines around its location and draws, measures or explodes the result.
 * lines() does the layout in the flat coordinates of the text, toWorld() places it in space, and
 * explodeFragments joins the two for drawing and exploding. Nothing of the layout is stored, so
 * each call computes it again from the current members and annotation scale. fileIn and fileOut
 * have to keep the same order of fields.
 */
#include "host/db/entities/MText.h"

#include "host/db/ObjectAccess.h"
#include "host/db/entities/PlaneMove.h"
#include "host/db/entities/Text.h"
#include "host/db/tables/Styles.h"
#include "host/gi/DrawContext.h"
#include "host/gi/StrokeFont.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbMText, XoDbEntity, xorxMake<XoDbMText>, L"MTEXT")

// The wrapped lines in the coordinate system of the text, with the location as the origin, X along the lines and Y up.
struct XoDbMText::Lines {
    struct Line {
        std::wstring text;
        // The left end of the baseline, not a corner of the line's box.
        XoGePoint2d start;
    };
    std::vector<Line> lines;
    // The box around all the lines. The attachment decides where the origin lies in it.
    XoGePoint2d min, max;
    // The width of the longest line, which can be less than that of the box if the wrap width is
    // larger.
    double longest = 0;
};

ErrorStatus XoDbMText::setContents(const wchar_t* contents) {
    return assign(m_contents, XoString(contents));
}
ErrorStatus XoDbMText::setLocation(const XoGePoint3d& location) {
    return assign(m_location, location);
}
ErrorStatus XoDbMText::setAttachment(int attachment) {
    // Checks the int before the cast, because 257 would become 1 as an int8_t.
    return attachment < kTopLeft || attachment > kBottomRight ? ErrorStatus::InvalidInput
                                                              : assign(m_attachment, static_cast<int8_t>(attachment));
}
ErrorStatus XoDbMText::setWidth(double width) {
    // With 0 the box is just as wide as the longest line, see lines().
    return width >= 0 ? assign(m_width, width) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbMText::setTextHeight(double height) {
    return height > 0 ? assign(m_textHeight, height) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbMText::setRotation(double rotation) {
    return assign(m_rotation, rotation);
}
ErrorStatus XoDbMText::setNormal(const XoGeVector3d& normal) {
    return normal.isZeroLength() ? ErrorStatus::InvalidInput : assign(m_normal, normal.normal());
}
ErrorStatus XoDbMText::setLineSpacingFactor(double factor) {
    return factor > 0 ? assign(m_lineSpacing, factor) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbMText::setWidthFactor(double factor) {
    return factor > 0 ? assign(m_widthFactor, factor) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbMText::setTextStyle(XoDbObjectId style) {
    return assign(m_style, style);
}
XoGeVector3d XoDbMText::direction() const {
    // The rotation counts from an axis that depends only on the normal, so changing the normal
    // also changes where angle 0 points.
    return XoGeContext::gOrthoVector(m_normal).rotateBy(m_rotation, m_normal);
}

XoDbMText::Lines XoDbMText::lines() const {
    std::wstring text = m_contents;
    // Turns each paragraph mark into a line break before wrapping, so that A\PB gives two lines.
    for (size_t at; (at = text.find(L"\\P")) != std::wstring::npos;)
        text.replace(at, 2, L"\n");
    // The annotation factor applies to the height and the wrap width alike, so they grow together.
    // The width factor is a ratio and stays as it is.
    const double factor = m_scales.sizeFactor(*this), textHeight = m_textHeight * factor, wrapWidth = m_width * factor;
    Lines result;
    // Leaves before the height is computed, where size() - 1 would wrap around for an empty list.
    if (text.empty())
        return result;
    const double step = textHeight * XoGiStrokeFont::kLineStep * m_lineSpacing;
    std::vector<double> widths;
    for (std::wstring& line : XoGiStrokeFont::wrap(text, textHeight, m_widthFactor, wrapWidth)) {
        // Measured before the line is moved into the result below, which leaves the string
        // unusable.
        widths.push_back(XoGiStrokeFont::textBox(line, textHeight, m_widthFactor).width());
        result.longest = std::max(result.longest, widths.back());
        result.lines.push_back({std::move(line), {}});
    }
    // The first line takes the text height and each further one a step: 3 lines of height 2 with a
    // step of 3 make 8. A line longer than the wrap width widens the box.
    const double width = std::max(wrapWidth, result.longest), height = textHeight + step * (result.lines.size() - 1);
    // The attachments count from 1 row by row, three to a row, and the row division is an integer
    // one. For 8, 7 % 3 / 2.0 is 0.5 and 7 / 3 / 2.0 is 1, the middle of the bottom.
    const double across = (m_attachment - 1) % 3 / 2.0, down = (m_attachment - 1) / 3 / 2.0;  // 0, 0.5 or 1
    // A box of 10 by 8 with attachment 5 reaches from (-5, -4) to (5, 4). At the top attachments
    // it hangs below the origin, at the bottom ones it stands on it.
    result.min = {-width * across, height * (down - 1)};
    result.max = {width * (1 - across), height * down};
    // Each line is aligned by its own width. In that box, with height 2 and step 3, a line of
    // width 6 starts at x = -3, and the baselines are at 2, -1 and -4.
    for (size_t i = 0; i < widths.size(); ++i)
        result.lines[i].start = {-widths[i] * across, result.max.y - textHeight - step * i};
    return result;
}
XoGeMatrix3d XoDbMText::toWorld() const {
    // The direction is perpendicular to the normal, so their cross product completes a
    // right-handed system with Y up the text.
    const XoGeVector3d along = direction();
    return XoGeMatrix3d().setCoordSystem(m_location + m_scales.offset(*this), along, m_normal.crossProduct(along),
                                         m_normal);
}
double XoDbMText::actualWidth() const {
    return lines().longest;
}
double XoDbMText::actualHeight() const {
    const Lines all = lines();
    return all.max.y - all.min.y;
}
void XoDbMText::explodeFragments(const std::function<bool(const Fragment&)>& call) const {
    const XoGeMatrix3d matrix = toWorld();
    // The loop keeps the temporary result of lines() alive, because its range refers to a member
    // of it. Don't split this into a reference to something computed earlier. The callback ends
    // the loop by returning false.
    for (const Lines::Line& line : lines().lines)
        if (!call({XoString(line.text), matrix * XoGePoint3d(line.start.x, line.start.y, 0), m_widthFactor}))
            return;
}
bool XoDbMText::textBox(XoGePoint3d (&corners)[4]) const {
    const Lines all = lines();
    // The corners stay untouched if there is no text.
    if (all.lines.empty())
        return false;
    std::ranges::copy(XoGiTextBox{all.min, all.max}.corners(toWorld()), corners);
    return true;
}

void XoDbMText::setDatabaseDefaults(XoDbDatabase* database) {
    XoDbEntity::setDatabaseDefaults(database);
    database = database ? database : xodbWorkingDatabase();
    if (!database || !isWritable())
        return;
    // Comes first because the size and width factor below are read from this style.
    if (m_style.isNull())
        m_style = database->header().id(XoDbSetting::CurrentTextStyle);
    if (const auto* style = XoDbObjectAccess::peek<XoDbTextStyleTableRecord>(m_style)) {
        // A style with size 0 doesn't fix the height, so the current one is kept.
        m_textHeight = style->textSize() > 0 ? style->textSize() : m_textHeight;
        m_widthFactor = style->widthFactor();
    }
}
ErrorStatus XoDbMText::subTransformBy(const XoGeMatrix3d& matrix) {
    const XoDbPlaneMove move(matrix, m_normal);
    if (!move.isValid())
        return ErrorStatus::InvalidInput;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {  // the text stays readable if the matrix mirrors
        // Taken along the lines before the rotation and normal change, since direction() depends
        // on both. A uniform scale of 2 turns height 3 into 6 and width 10 into 20; with an uneven
        // scale only the one along the lines counts.
        const double factor = (matrix * direction()).length();
        m_location.transformBy(matrix);
        m_rotation = move.angle(m_rotation);
        m_normal = move.normal();
        m_textHeight *= factor;
        m_width *= factor;
    }
    return status;
}
ErrorStatus XoDbMText::explode(XoArray<XoDbEntity*>& pieces) const {
    // The array may already hold entities of the caller, so only its growth tells whether there
    // was text to explode.
    const int before = pieces.length();
    explodeFragments([&](const Fragment& fragment) {
        // Makes one text per wrapped line. The annotation factor goes into its height, because the
        // fragment's location already includes that scale.
        auto* text = new XoDbText(fragment.location, fragment.text.c_str(), m_style,
                                  m_textHeight * m_scales.sizeFactor(*this), m_rotation);
        text->takeProperties(this);
        text->setWidthFactor(fragment.widthFactor);
        text->setNormal(m_normal);
        pieces.append(text);
        return true;
    });
    return pieces.length() > before ? ErrorStatus::Ok : ErrorStatus::NotApplicable;
}
ErrorStatus XoDbMText::plane(XoGePlane& plane, int& planarity) const {
    plane = XoGePlane(m_location, m_normal);
    planarity = kPlanar;
    return ErrorStatus::Ok;
}
XoGeMatrix3d XoDbMText::getEcs() const {
    return XoGeMatrix3d::planeToWorld(m_normal);
}
ErrorStatus XoDbMText::gripPoints(XoArray<XoGePoint3d>& points) const {
    points.append(m_location);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbMText::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    return indices.isEmpty() ? ErrorStatus::Ok : setLocation(m_location + offset);
}
bool XoDbMText::subWorldDraw(XoGiWorldDraw* context) {
    XoGiText text;
    // These values are the same for all the lines, so they are set once and only position and
    // string change in the loop.
    text.normal = m_normal, text.direction = direction();
    text.height = m_textHeight * m_scales.sizeFactor(*this), text.widthFactor = m_widthFactor;
    explodeFragments([&](const Fragment& fragment) {
        text.position = fragment.location, text.string = fragment.text;
        // Blank lines keep their place in the layout but have nothing to draw.
        if (!text.string.empty())
            context->geometry().text(text);
        return true;
    });
    return true;
}
ErrorStatus XoDbMText::fileOut(XoDbDwgFiler* filer) const {
    XoDbEntity::fileOut(filer);
    m_scales.fileOut(*filer);
    filer->writeHardPointerId(m_style);
    filer->writeString(m_contents);
    filer->writePoint3d(m_location);
    filer->writeVector3d(m_normal);
    // The list in fileIn names the same members in the same order. A new value has to be added to
    // both at the same position.
    for (const double value : {m_width, m_textHeight, m_widthFactor, m_rotation, m_lineSpacing})
        filer->writeDouble(value);
    return filer->writeInt8(m_attachment);
}
ErrorStatus XoDbMText::fileIn(XoDbDwgFiler* filer) {
    XoDbEntity::fileIn(filer);
    m_scales.fileIn(*filer);
    filer->readHardPointerId(m_style);
    filer->readString(m_contents);
    filer->readPoint3d(m_location);
    filer->readVector3d(m_normal);
    for (double* value : {&m_width, &m_textHeight, &m_widthFactor, &m_rotation, &m_lineSpacing})
        filer->readDouble(*value);
    int8_t attachment = kTopLeft;
    filer->readInt8(attachment);
    // lines() computes the alignment from this value without a check of its own, so a number out
    // of range in the data is moved to the nearest attachment.
    m_attachment = std::clamp<int8_t>(attachment, kTopLeft, kBottomRight);
    return filer->status();
}
