/*
 * Holds the linework and surfaces of a 2D section together with the user's edits, and draws and
 * files them. To renew a section, followMirroring comes first and works out m_mirroring, and
 * setLinework then maps the new points through it to the place of the old ones. An edit is stored
 * in its line beside the computed component, so it goes when the lines are replaced, and
 * transferEdits can carry it from one result to another. m_state and m_filesSum tell later whether
 * the linework still fits its source.
 */
#include "base/sections/Section2dResult.h"

#include "base/display/DisplayObjects.h"
#include "base/display/TraitsScope.h"
#include "base/geometry/EntityGeometry.h"
#include "base/sections/Section2dStyle.h"
#include "base/sections/SectionFiling.h"
#include "base/sections/SectionSource.h"
#include "base/sections/ShownFiles.h"
#include "host/db/Opened.h"
#include "host/ge/PointNumbers.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbSection2dResult, ZelDbSectionResult, xorxMake<ZelDbSection2dResult>, L"ZEL_2D_SECTION")

namespace {

const ZelStandardRepresentation kLinework(
    L"Section2d", ZelStandardRepresentation::kPlanSet | ZelStandardRepresentation::kModelSet,
    []() { return new ZelDbDispRep(L"ZelDbSection2dResult", ZelDbDispRep::View::Plan); });

// End points that lie this close together count as the same point when transferEdits looks for
// matching lines.
constexpr double kSameLineTolerance = 1e-5;
constexpr int kHiddenLineColor = 8;

// Zones are counted from 0 in the names: component 2 becomes "Zone 0" and component 4 "Zone 2".
// The two surface components have cases of their own, so they never reach the arithmetic in the
// default branch.
std::wstring nameOf(int16_t component) {
    switch (component) {
        case ZelSectionComponent::kCutLines:
            return L"Cut Lines";
        case ZelSectionComponent::kHiddenLines:
            return L"Hidden Lines";
        case ZelSectionComponent::kSurfaceOutlines:
            return L"Outer Shrinkwrap";
        case ZelSectionComponent::kSurfaceHoles:
            return L"Inner Shrinkwrap";
        default:
            return component < ZelSectionComponent::kCustom
                       ? L"Zone " + std::to_wstring(component - ZelSectionComponent::kZoneZero)
                       : L"Custom";
    }
}

void drawLine(const ZelSectionLine& line, ZelStreamVolo& stream) {
    // The scopes are declared outside the condition because they must last until the segment is
    // drawn. A line without traits is drawn with those that the stream has at that moment.
    std::optional<ZelLineTraitsScope> lineTraits;
    std::optional<ZelSurfaceTraitsScope> color;
    if (line.traits) {
        lineTraits.emplace(stream, *line.traits);
        color.emplace(stream, *line.traits);
    }
    stream.drawLineSegment({line.start.x, line.start.y, 0}, {line.end.x, line.end.y, 0});
}

// Both flags are written before the optional parts, so the reader knows which of them follow. The
// order must stay the same as in readLine.
void writeLine(XoDbDwgFiler& filer, const ZelSectionLine& line) {
    filer.writePoint2d(line.start);
    filer.writePoint2d(line.end);
    filer.writeSoftPointerId(line.material);
    filer.writeInt16(line.component);
    filer.writeInt16(line.number);
    filer.writeInt8(line.kind);
    filer.writeBool(line.traits.has_value());
    filer.writeBool(line.edit.has_value());
    if (line.traits)
        Zel::writeTraits(filer, *line.traits);
    if (line.edit)
        filer.writeInt16(*line.edit);
}

// Optional parts are created only if their flag is set and are otherwise left untouched, so this
// expects a newly made line.
void readLine(XoDbDwgFiler& filer, ZelSectionLine& line) {
    bool hasTraits = false, isEdited = false;
    filer.readPoint2d(line.start);
    filer.readPoint2d(line.end);
    filer.readSoftPointerId(line.material);
    filer.readInt16(line.component);
    filer.readInt16(line.number);
    filer.readInt8(line.kind);
    filer.readBool(hasTraits);
    filer.readBool(isEdited);
    if (hasTraits)
        Zel::readTraits(filer, line.traits.emplace());
    if (isEdited)
        filer.readInt16(line.edit.emplace());
}

}  // namespace

ErrorStatus ZelDbSection2dResult::setLinework(std::vector<ZelSectionLine> lines, ZelSectionSurfaces surfaces) {
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    m_lines = std::move(lines);
    m_surfaces = std::move(surfaces);
    // The new lines come in the coordinates of the source. With a start of 10, a point at x = 3
    // moves to 13, or to 7 if the direction is reversed. Surfaces are mapped along with the lines.
    if (m_mirroring)
        transformLinework([&](const XoGePoint2d& point) {
            return XoGePoint2d(m_mirroring->start + (m_mirroring->isReversed ? -point.x : point.x), point.y);
        });
    m_state = kCurrent;
    m_holdsOnlyEdits = false;
    // The sum is taken now, so that files() later compares with the references as they were when
    // this linework was set.
    return noteFiles(ZelShownFiles(database()));
}

// Returns 0 if the source cannot be opened. files() relies on 0 meaning that nothing is known.
static uint64_t sumFor(XoDbObjectId sourceId, const ZelShownFiles& files) {
    const XoDbOpened<ZelDbSectionSource> source(sourceId);
    return source ? files.sumFor(source->includedObjects()) : 0;
}

ZelDbSection2dResult::Files ZelDbSection2dResult::files(const ZelShownFiles& present) const {
    const uint64_t sum = sumFor(sourceId(), present);
    // Without a present sum there is nothing to compare, and the result counts as unchanged. If 57
    // is found now, a stored 57 gives Same, a stored 0 gives Unknown and a stored 41 gives
    // Changed.
    if (sum == 0 || sum == m_filesSum)
        return Files::Same;
    return m_filesSum == 0 ? Files::Unknown : Files::Changed;
}

ErrorStatus ZelDbSection2dResult::noteFiles(const ZelShownFiles& present) {
    return assign(m_filesSum, sumFor(sourceId(), present));
}

// A result without a record of its mirroring is compared as if it had not been mirrored.
bool ZelDbSection2dResult::isNewlyMirrored() const {
    return Zel::isMirrored(localToWorld()) != (m_mirroring && m_mirroring->ofResult);
}

ErrorStatus ZelDbSection2dResult::followMirroring(const ZelDbSectionSource& source) {
    if (!source.cuttingPlane())
        return ErrorStatus::DegenerateGeometry;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    const bool isSourceMirrored = Zel::isMirrored(source.localToWorld()), isMirrored = Zel::isMirrored(localToWorld());
    // A new source starts afresh at 0. The linework of a mirrored result is reversed, so that the
    // two reversals cancel out. This must run before the id of the new source is stored in the
    // result, or the source would be taken for the old one.
    if (source.id() != sourceId()) {
        m_mirroring = {isSourceMirrored, isMirrored, isMirrored, 0};
        return ErrorStatus::Ok;
    }
    // Without a record, a mirrored source counts as newly mirrored only if the result is mirrored
    // too. If the source alone is mirrored, the placement is left as it is.
    Mirroring mirroring = m_mirroring.value_or(Mirroring{isSourceMirrored && !isMirrored});
    // Each exchange stores the present orientation and tells whether it differs from the one
    // before.
    const bool isSourceReversed = std::exchange(mirroring.ofSource, isSourceMirrored) != isSourceMirrored;
    const bool isReversed = std::exchange(mirroring.ofResult, isMirrored) != isMirrored;
    // If both were mirrored, the direction turns around and the start stays. If only the result
    // was mirrored, the placement does not change, so the result keeps showing its mirror image.
    if (isSourceReversed && isReversed) {
        mirroring.isReversed = !mirroring.isReversed;
    } else if (isSourceReversed) {
        const std::vector<XoGePoint3d> line = source.vertices();
        const double length = line.at(0).distanceTo(line.at(1));
        // If only the source was mirrored, the start moves by the length of its first segment.
        // With a length of 10 and no reversal, it goes from 0 to 10, and back to 0 when the source
        // is mirrored again.
        mirroring.start += isSourceMirrored != mirroring.isReversed ? length : -length;
    }
    m_mirroring = mirroring;
    return ErrorStatus::Ok;
}

// --- Edits ---

ErrorStatus ZelDbSection2dResult::editLine(size_t index, int16_t component) {
    // Accepts -1, which erases the line, up to 15, the custom component. The computed component of
    // the line is kept beside the edit.
    if (index >= m_lines.size() || component < ZelSectionLine::kErased || component > ZelSectionComponent::kCustom)
        return ErrorStatus::OutOfRange;
    return assign(m_lines[index].edit, component);
}

int ZelDbSection2dResult::editCount() const {
    return static_cast<int>(std::count_if(m_lines.begin(), m_lines.end(),
                                          [](const ZelSectionLine& line) { return line.edit.has_value(); }));
}

ErrorStatus ZelDbSection2dResult::reduceToEdits() {
    // The source is removed first, so that a failure here leaves the lines as they were.
    if (const ErrorStatus status = setSourceId({}); status != ErrorStatus::Ok)
        return status;
    std::erase_if(m_lines, [](const ZelSectionLine& line) { return !line.edit; });
    m_surfaces.clear();
    m_state = kSourceLost;
    // Makes shownComponent show erased lines under their computed component, since otherwise the
    // user could not see these edits.
    m_holdsOnlyEdits = true;
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbSection2dResult::transferEdits(ZelDbSection2dResult& other) {
    // Both results are checked before either is changed, so a failure cannot leave an edit in both
    // or in neither.
    for (ZelDbSection2dResult* result : {this, &other})
        if (const ErrorStatus status = result->assertWritable(); status != ErrorStatus::Ok)
            return status;
    // One numbering serves both results, so equal numbers mean the same point in either of them.
    XoGePointNumbers numberOf(kSameLineTolerance);
    // The key uses the computed component, not the edited one, because new linework knows only the
    // former. The end points are sorted, so a line from point 4 to point 2 matches one from 2 to
    // 4. The number counts only for custom components.
    const auto keyOf = [&](const ZelSectionLine& line) {
        const int start = numberOf(line.start), end = numberOf(line.end);
        const int number = line.component == ZelSectionComponent::kCustom ? line.number : 0;
        return std::array<int, 4>{line.component, number, std::min(start, end), std::max(start, end)};
    };
    // Several lines can have the same key, hence the multimap. The pointers stay valid because
    // m_lines is not resized here.
    std::multimap<std::array<int, 4>, ZelSectionLine*> unedited;
    for (ZelSectionLine& line : m_lines)
        if (!line.edit)
            unedited.emplace(keyOf(line), &line);
    // The condition also does the transfer. Lines without an edit, and edited lines with no
    // counterpart, stay in the other result.
    std::erase_if(other.m_lines, [&](const ZelSectionLine& edited) {
        const auto same = edited.edit ? unedited.find(keyOf(edited)) : unedited.end();
        if (same == unedited.end())
            return false;
        same->second->edit = edited.edit;
        // Each line takes one edit at most. If two edited lines are equal, the second one needs
        // another line with the same key.
        unedited.erase(same);
        return true;
    });
    return ErrorStatus::Ok;
}

// --- Display ---

const wchar_t* ZelDbSection2dResult::styleDictionaryKey() const {
    return ZelDbSection2dStyle::kDictionary;
}

// For a line of component 2, an edit of 15 gives 15. An edit of -1 gives -1, which displayItems
// skips, or 2 if only the edits are left.
int16_t ZelDbSection2dResult::shownComponent(const ZelSectionLine& line) const {
    return !line.edit || (*line.edit == ZelSectionLine::kErased && m_holdsOnlyEdits) ? line.component : *line.edit;
}

void ZelDbSection2dResult::displayItems(const ZelDbDispRep&, ZelDispItems& items) const {
    // The map sorts by component, so the items are made in the order of the indices.
    std::map<int16_t, std::vector<ZelSectionLine>> byComponent;
    for (const ZelSectionLine& line : m_lines)
        if (shownComponent(line) >= 0)
            byComponent[shownComponent(line)].push_back(line);
    for (auto& [component, lines] : byComponent) {
        // The lines are moved into the function, because the item may draw after this method has
        // returned.
        auto draw = [shown = std::move(lines)](ZelStreamVolo& stream) {
            for (const ZelSectionLine& line : shown)
                drawLine(line, stream);
        };
        items.push_back(std::make_unique<ZelDispItem>(id(), nameOf(component), component + 1, std::move(draw)));
        if (component == ZelSectionComponent::kHiddenLines)
            items.back()->look().color = XoCmColor::ofIndex(kHiddenLineColor);
    }
}

void ZelDbSection2dResult::scaleSizes(double factor) {
    transformLinework([&](const XoGePoint2d& point) { return XoGePoint2d(point.x * factor, point.y * factor); });
    // The start is a length in the same coordinates as the lines. If it were not scaled too, the
    // next linework would be placed beside the old one.
    if (m_mirroring)
        m_mirroring->start *= factor;
}

void ZelDbSection2dResult::transformLinework(const std::function<XoGePoint2d(const XoGePoint2d&)>& map) {
    for (ZelSectionLine& line : m_lines) {
        line.start = map(line.start);
        line.end = map(line.end);
    }
    for (ZelSectionSurface& surface : m_surfaces)
        for (XoGePoint2d& point : surface.ring)
            point = map(point);
}

// --- Filing ---

ErrorStatus ZelDbSection2dResult::fileOut(XoDbDwgFiler* filer) const {
    ZelDbSectionResult::fileOut(filer);
    ZelClassVersion::write(filer, 3);
    // Default values are written if there is no record, so these fields take the same space either
    // way and the flag before them tells whether they count. A change to the order or the fields
    // needs a new version number and a matching branch in fileIn.
    const Mirroring mirroring = m_mirroring.value_or(Mirroring());
    filer->writeBool(m_mirroring.has_value());
    filer->writeBool(mirroring.ofSource);
    filer->writeBool(mirroring.ofResult);
    filer->writeBool(mirroring.isReversed);
    filer->writeDouble(mirroring.start);
    filer->writeInt32(m_state);
    filer->writeBool(m_holdsOnlyEdits);
    filer->writeInt64(static_cast<int64_t>(m_filesSum));
    Zel::writeList(*filer, m_lines, [&](const ZelSectionLine& line) { writeLine(*filer, line); });
    return Zel::writeList(*filer, m_surfaces, [&](const ZelSectionSurface& surface) {
        filer->writeSoftPointerId(surface.material);
        Zel::writeList(*filer, surface.ring, [&](const XoGePoint2d& point) { filer->writePoint2d(point); });
    });
}

ErrorStatus ZelDbSection2dResult::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbSectionResult::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 3); status != ErrorStatus::Ok)
        return status;
    // Cleared first, so that a record from before the read does not survive when the file holds
    // none.
    m_mirroring.reset();
    if (version >= 2) {
        bool isKnown = false;
        Mirroring mirroring;
        filer->readBool(isKnown);
        filer->readBool(mirroring.ofSource);
        filer->readBool(mirroring.ofResult);
        filer->readBool(mirroring.isReversed);
        filer->readDouble(mirroring.start);
        if (isKnown)
            m_mirroring = mirroring;
    }
    filer->readInt32(m_state);
    filer->readBool(m_holdsOnlyEdits);
    // The sum stays 0 for versions below 3, which files() reports as Unknown if the source now
    // shows files. The casts here and in fileOut keep all 64 bits.
    int64_t filesSum = 0;
    if (version >= 3)
        filer->readInt64(filesSum);
    m_filesSum = static_cast<uint64_t>(filesSum);
    Zel::readList(*filer, m_lines, [&](ZelSectionLine& line) { readLine(*filer, line); });
    return Zel::readList(*filer, m_surfaces, [&](ZelSectionSurface& surface) {
        filer->readSoftPointerId(surface.material);
        Zel::readList(*filer, surface.ring, [&](XoGePoint2d& point) { filer->readPoint2d(point); });
    });
}
