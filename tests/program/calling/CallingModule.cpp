// A module that calls functions which nothing in the product calls, but which other modules build on. Its command runs
// all of them in an empty drawing and prints the name of each that does something else than its header says.
#include "app/CoreServices.h"
#include "app/documents/CoreDocumentData.h"
#include "base/app/EditorServices.h"
#include "base/data/Append.h"
#include "base/geometry/Profile.h"
#include "base/grip/GripManager.h"
#include "base/profiles/Polygon.h"
#include "export/older/ObjectExploderImpOld.h"
#include "graphics/bitmap/ViewSettings.h"
#include "grips/GripLocationMarker.h"
#include "grips/constraints/ConstrainToPlaneLineCircle.h"
#include "grips/rows/GridLengthStringRepeat.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/Styles.h"
#include "host/ed/CommandStack.h"
#include "host/rx/DynamicLinker.h"
#include "layers/standards/StandardsList.h"
#include "profiles/grips/GripFactoryProfile.h"
#include "profiles/grips/GripProfile.h"
#include "siblings/modeler/Ostrel.h"
#include "system/process/Output.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PrNestedEntitySet.h"
#include "ui/prompts/monitors/DiagnosticMonitors.h"
#include "util/view/StreamGrDraw.h"
#include "util/windows/ResourceLeaks.h"

using Volo::ErrorStatus;

namespace {

const XoGeVector3d kY(0, 1, 0), kZ(0, 0, 1);

bool isNear(double a, double b) {
    return std::abs(a - b) < 1e-6;
}

// ---- documents, prompts and layers ----

bool getsSpatialTreeMonitor() {
    ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::current();
    const bool wasNull = !data->spatialTreeMonitor();
    data->ensureSpatialTreeMonitor();
    return wasNull && data->spatialTreeMonitor()->isA() == ZelSpatialTreePointMonitor::desc();
}

class RolloverMonitor : public ZelRolloverPointMonitorBase {
public:
    int monitorInputPoint(const XoEdInputPoint&, XoEdInputPointMonitorResult&) override { return 1; }
    int monitor(ZelRolloverContext&) override { return 0; }
};
bool addsRolloverMonitor() {
    constexpr int32_t kFreePriority = 4711;
    RolloverMonitor monitor;
    ZelRolloverMonitorList& monitors = *zelCoreServices()->rolloverMonitors();
    return monitors.add(&monitor, kFreePriority, false) == ErrorStatus::Ok &&
           monitors.remove(&monitor) == ErrorStatus::Ok;
}

bool deletesTemporaryMaps() {
    ZelUiTestResourceLeaks check(L"temporary maps", ZelUiTestResourceLeaks::kMenus);
    ZelUiTestResourceLeaks::deleteTemporaryMaps(ZelUiTestResourceLeaks::kImageLists);
    check.stop();
    return check.resultLevel() == 0;
}

template <class Prompt>
bool returnsOptions() {
    Prompt prompt(L"Select objects");
    const bool hasDefaults = !prompt.ignorePickfirst() && prompt.optionC() && prompt.optionP();
    prompt.setIgnorePickfirst(true);
    prompt.setOptionC(false);
    prompt.setOptionP(false);
    return hasDefaults && prompt.ignorePickfirst() && !prompt.optionC() && !prompt.optionP();
}
bool returnsResolveToBlockReference() {
    ZelUiPrNestedEntitySet prompt(L"Select objects");
    const bool isOffAtFirst = !prompt.resolveToBlockReference();
    prompt.setResolveToBlockReference(true);
    return isOffAtFirst && prompt.resolveToBlockReference();
}

bool returnsTextOfCode() {
    LayerFieldDescription root;
    root.addChild(L"A", L"Architecture");
    LayerFieldDescription::Iterator codes(root);
    const bool isEmptyAtFirst = codes.currentText().isEmpty();
    codes.next();
    return isEmptyAtFirst && codes.currentText() == L"Architecture";
}
bool keepsSelectedStandard() {
    XoZelUkLayerStandardsList list;
    list.add(L"Office");
    list.setSelectedName(L"Office");
    const bool isKept = list.getSelectedName() == L"Office";
    return list.remove(L"office") && isKept && list.getSelectedName().isEmpty();
}

// ---- the grip library ----

bool computesMarkerStyle() {
    ZelGrip grip;
    ZelGripAdditionalGraphicsLocationStandardMarker marker(&grip);
    const double scale = marker.linetypeScale();
    XoDbDatabase other;
    other.header().set(XoDbSetting::LinetypeScale,
                       2 * xodbWorkingDatabase()->header().real(XoDbSetting::LinetypeScale));
    marker.computeStyle(&other);
    return isNear(marker.linetypeScale(), scale / 2);
}

// Notes which of the four operations draws.
class NotingConstraint : public ZelGripConstrainToPlaneLineCircle {
public:
    using ZelGripConstrainToPlaneLineCircle::ZelGripConstrainToPlaneLineCircle;
    ErrorStatus drawUnlocked(ZelStreamVolo* stream) override {
        drawn += 'u';
        return ZelGripConstrainToPlaneLineCircle::drawUnlocked(stream);
    }
    ErrorStatus drawLineLocked(ZelStreamVolo* stream) override {
        drawn += 'l';
        return ZelGripConstrainToPlaneLineCircle::drawLineLocked(stream);
    }
    ErrorStatus drawCircleLocked(ZelStreamVolo* stream) override {
        drawn += 'c';
        return ZelGripConstrainToPlaneLineCircle::drawCircleLocked(stream);
    }
    ErrorStatus drawBothLocked(ZelStreamVolo*) override {
        drawn += 'b';
        return ErrorStatus::Ok;
    }
    std::string drawn;
};
bool drawsByLockedValues() {
    constexpr int32_t kDistance = 0, kAngle = 1;
    ZelGrip grip;
    grip.setPoint({5, 0, 0});
    NotingConstraint constraint(&grip, {}, kZ, false);
    constraint.rawPoint = {3, 3, 0};
    ZelStreamGrDraw stream(xodbWorkingDatabase());
    constraint.drawFeedback(&stream);
    constraint.setValue(kDistance, {1, 0, 0});
    constraint.drawFeedback(&stream);
    constraint.setValue(kAngle, {0, 1, 0});
    constraint.drawFeedback(&stream);
    constraint.clearValues();
    constraint.setValue(kAngle, {0, 1, 0});
    constraint.drawFeedback(&stream);
    return constraint.drawn == "ucbl";
}

bool knowsWhichRowIsUp() {
    constexpr double kLineOffset = 10;
    ZelLayoutRepeatRule rule;
    rule.setSpacing(25);
    ZelGripDimensionsGridLengthStringRepeat::Layout layout;
    layout.set(&rule, 100);
    ZelGrip grip;
    const std::vector<XoGePoint3d> points = {{}, {}, {25, 0, 0}, {50, 0, 0}, {75, 0, 0}, {100, 0, 0}, {100, 0, 0}};
    ZelGripDimensionsGridLengthStringRepeat row(&grip, ZelRefPtr<ZelGripDimSetValue>(new ZelGripDimSetValue(&grip)),
                                                points, 0, layout, kY, kZ, kZ, 0);
    XoEdDimDataArray shown;
    row.createEditableDimension({}, kLineOffset, shown);
    const XoDbDimensionData sizes;
    const bool isHot = row.isHot() && isNear(row.halfArrowSize(), kLineOffset * sizes.arrowSize / 2) &&
                       isNear(row.halfTextHeight(), kLineOffset * sizes.textHeight / 2);
    row.deleteDimensions();
    row.createFixedDimension({}, kLineOffset, shown);
    return isHot && !row.isHot();
}

// ---- the grips of profiles ----

// A polygon of 10 by 6 in the drawing, with its grips.
class Plate {
public:
    Plate() {
        ZelGeRing ring(std::vector<XoGePoint2d>{{0, 0}, {10, 0}, {10, 6}, {0, 6}});
        auto profile = std::make_unique<ZelGeProfile>();
        profile->addRing(std::move(ring));
        auto made = std::make_unique<ZelDbPolygon>();
        made->setDatabaseDefaults(xodbWorkingDatabase());
        made->setProfile(std::move(profile));
        XoDbObjectId id;
        Zel::appendToCurrentSpace(std::move(made), &id);
        factory = static_cast<ZelGripFactoryProfile*>(ZelGripManager::instance().grips(id).at(0)->factory());
        polygon.emplace(id, XoDb::OpenMode::ForWrite);
        factory->createGrips(object(), 1, kZ, grips);
    }
    ZelDbPolygon* object() const { return polygon->get(); }
    double area() const { return object()->profile()->area(); }
    ZelGeProfile profile() const { return *object()->profile(); }
    ZelGripFactoryProfile::IndexedProfile indexed() const { return {std::make_shared<ZelGeProfile>(profile())}; }
    ZelGripProfileVertex& corner() const { return static_cast<ZelGripProfileVertex&>(*grips.at(0)); }  // at 0,0
    ZelGripProfileEdge& bottom() const { return static_cast<ZelGripProfileEdge&>(*grips.at(4)); }      // at 5,0

    ZelGripFactoryProfile* factory;
    ZelGripPointArray2 grips;

private:
    std::optional<XoDbOpened<ZelDbPolygon>> polygon;
};

bool placesGrips() {
    const Plate plate;
    ZelGripPointArray2 grips;
    const bool isFromTheSide = !plate.factory->takeCoordinateSystem({}, kY);
    const bool isFromAbove = plate.factory->takeCoordinateSystem({}, kZ);
    plate.factory->addVertexGrips(plate.object(), plate.indexed(), 1, {}, grips, true);
    plate.factory->addEdgeGrips(plate.object(), plate.indexed(), 1, {}, grips, false);
    ZelGrip& edge = *grips.at(4);
    ZelGripFactoryProfile::flipGlyphIfSeenFromBehind(kZ, -kZ, edge);
    return isFromTheSide && isFromAbove && grips.size() == 8 && grips[0]->editModeSwitch() && !edge.editModeSwitch() &&
           edge.point().isEqualTo({5, 0, 0}) && edge.display()->setting(1) == 2;
}
bool movesPointsOfProfile() {
    const Plate plate;
    std::unique_ptr<ZelGeProfile> refused;
    XoGeVector2d direction;
    return plate.factory->applyOffsetToProfile(plate.object(), plate.indexed(), {0}, {{-10, 0, 0}, {}}, refused) ==
               ErrorStatus::Ok &&
           !refused && isNear(plate.area(), 90) &&
           !ZelGripFactoryProfile::adjacentSegmentsParallel(*plate.profile().ringAt(0), 0, direction) &&
           ZelGripFactoryProfile::adjacentSegmentsParallel(*plate.profile().ringAt(0), 3, direction) &&
           direction.isParallelTo({1, 0});
}

bool offsetsEdges() {
    const Plate plate;
    const ZelGeProfile before = plate.profile();
    const bool isMoved = plate.bottom().offsetEdge(plate.object(), {0, -3, 0}, false) == ErrorStatus::Ok;
    const double moved = plate.area();
    plate.bottom().applyProfile(plate.object(), std::make_unique<ZelGeProfile>(before));
    plate.bottom().offsetEdge(plate.object(), {0, -1, 0}, true);
    plate.bottom().updateParallelDimensions({0, -1, 0});
    return isMoved && isNear(moved, 90) && isNear(plate.area(), 12 * 8) &&
           isNear(ZelGripProfile::offsetSegment(before, before.ringAt(0), 0, 3)->area(), 90) &&
           !ZelGripProfile::offsetSegment(before, before.ringAt(0), 4, 3);
}
bool buildsHighlights() {
    const Plate plate;
    ZelFaceHoverList hovers;
    ZelGripProfile::buildHoverGraphics(ZelGripProfile::Hover::EdgesAtVertex, plate.profile(), 0, hovers, {});
    std::vector<Ostrel::Face> faces;
    ZelGripProfile::addSegmentFaces(faces, *plate.profile().ringAt(0)->segmentAt(0));
    ZelGripProfile::addFenceFace(faces, {0, 0}, {1, 0}, 2);
    const bool isBuilt = hovers.size() == 2 && faces.size() == 2;
    deleteFaceHovers(hovers);
    return isBuilt;
}
bool editsEdge() {
    const Plate plate;
    plate.bottom().addVertex(plate.object(), {0, -3});
    const double withVertex = plate.area();
    const Plate other;
    other.bottom().convertToArc(other.object(), {0, -5});
    const double withArc = other.area();
    other.bottom().straighten(other.object());
    return isNear(withVertex, 75) && withArc > 90 && isNear(other.area(), 60);
}
bool editsVertex() {
    const Plate plate, other;
    const ZelGeProfile before = plate.profile();
    plate.corner().removeVertex(plate.object());
    other.corner().offsetAdjacentEdges(other.object(), {-1, -2, 0});
    return isNear(plate.area(), 30) && isNear(other.area(), 11 * 8) &&
           isNear(plate.corner().profileWithoutVertex(before)->area(), 30) &&
           isNear(ZelGripProfileVertex::signedDistanceToSegment(*before.ringAt(0)->segmentAt(0), {0, 0}, {0, -2}), 2);
}

// ---- the older exporter ----

bool explodesObjects() {
    const XoDbObjectId space = xodbWorkingDatabase()->modelSpaceId();
    { const Plate plate; }
    const int before = XoDbOpened<XoDbBlockTableRecord>(space)->entityIds().length();
    ZelObjectExploderImpOld exploder;
    return exploder.bindXrefs(*xodbWorkingDatabase()) == ErrorStatus::Ok &&
           exploder.explodeProductObjects(*xodbWorkingDatabase()) == ErrorStatus::Ok &&
           XoDbOpened<XoDbBlockTableRecord>(space)->entityIds().length() > before;
}

constexpr struct {
    const wchar_t* name;
    bool (*call)();
} kCalls[] = {
    {L"the spatial-tree monitor of a document", &getsSpatialTreeMonitor},
    {L"the rollover monitors", &addsRolloverMonitor},
    {L"deleteTemporaryMaps", &deletesTemporaryMaps},
    {L"the options of ZelUiPrEntitySet", &returnsOptions<ZelUiPrEntitySet>},
    {L"the options of ZelUiPrNestedEntitySet", &returnsOptions<ZelUiPrNestedEntitySet>},
    {L"resolveToBlockReference", &returnsResolveToBlockReference},
    {L"the texts of layer codes", &returnsTextOfCode},
    {L"the selected layer standard", &keepsSelectedStandard},
    {L"computeStyle", &computesMarkerStyle},
    {L"the drawing operations of a constraint", &drawsByLockedValues},
    {L"the repeat row", &knowsWhichRowIsUp},
    {L"the profile factory's grips", &placesGrips},
    {L"the profile factory's moves", &movesPointsOfProfile},
    {L"offsetEdge and offsetSegment", &offsetsEdges},
    {L"buildHoverGraphics", &buildsHighlights},
    {L"the edits of an edge", &editsEdge},
    {L"the edits of a vertex", &editsVertex},
    {L"the steps of the older exporter", &explodesObjects},
};

void callEverything() {
    for (const auto& each : kCalls)
        if (!each.call())
            xoutPrint(std::wstring(L"\nWrong: ") + each.name);
    xoutPrint(L"\nEverything was called.\n");
}

constexpr const wchar_t* kGroup = L"CallingModule";

}  // namespace

extern "C" {

uint32_t xorxGetApiVersion(uint32_t argument) {
    static uint32_t check = 0;
    return xorxAnswerApiVersion(check, argument);
}

int xorxLibraryMain(int, void*) {
    return 1;
}

int xorxEntryPoint(int message, void*) {
    if (message == static_cast<int>(XoAppMessage::Init))
        xoedCommandStack()->addCommand(kGroup, L"CallEverything", L"CallEverything", 0, &callEverything);
    if (message == static_cast<int>(XoAppMessage::Unload))
        xoedCommandStack()->removeGroup(kGroup);
    return 0;
}
}
