/*
 * Turns collected section items into the lines of a 2D result. A hidden-line stream is set up from
 * the source's cutting plane, the items are drawn into it with markers that encode what they are,
 * and LineReader decodes these markers from the curves and points that come back. Each line is
 * then matched against the style's components and kept or dropped, and the kept ones are stored in
 * a new or an existing result. The calls must run in the order create, draw, build, release, since
 * each works on what the one before left in the stream.
 */
#include "graphics/sections/SectionLinework.h"

#include "base/app/Application.h"
#include "base/app/Settings.h"
#include "base/data/Append.h"
#include "base/data/ForeignTraits.h"
#include "base/display/Markers.h"
#include "base/display/TraitsScope.h"
#include "base/layerkeys/LayerKeys.h"
#include "base/materials/MaterialDisplayProps.h"
#include "base/materials/MaterialItems.h"
#include "base/sections/Section2dStyle.h"
#include "base/sections/SectionSource.h"
#include "graphics/sections/ItemFixUps.h"
#include "graphics/sections/MaterialMerge.h"
#include "graphics/sections/SectionRequest.h"
#include "graphics/sections/SectionTexts.h"
#include "host/db/Opened.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using StyleComponent = ZelDbSection2dStyle::Component;
namespace Code = ZelSectionCode;
namespace Component = ZelSectionComponent;
namespace Text = ZelSectionText;

namespace {

constexpr double kFieldSize = 100000;
constexpr double kSurfaceLift = 1.0 / 1001;  // of the field's depth, so that the caps don't hide the surfaces' outlines
// The progress window moves from 100 towards 200 while the items are drawn.
constexpr double kFirstPosition = 100, kPositions = 100;

// --- Drawing ---

// A material that can't be mapped becomes the null id.
void mapMaterials(ZelSectionItems& items, XoDbDatabase* target) {
    // Each foreign material is looked up once, however many items use it. The entry starts as a
    // null id, which the mapping fills in through the reference.
    std::map<XoDbObjectId, XoDbObjectId> mapped;
    for (auto& item : items) {
        XoDbObjectId& material = item->traits.material;
        if (material.isNull() || material.database() == target)
            continue;
        const auto [known, isNew] = mapped.try_emplace(material);
        if (isNew)
            mapMaterialToDatabase(target, material, known->second);
        material = known->second;
    }
}

// Returns the materials whose hidden lines show.
XoDbObjectIdArray mergeCommonMaterials(ZelSectionItems& items, XoDbObjectId displaySetId) {
    const XoDbOpened<ZelDbDispRep> representation(Zel::materialRepresentation(displaySetId));
    // Without a representation nothing can tell which materials merge, so the items stay as they
    // are and no material counts as showing hidden lines.
    if (!representation)
        return {};
    ZelSectionMergeCommonMaterialMap map;
    if (const ZelRegistryInfo* settings = zelBaseAppSettings()) {
        constexpr const wchar_t* kSection = L"SectionMergeCommonMaterials";
        // The map's own defaults serve as fallbacks, so a missing setting leaves them in force.
        map.faceCountLimit = settings->getInt(kSection, L"MergeMaterialFaceCountLimit", map.faceCountLimit);
        map.usesNewAlgorithm = settings->getBool(kSection, L"MergeMaterialNewAlgorithm", map.usesNewAlgorithm);
    }
    XoDbObjectIdArray hiddenLineMaterials;
    // Running backwards keeps the index valid when addItem erases the item there, as only items
    // already offered move up. The decrement inside the condition also copes with an empty array,
    // where an unsigned index can't go below zero.
    for (size_t index = items.size(); index-- > 0;)
        map.addItem(*representation, items, index, hiddenLineMaterials);
    map.finish();
    return hiddenLineMaterials;
}

// Linework and hatches get an offset on top of the item's marker, so that a line coming back from
// the stream still tells its kind as well as its code. classifySectionSegment takes the offset off
// again.
int64_t markerOf(const ZelSectionItem& item) {
    const auto* list = std::get_if<ZelSectionItem::SegmentList>(&item.graphics);
    if (!list)
        return item.traits.marker;
    return item.traits.marker +
           (list->kind == ZelSectionItem::SegmentList::kHatch ? Code::kHatchOffset : Code::kLineworkOffset);
}

// Without a map of traits the item draws under the stream's layer, linetype and so on.
void drawItem(ZelStreamVolo& stream, ZelSectionItem& item, ZelTraitMap* traitMap) {
    // The scope is optional but must live until the item is drawn, so it is declared outside the
    // branch. The ids are mapped before it opens, because it applies the traits as they are at
    // that moment.
    std::optional<ZelLineTraitsScope> objectProperties;
    if (traitMap) {
        item.traits.layer = traitMap->layer(item.traits.layer);
        item.traits.linetype = traitMap->linetype(item.traits.linetype);
        item.traits.plotStyle = traitMap->plotStyle(item.traits.plotStyle);
        objectProperties.emplace(stream, item.traits);
    }
    const ZelSurfaceTraitsScope colorAndMaterial(stream, item.traits);
    stream.pushMarker(markerOf(item));
    item.draw(stream);
    stream.popMarker();
}

void drawSurfaces(ZelStream2dSection& stream, const ZelSectionSurfaces& surfaces, const XoGeMatrix3d& planeToWorld) {
    // The lift is applied in the plane's own coordinates, before planeToWorld. With a device scale
    // of 100 along z the depth is 100000 / 100 = 1000, and the surfaces rise by 1000 / 1001, just
    // under one unit.
    const double depth = kFieldSize / stream.deviceTransform()(2, 2);
    stream.pushModelTransform(planeToWorld * XoGeMatrix3d::translation({0, 0, depth * kSurfaceLift}));
    for (const ZelSectionSurface& surface : surfaces) {
        stream.pushMarker(surface.signedArea() < 0 ? Code::kSurfaceHole : Code::kSurfaceOutline);
        surface.draw(stream);
        stream.popMarker();
    }
    stream.popModelTransform();
}

// --- Classifying ---

uint32_t styleFlagOf(int64_t code, bool isHidden) {
    if (isHidden)
        return StyleComponent::kHiddenLines;
    if (code == Code::kCutLine)
        return StyleComponent::kCutLines;
    const bool isZone = code >= Code::kFirstZone && code <= Code::kLastZone;
    return isZone ? uint32_t{StyleComponent::kFirstZone} << (code - Code::kFirstZone) : 0;
}

// The named codes are tested before the zone range, so they win if they lie inside it. A code of 3
// that isn't one of them becomes kZoneZero + 3. Negative codes and those past the last zone have
// no component, and a visible line with such a code is dropped unless the style claims it.
std::optional<int16_t> standardComponentOf(int64_t code) {
    switch (code) {
        case Code::kCutLine:
            return Component::kCutLines;
        case Code::kSurfaceOutline:
            return Component::kSurfaceOutlines;
        case Code::kSurfaceHole:
            return Component::kSurfaceHoles;
        default:
            return code >= 0 && code <= Code::kLastZone
                       ? std::optional(static_cast<int16_t>(Component::kZoneZero + code))
                       : std::nullopt;
    }
}

// Turns the stream's results into the lines of a 2D result.
class LineReader {
public:
    // All the reading happens here; afterwards only `lines` and `extents` matter. A point becomes
    // a line whose start and end coincide.
    LineReader(const ZelStream2dSection& stream, const ZelDbSection2dStyle& style, const ZelSection2dBuild& build)
        : m_stream(stream), m_style(style), m_build(build) {
        for (int i = 0; i < stream.curveCount(); ++i) {
            const ZelHlrCurve& curve = *stream.curveAt(i);
            add(curve.start, curve.end, curve.tag, curve.isHidden);
        }
        for (int i = 0; i < stream.pointCount(); ++i) {
            const ZelStream2dSection::Point& point = *stream.pointAt(i);
            add(point.place, point.place, point.tag, point.isHidden);
        }
    }

    std::vector<ZelSectionLine> lines;
    XoGeBox2d extents;

private:
    // The lines along which faces intersect have no tag.
    ZelHlrAttributes attributesOf(int32_t tag) const {
        // These values stand for a line whose tag the stream doesn't know: it gets the stream's
        // current traits and counts as part of the first zone.
        ZelHlrAttributes attributes{XoCmColor::ofRgb(1, 1, 1),
                                    m_stream.currentLayer(),
                                    m_stream.currentLinetype(),
                                    {},
                                    m_stream.currentLinetypeScale(),
                                    m_stream.currentLineweight(),
                                    Code::kFirstZone};
        if (m_stream.attributesOfTag(tag, attributes) != ErrorStatus::Ok)
            return attributes;
        // The code for everything beyond the last zone is replaced by the number after the real
        // last one. With three zones it becomes 4, and a hatch there becomes kHatchOffset + 4,
        // because adding the difference leaves the offset in place. The remainder finds the code
        // under linework too, provided that kLineworkOffset is a multiple of kHatchOffset.
        if (attributes.marker % Code::kHatchOffset == Code::kBeyondLastZone)
            attributes.marker += m_build.zoneCount + 1 - Code::kBeyondLastZone;
        return attributes;
    }

    void add(const XoGePoint3d& start, const XoGePoint3d& end, int32_t tag, bool isHidden) {
        const ZelHlrAttributes attributes = attributesOf(tag);
        // The stream looks at a point below the plane's origin, so its y values start down there.
        // Taking off the length of that offset measures them from the origin instead: with an
        // offset of 5, a y of 7 becomes 2.
        ZelSectionLine line{
            {start.x, start.y - m_build.offsetLength}, {end.x, end.y - m_build.offsetLength}, attributes.material};
        extents.add(line.start);
        extents.add(line.end);
        const bool materialShowsHidden = isHidden && m_stream.keepHiddenMaterials.contains(attributes.material);
        if (!classifySectionSegment(m_style, attributes, isHidden, materialShowsHidden, line))
            return;
        // The material is left out of the traits because the line already carries it in a field of
        // its own.
        if (m_style.keepsObjectProperties())
            line.traits = XoGiTraits{.layer = attributes.layer,
                                     .color = attributes.color,
                                     .linetype = attributes.linetype,
                                     .linetypeScale = attributes.linetypeScale,
                                     .lineweight = attributes.lineweight,
                                     .material = {},
                                     .plotStyleType = attributes.plotStyleType,
                                     .plotStyle = attributes.plotStyle};
        lines.push_back(line);
    }

    const ZelStream2dSection& m_stream;
    const ZelDbSection2dStyle& m_style;
    const ZelSection2dBuild& m_build;
};

// --- Storing ---

ErrorStatus followMirroring(ZelDbSection2dResult& result, const ZelSection2dBuild& build) {
    const XoDbOpened<ZelDbSectionSource> source(build.sourceId);
    return source ? result.followMirroring(*source) : source.status();
}

// Stops at the first step that fails, and the steps before it stay applied. The surfaces are moved
// out of `build`, so it can fill only one result.
ErrorStatus fill(ZelDbSection2dResult& result, const ZelUiDlgGenerateSectionParams& request, ZelSection2dBuild& build,
                 std::vector<ZelSectionLine> lines) {
    ErrorStatus status = result.setStyleId(request.styleId);
    if (status == ErrorStatus::Ok)
        status = result.setSourceId(build.sourceId);
    if (status == ErrorStatus::Ok)
        status = result.setLinework(std::move(lines), std::move(build.surfaces));
    return status == ErrorStatus::Ok ? result.setLocation(request.insertionPoint) : status;
}

// Returns null if any step fails, so that the caller can stop before it overwrites the edits.
std::unique_ptr<ZelDbSection2dResult> copyOfEdits(const ZelDbSection2dResult& result, XoDbObjectId styleId) {
    auto copy = std::make_unique<ZelDbSection2dResult>();
    if (copy->copyFrom(&result) != ErrorStatus::Ok || copy->reduceToEdits() != ErrorStatus::Ok ||
        copy->setStyleId(styleId) != ErrorStatus::Ok)
        return nullptr;
    return copy;
}

ErrorStatus appendTo(XoDbObjectId blockId, std::unique_ptr<XoDbEntity> entity) {
    const XoDbOpened<XoDbBlockTableRecord> block(blockId, XoDb::OpenMode::ForWrite);
    XoDbObjectId id;
    const ErrorStatus status = block ? block->append(entity.get(), id) : block.status();
    // Once appended, the entity belongs to the drawing and is only closed here. If appending
    // fails, the pointer still owns it and deletes it.
    return status == ErrorStatus::Ok ? entity.release()->close() : status;
}

ErrorStatus replaceResult(const ZelUiDlgGenerateSectionParams& request, ZelSection2dBuild& build,
                          std::vector<ZelSectionLine> lines) {
    const XoDbOpened<ZelDbSection2dResult> result(request.resultId, XoDb::OpenMode::ForWrite);
    if (!result)
        return result.status();
    ErrorStatus status = followMirroring(*result, build);
    if (status != ErrorStatus::Ok)
        return status;
    const bool keepsEdits = request.resultHasEdits && result->hasEdits();
    // The edits must be copied before fill replaces the linework they belong to. If that fails,
    // the function gives up while the old lines are still in place.
    std::unique_ptr<ZelDbSection2dResult> edits = keepsEdits ? copyOfEdits(*result, request.copyStyleId) : nullptr;
    if (keepsEdits && !edits)
        return ErrorStatus::NotDone;
    status = fill(*result, request, build, std::move(lines));
    if (status == ErrorStatus::Ok && edits)
        status = result->transferEdits(*edits);
    // Edits still in the copy after the transfer are those that found no line. The copy then joins
    // the block that holds the result; otherwise it is discarded.
    if (status != ErrorStatus::Ok || !edits || !edits->hasEdits())
        return status;
    zelPrint(Text::kEditsKeptInCopy);
    return appendTo(result->ownerId(), std::move(edits));
}

ErrorStatus createResult(const ZelUiDlgGenerateSectionParams& request, ZelSection2dBuild& build,
                         std::vector<ZelSectionLine> lines, XoDbObjectId& resultId) {
    XoDbDatabase* database = request.styleId.database();
    auto result = std::make_unique<ZelDbSection2dResult>();
    result->setDatabaseDefaults(database);
    // The layer key comes after the database defaults, which would otherwise overwrite its layer.
    if (build.layerKey)
        Zel::applyLayerKey(*result, build.layerKey, database);  // on failure it stays on the current layer
    ErrorStatus status = followMirroring(*result, build);
    if (status == ErrorStatus::Ok)
        status = fill(*result, request, build, std::move(lines));
    return status == ErrorStatus::Ok ? Zel::appendToCurrentSpace(std::move(result), &resultId, database) : status;
}

}  // namespace

// The offset runs along the up vector. Its length is the height of the items' box, or else the sum
// of the two heights: 2 and 3 give an offset of 5. If null is returned, `offset` is left
// untouched. The view direction and current traits pushed here stay on the stream until
// releaseSectionStream pops them.
std::unique_ptr<ZelStream2dSection> createSectionStream(XoDbObjectId sourceId, XoGeVector3d& offset,
                                                        const ZelSectionItems& items,
                                                        const std::vector<XoCmColor>& hiddenLineColors,
                                                        bool showHidden) {
    const XoDbOpened<ZelDbSectionSource> source(sourceId);
    const std::optional<XoGePlane> plane = source ? source->cuttingPlane() : std::nullopt;
    if (!plane)
        return nullptr;
    XoDbExtents box;
    for (const auto& item : items)
        item->addTo(box);
    offset = source->upVector() *
             (source->usesObjectExtents() ? box.size().z : source->lowerHeight() + source->upperHeight());
    const XoGePoint3d target = plane->origin() - offset;

    auto stream = std::make_unique<ZelStream2dSection>(source->database());
    stream->setSection(target + plane->normal(), target, source->upVector(), kFieldSize, kFieldSize, false, box);
    stream->pushViewDirection(plane->normal());
    stream->setStreamSwitch3(true);
    stream->setStreamSwitch4(true);
    stream->setHonourLayers(false);  // The items are what was shown; the current layer being off must not hide them.
    stream->showHidden = showHidden;
    stream->keepHiddenColors = hiddenLineColors;
    stream->pushOption(true);
    ZelStreamPelkoHlr::pushCurrentTraits(*stream, *source->database());
    return stream;
}

// Call this after buildSection2dResult, which still reads the curves and the current traits from
// the stream.
void releaseSectionStream(ZelStream2dSection& stream) {
    stream.popViewDirection();
    ZelStreamPelkoHlr::popCurrentTraits(stream);
    stream.releaseRenderer();
}

bool drawSectionItems(ZelStream2dSection& stream, ZelSectionItems items, ZelUiProgressWindow* window,
                      const ZelSectionSurfaces* surfaces, const XoGeMatrix3d& surfaceTransform,
                      XoDbObjectId displaySetId, bool keepObjectProperties) {
    // The step is computed before merging, so the bar may stop early. For 50 items it is 2; if
    // merging leaves 30, the last one is drawn at 100 + 29 * 2 = 158. The lower bound of 1 avoids
    // a division by zero when there are no items.
    const double step = kPositions / static_cast<double>(std::max<size_t>(items.size(), 1));
    XoDbDatabase* target = displaySetId.isNull() ? stream.database() : displaySetId.database();
    // Mapping has to come before merging, which groups bodies by material id: two foreign
    // materials that map to the same one in the target can then unite.
    mapMaterials(items, target);
    stream.keepHiddenMaterials = mergeCommonMaterials(items, displaySetId);
    if (window)
        window->setMessage(zelText(Text::kDrawing).c_str());

    stream.pushStreamMode(Zel::kSection2dStreamMode);
    stream.initRenderer();
    ZelTraitMap traitMap(target);
    double position = kFirstPosition;
    for (auto& item : items) {
        if (item->traits.marker >= ZelMarker::kFirstHiddenEdge && item->traits.marker <= ZelMarker::kLastHiddenEdge)
            continue;
        if (window)
            window->setPosition(static_cast<int>(position));
        position += step;
        drawItem(stream, *item, keepObjectProperties ? &traitMap : nullptr);
        // Frees the item as soon as it is drawn, so that the bodies and the stream's data don't
        // pile up together.
        item.reset();
    }
    if (surfaces)
        drawSurfaces(stream, *surfaces, surfaceTransform);
    stream.popStreamMode();
    return stream.getResults(window);
}

bool classifySectionSegment(const ZelDbSection2dStyle& style, const ZelHlrAttributes& attributes, bool isHidden,
                            bool materialShowsHidden, ZelSectionLine& line) {
    int64_t code = attributes.marker;
    line.kind = ZelSectionLine::kEdge;
    // Linework has to be tested first. Its offset is the larger one, so its markers would pass the
    // test for hatches as well.
    if (code >= Code::kLineworkOffset) {
        line.kind = ZelSectionLine::kLinework;
        code -= Code::kLineworkOffset;
    } else if (code >= Code::kHatchOffset) {
        line.kind = ZelSectionLine::kHatch;
        code -= Code::kHatchOffset;
    }

    // The first component that matches both the colour and the flag wins, ahead of the standard
    // components below. The line then counts as an edge, even if it came from a hatch. Numbers
    // below the custom range are stored less one, so number 3 becomes component 2.
    for (const StyleComponent& component : style.components()) {
        if (component.keyColor != attributes.color || !(component.flags & styleFlagOf(code, isHidden)))
            continue;
        const bool isCustom = component.number >= StyleComponent::kFirstCustomNumber;
        line.kind = ZelSectionLine::kEdge;
        line.component = isCustom ? int16_t{Component::kCustom} : static_cast<int16_t>(component.number - 1);
        if (isCustom)
            line.number = component.number;
        return true;
    }

    std::optional<int16_t> component;
    if (!isHidden)
        component = standardComponentOf(code);
    else if (line.kind == ZelSectionLine::kEdge && (materialShowsHidden || style.showsHidden()))
        component = Component::kHiddenLines;
    line.component = component.value_or(line.component);
    return component.has_value();
}

ErrorStatus buildSection2dResult(const ZelStream2dSection& stream, const ZelUiDlgGenerateSectionParams& request,
                                 ZelSection2dBuild build, XoDbObjectId& resultId, XoGeBox2d& extents) {
    XoDbOpened<ZelDbSection2dStyle> style(request.styleId);
    if (!style)
        return style.status();
    LineReader reader(stream, *style, build);
    // The reader has finished with the style in its constructor, so the style needn't stay open
    // while the result is written.
    style.close();
    // The extents tell whether the stream gave any lines at all. If the style merely dropped them
    // all, the extents aren't empty and the result is still written.
    if (build.keepsLastPicture && reader.extents.isEmpty())
        return ErrorStatus::Ok;
    const ErrorStatus status = request.mode == ZelSectionMode::kReplace
                                   ? replaceResult(request, build, std::move(reader.lines))
                                   : createResult(request, build, std::move(reader.lines), resultId);
    if (status == ErrorStatus::Ok)
        extents = reader.extents;
    return status;
}
